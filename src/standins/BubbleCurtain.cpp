// BubbleCurtain: bubbles that fall in and hide how one scene takes the place of another, then fall out of sight.
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Ease.h"
#include "engine/ui/Image.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::standins {
namespace {

using records::TransitionSource;

constexpr int COLUMNS = 8;
constexpr float OVERLAP = 1.5f;   // a bubble's size against its distance to the next
constexpr float SECONDS = 0.45f;  // to fall in, and to fall out
constexpr double READING = 0.6;   // real seconds for which words stay
constexpr float STAGGER = 0.5f;   // part of that by which the last row is behind the first

class BubbleCurtain : public ui::Popup, public contracts::ILevelTransitionPopup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        f("m_sprites", m_sprites)("m_bubbles", m_bubbles)("m_cover", m_cover)("m_title", m_title);
    }

    void OnAwake() override {
        Popup::OnAwake();
        m_title->SetText("");
        Vec2 size = m_bubbles->Rect().Size();
        float distance = size.x / (COLUMNS - 1);
        int rows = ToInt(size.y / distance) + 2;
        Random random(static_cast<uint64_t>(Time::Frame()));  // the board's own numbers are not for play
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < COLUMNS; ++column) {
                auto bubble = Entity::Make("Bubble", m_bubbles);
                bubble->Rect().SetSize(Vec2{distance, distance} * OVERLAP);
                bubble->Add<Image>()->SetSprite(
                    m_sprites.at(static_cast<std::size_t>(random.Range(0, m_sprites.size()))));
                Vec2 at{(static_cast<float>(column) + (row % 2 ? 0.5f : 0)) * distance,
                        static_cast<float>(row) * distance};
                m_grid.push_back({bubble, at - size * 0.5f, static_cast<float>(row) / static_cast<float>(rows)});
            }
        }
        Place(1, 1);
    }

    void SetSource(TransitionSource source) override { m_source = source; }

    void SetupRewardLevel() override {}

    void Open(Action<> callback) override {
        if (callback) m_covered.Add(callback);
        if (m_isIn) return Covered();
        if (std::exchange(m_isMoving, true)) return;
        m_title->SetText(Words());
        StartRoutine(MoveIn());
    }

    void PlayAppearAnimation() override { OnAppeared(); }

    void BackButtonPress() override {}

    void Close() override {
        if (!std::exchange(m_isClosing, true)) StartRoutine(MoveOut());
    }

private:
    struct Bubble {
        Ref<Entity> entity;
        Vec2 rest;
        float order;  // 0: the first to fall
    };

    std::string Words() const {
        if (m_source == TransitionSource::Quit || !m_progress) return "";
        if (m_source == TransitionSource::Retry) return ui::Localizer::Localize("LEVEL/onceMore");
        int level = m_progress->CurrentLevelNumber();
        if (m_coreManager && level > m_coreManager->TotalLevelCount()) return "";  // the last one was won
        return ui::Localizer::Localize("LEVEL/number", {{"level", level}});
    }

    void Place(float progress, float side) {  // side 1: above its place, -1: below
        float height = m_bubbles->Rect().Size().y * 1.2f;
        for (auto& bubble : m_grid) {
            float own = Clamp01(progress * (1 + STAGGER) - (side > 0 ? 1 - bubble.order : bubble.order) * STAGGER);
            bubble.entity->Rect().SetAnchoredPosition(bubble.rest + Vec2{0, height * own * own * side});
        }
        m_cover->SetTint(m_cover->Tint().WithAlpha(1 - progress));
        m_title->SetTint(m_title->Tint().WithAlpha(Clamp01(1 - 2 * progress)));
    }

    static float Step() { return std::min(Time::UnscaledDelta(), Time::FixedStep()) / SECONDS; }  // loading takes long

    Routine MoveIn() {
        for (float t = 1; t > 0; t -= Step()) {
            Place(t, 1);
            co_await Frames();
        }
        Place(0, 1);
        co_await Frames();
        m_isIn = true;
        m_coveredAt = Time::Real();
        Covered();
    }

    Routine MoveOut() {
        while (m_isMoving && !m_isIn) co_await Frames();
        while (!m_title->Text().empty() && Time::Real() < m_coveredAt + READING) co_await Frames();
        for (float t = 0; m_isIn && t < 1; t += Step()) {
            Place(t, -1);
            co_await Frames();
        }
        CloseImmediate();
    }

    void Covered() {
        auto callbacks = std::exchange(m_covered, {});
        callbacks();
    }

    std::vector<Ref<Sprite>> m_sprites;
    Ref<Entity> m_bubbles;
    Ref<Image> m_cover;
    Ref<RichText> m_title;
    std::vector<Bubble> m_grid;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<contracts::ICoreManager> m_coreManager;
    TransitionSource m_source = TransitionSource::Unknown;
    Actions<> m_covered;
    double m_coveredAt = 0;
    bool m_isMoving = false, m_isIn = false, m_isClosing = false;
};

COMPONENT(BubbleCurtain);

}  // namespace
}  // namespace game::standins
