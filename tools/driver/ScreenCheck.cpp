#include "driver/ScreenCheck.h"

#include <fmt/format.h>

#include <regex>

#include "driver/View.h"
#include "engine/core/Game.h"
#include "engine/render/Mask.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Control.h"
#include "engine/ui/ScrollView.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/Popup.h"
#include "shared/ui/controls/LinkOpener.h"

namespace game::driver {
namespace {

// Sizes are design pixels, of which a screen has at least 1080 x 1920.
constexpr float LEAST_TEXT_SIZE = 22, LEAST_CONTROL_SIZE = 72, EDGE_TOLERANCE = 4, LEAST_OVERLAP = 8;

float DesignPixel() { return std::min(Screen::Size().x / 1080, Screen::Size().y / 1920); }

bool IsPartlyOffScreen(const Area& area) {
    Area screen = Area::Around(Screen::Size() / 2, Screen::Size() + Vec2(2, 2) * EDGE_TOLERANCE * DesignPixel());
    return !screen.Contains(area.min) || !screen.Contains(area.max);
}

// Backdrops and "tap anywhere" areas are meant to reach beyond the screen, and to lie below or above other controls.
bool FillsScreen(const Entity& object) {
    Vec2 size = View::OnScreen(object).Size();
    return size.x * size.y > Screen::Size().x * Screen::Size().y / 2;
}

bool IsInMask(const Entity& object) { return object.Parent() && object.Parent()->FindInParents<Mask>(); }

class Check {
public:
    std::vector<ScreenProblem> Run() {
        for (auto& label : View::Labels())
            if (IsChecked(*label->Owner())) CheckLabel(*label);
        for (auto& control : View::Controls())
            if (IsChecked(*control) && !FillsScreen(*control)) CheckControl(control);
        CheckSprites<Image>();
        CheckSprites<SpriteRenderer>();
        CheckOverlaps();
        return m_problems;
    }

private:
    bool IsChecked(const Entity& object) const { return !m_popup || object.IsChildOf(m_popup->OwnerPtr()); }

    void Report(const Entity& object, const std::string& problem) {
        Area area = View::OnScreen(object);
        m_problems.push_back({View::NameOf(object) + " " + problem + ".",
                              fmt::format("{} {:.0f} {:.0f} {:.0f}", object.Id(), area.min.x, area.min.y, area.max.x)});
    }

    void CheckLabel(const RichText& label) {
        static const std::regex KEY(R"(\b[A-Z][A-Z_0-9]{2,}/[A-Za-z_]\w*)"), PLACEHOLDER(R"(\{\w+\})");
        auto& object = *label.OwnerPtr();
        auto text = View::TextOf(label);
        if (Trim(text).empty()) return;
        // What a player has typed may look like a placeholder, and may be of any length. A translated sentence must
        // be whole, even if it holds a player's name.
        auto localized = object.Find<ui::LocalizedRichText>();
        bool isTyped = !label.ReadsMarkup() && !object.Find<ui::LocalizedText>() &&
                       (!localized || std::regex_match(localized->GetLocalization().translation, PLACEHOLDER));
        if (std::smatch found;
            std::regex_search(text, found, KEY) || (!isTyped && std::regex_search(text, found, PLACEHOLDER)))
            Report(object, "shows the key or placeholder " + found.str());
        float size = View::OnScreen(object, {{}, Vec2(1, 1) * label.ShownSize()}).Size().y / DesignPixel();
        if (size < LEAST_TEXT_SIZE - 0.5f)
            Report(object, fmt::format("has text of size {:.0f}, too small to read", size));
        if (!isTyped && text.ends_with("…") && label.Text().find("…") == std::string::npos)
            Report(object, "has text that is cut");
        if (Overflows(label)) Report(object, "has text that does not fit its box");
        if (!IsInMask(object) && object.HasRect() && IsPartlyOffScreen(View::OnScreen(object, label.TextBounds())))
            Report(object, "has text that is partly off the screen");
    }

    static bool Overflows(const RichText& label) {
        if (!label.OwnerPtr()->HasRect()) return false;
        Vec2 box = label.OwnerPtr()->Rect().Size(), excess = label.TextBounds().Size() - box;
        float tolerance = label.ShownSize() / 2;
        return (box.x > 0 && excess.x > tolerance) || (box.y > 0 && label.LineCount() > 1 && excess.y > tolerance);
    }

    // Finds labels whose letters lie on those of another one, without a plate between them.
    void CheckOverlaps() {
        std::vector<std::pair<Ref<RichText>, Area>> labels;
        for (auto& label : View::Labels()) {
            auto& object = *label->OwnerPtr();
            if (!IsChecked(object) || !object.HasRect()) continue;  // Words of praise may cover a number on the board.
            if (ToLower(View::TextOf(*label)) == "z") continue;     // Somebody snores, and the letters drift away.
            labels.emplace_back(label, View::OnScreen(object, label->TextBounds()));
        }
        std::ranges::sort(labels, {}, [](auto& label) { return label.first->OwnerPtr()->DrawOrder(); });
        for (auto upper = labels.begin(); upper != labels.end(); ++upper)
            for (auto lower = labels.begin(); lower != upper; ++lower) {
                if (!lower->second.Overlaps(upper->second)) continue;
                auto &below = *lower->first->OwnerPtr(), &above = *upper->first->OwnerPtr();
                auto place = CommonPlace(VisibleLetters(*lower->first), VisibleLetters(*upper->first));
                if (place && !HasPlateBetween(below, above, *place))
                    Report(above, "has text that lies on " + View::NameOf(below));
            }
    }

    static std::vector<Area> VisibleLetters(const RichText& label) {
        auto& object = *label.OwnerPtr();
        std::vector<Area> letters;
        for (auto& letter : label.Characters())
            if (letter.visible && !View::IsClipped(object, object.World().Bounds(letter.ink).Center()))
                letters.push_back(View::OnScreen(object, letter.ink));
        return letters;
    }

    static std::optional<Vec2> CommonPlace(std::span<const Area> some, std::span<const Area> others) {
        for (auto& a : some)
            for (auto& b : others) {
                Area common{{std::max(a.min.x, b.min.x), std::max(a.min.y, b.min.y)},
                            {std::min(a.max.x, b.max.x), std::min(a.max.y, b.max.y)}};
                float least = LEAST_OVERLAP * DesignPixel();
                if (common.max.x - common.min.x > least && common.max.y - common.min.y > least) return common.Center();
            }
        return {};
    }

    static bool HasPlateBetween(const Entity& lower, const Entity& upper, Vec2 place) {
        return std::ranges::any_of(Scenes::FindAll<Image>(), [&](auto& image) {
            auto& object = *image->OwnerPtr();
            int order = object.DrawOrder();
            return order > lower.DrawOrder() && order < upper.DrawOrder() && image->IsActiveAndEnabled() &&
                   image->Tint().a * FadeGroup::At(object) > 0.5f && View::OnScreen(object).Contains(place);
        });
    }

    void CheckControl(const Ref<Entity>& control) {
        bool isInList = IsInMask(*control);  // A list shows its first and last rows only in part.
        if (!isInList && !control->Find<IDrag>() && IsPartlyOffScreen(View::OnScreen(*control)))
            Report(*control, "is partly off the screen");
        auto reach = View::ReachOf(control);
        bool isText = static_cast<bool>(control->Find<ui::LinkOpener>());  // A link is as large as its letters.
        if (reach.at && !isText && !FitsFinger(*control)) Report(*control, "is too small for a finger");
        if (IsCoveredByMistake(control, reach)) Report(*control, reach.obstacle);
        if (auto paint = reach.at ? PaintOver(*control) : nullptr)
            Report(*control, "is hidden behind " + View::NameOf(*paint));
    }

    // Finds an opaque rectangle that hides a control of a popup although it lets taps through.
    Ref<Entity> PaintOver(const Entity& control) const {
        if (!m_popup) return nullptr;
        Area hidden = View::OnScreen(control);
        for (auto& image : m_popup->Owner()->FindAllInChildren<Image>()) {
            auto object = image->Owner();
            if (image->GetSprite() || !image->IsEnabled() || image->Tint().a * FadeGroup::At(*object) < 1) continue;
            if (object->IsChildOf(&control) || object->DrawOrder() < control.DrawOrder() || object->Find<Mask>())
                continue;
            if (Area area = View::OnScreen(*object); area.Contains(hidden.min) && area.Contains(hidden.max))
                return object;
        }
        return nullptr;
    }

    static bool FitsFinger(const Entity& control) {
        return std::ranges::any_of(control.FindAllInChildren<Graphic>(), [](auto& graphic) {
            auto& object = *graphic->OwnerPtr();
            Vec2 unit = View::OnScreen(object, {{}, {1, 1}}).Size() / DesignPixel();
            Vec2 half = Vec2(1 / unit.x, 1 / unit.y) * (LEAST_CONTROL_SIZE / 2 - 0.5f);
            Vec2 middle = object.Rect().Local().Center();
            return graphic->IsTouchable() && graphic->Contains(middle + Vec2(half.x, 0)) &&
                   graphic->Contains(middle + Vec2(0, half.y));
        });
    }

    // A cover is intended if it is part of an overlay that fills the screen and has a control of its own, such as a
    // hint. Whatever slides over the controls of a scene, such as a banner, is intended too.
    bool IsCoveredByMistake(const Ref<Entity>& control, const Reach& reach) const {
        auto& cover = reach.cover;
        if (!m_popup || !cover || !IsChecked(*cover) || cover->IsChildOf(control.Ptr())) return false;
        if (!control->Find<Control>() || !CanvasGroup::AllowsTouches(*control)) return false;
        if (control->IsChildOf(cover.Ptr()) || cover->DrawOrder() < control->DrawOrder()) return false;
        // A row that is pinned over a list passes over the others, and the player scrolls them free.
        auto list = control->FindInParents<ScrollView>();
        if (list && !cover->IsChildOf(list->OwnerPtr()) && cover->FindInParents<Button>() &&
            cover->IsChildOf(list->Owner()->Parent().Ptr()))
            return false;
        auto layer = cover;
        while (!control->IsChildOf(layer->Parent().Ptr())) layer = layer->Parent();
        return !IsOverlay(layer);
    }

    static bool IsOverlay(const Ref<Entity>& layer) {
        auto blocksScreen = [](auto& graphic) { return graphic->IsTouchable() && FillsScreen(*graphic->OwnerPtr()); };
        auto belongsToLayer = [&](auto& control) { return control->IsChildOf(layer.Ptr()); };
        return std::ranges::any_of(layer->FindAllInChildren<Graphic>(), blocksScreen) &&
               std::ranges::any_of(View::Controls(), belongsToLayer);
    }

    // Without a sprite these draw a rectangle in their colour, and nobody designs a plain white one.
    template <class T> void CheckSprites() {
        for (auto& picture : Scenes::FindAll<T>()) {
            auto& object = *picture->OwnerPtr();
            if (picture->GetSprite() || picture->Tint() != Color() || picture->SharedMaterial()) continue;
            if (!picture->IsActiveAndEnabled() || object.template Find<Mask>()) continue;
            Vec2 size = picture->Bounds().Size();
            if (size.x * size.y > 0 && IsChecked(object) && View::IsVisible(object)) Report(object, "has no sprite");
        }
    }

    Ref<ui::Popup> m_popup = View::TopPopup();
    std::vector<ScreenProblem> m_problems;
};

}  // namespace

std::vector<ScreenProblem> CheckScreen() { return Check().Run(); }

}  // namespace game::driver
