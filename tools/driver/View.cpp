/*
 * Answers questions about the running scene from the engine's present state and stores nothing, so
 * each answer holds only for the moment of the call. A rectangle goes from the object's own units
 * through world bounds to the pixels of the camera that draws it. Nine sample places then stand
 * for the whole area: masks are tested at them in world units, taps in pixels. Controls gathers
 * the visible listeners, and ReachOf decides which of them a finger gets to, or why not.
 */
#include "driver/View.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/render/Surroundings.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/ToolTip.h"

namespace game::driver {
namespace {

constexpr float LEAST_ALPHA = 0.05f;

Area WholeScreen() { return {{}, Screen::Size()}; }

// Takes the last camera in the list that has no target and whose mask has the bit of the object's
// layer. For layer 5, a mask of 32 matches, since 32 >> 5 & 1 is 1.
Ref<Camera> CameraOf(const Entity& object) {
    int layer = Surroundings::Of(object).LayerOf(object);
    auto cameras = Camera::All();
    for (auto it = cameras.rbegin(); it != cameras.rend(); ++it)
        if (!(*it)->Target() && (*it)->Mask() >> layer & 1) return *it;
    return nullptr;
}

// Without a rectangle the area is empty, so OnScreen and IsVisible work with the object's position
// alone.
Area LocalArea(const Entity& object) {
    return object.HasRect() ? Ref(const_cast<Entity*>(&object))->Rect().Local() : Area();
}

bool Listens(const Ref<Entity>& object) {
    return Pointers::FindListener<IPointerClick>(object) == object ||
           Pointers::FindListener<IPointerDown>(object) == object || Pointers::FindListener<IDrag>(object) == object;
}

// A hit on a child counts too, as long as the search for a listener from there ends at the
// control.
bool Receives(const Ref<Entity>& control, const Ref<Entity>& hit) {
    return Pointers::FindListener<IPointerClick>(hit) == control ||
           Pointers::FindListener<IPointerDown>(hit) == control || Pointers::FindListener<IDrag>(hit) == control;
}

// The middle of an area comes first, then places near its edges.
std::vector<Vec2> PlacesIn(const Area& area) {
    // ReachOf pairs the results for pixels and world units by index, so the order must not depend
    // on the area. An area from 0 to 100 by 40 gives (50, 20), (15, 20), (85, 20), and then the
    // lower and upper rows.
    std::vector<Vec2> places;
    for (float y : {0.5f, 0.15f, 0.85f})
        for (float x : {0.5f, 0.15f, 0.85f}) places.push_back(area.min + area.Size() * Vec2(x, y));
    return places;
}

template <class I> void AddListeners(std::vector<Ref<Entity>>& objects) {
    for (auto& listener : Scenes::FindAll<I>()) {
        auto component = listener.template As<Component>();
        auto object = component->Owner();
        // An object with several kinds of listeners is listed once.
        if (!component->IsActiveAndEnabled() || !object->HasRect() || std::ranges::count(objects, object)) continue;
        if (View::IsVisible(*object)) objects.push_back(object);
    }
}

}  // namespace

// --- Names

bool View::IsNamed(const Entity& object, std::string_view name) {
    // The last part must be the object's own name. The others must turn up among the ancestors in
    // order, but levels between them may be left out: "PausePopup/Close" also fits
    // PausePopup/Panel/Close.
    auto parts = Split(name, '/');
    if (object.Name() != parts.back()) return false;
    parts.pop_back();
    for (auto above = object.Parent(); above && !parts.empty(); above = above->Parent())
        if (above->Name() == parts.back()) parts.pop_back();
    return parts.empty();
}

std::vector<Ref<Entity>> View::Named(std::string_view name) {
    std::vector<Ref<Entity>> found;
    auto visit = [&](auto& self, const Ref<Entity>& object) -> void {
        if (IsNamed(*object, name)) found.push_back(object);
        for (auto& child : object->Children()) self(self, child);
    };
    for (auto& scene : Scenes::All())
        for (auto& root : scene->Objects()) visit(visit, root);
    return found;
}

std::string View::NameOf(const Entity& object) {
    std::vector<std::string> names;
    for (auto* e = &object; e; e = e->Find<ui::Popup>() ? nullptr : e->Parent().Ptr()) names.push_back(e->Name());
    // The list runs upwards, so this keeps the two lowest names and the top one.
    // ShopPopup/Body/Panel/Button/Icon becomes ShopPopup/Button/Icon, which IsNamed still accepts.
    if (names.size() > 3) names.erase(names.begin() + 2, names.end() - 1);
    return fmt::format("{}", fmt::join(names.rbegin(), names.rend(), "/"));
}

// --- Places

Area View::OnScreen(const Entity& object) { return OnScreen(object, LocalArea(object)); }

Area View::OnScreen(const Entity& object, const Area& local) {
    auto camera = CameraOf(object);
    // Without a camera the area lies outside the screen, so IsVisible turns false and ReachOf
    // reports the object as off the screen.
    if (!camera) return {{-1, -1}, {-1, -1}};
    Area world = object.World().Bounds(local);
    return {camera->ToScreen(world.min), camera->ToScreen(world.max)};
}

bool View::IsClipped(const Entity& object, Vec2 world) {
    // The search starts at the parent, so a mask on the object itself does not count.
    for (auto above = object.Parent(); above; above = above->Parent())
        if (auto mask = above->Find<Mask>(); mask && mask->IsActiveAndEnabled() && !mask->Contains(world)) return true;
    return false;
}

bool View::IsVisible(const Entity& object) {
    if (!object.IsActive() || FadeGroup::At(object) < LEAST_ALPHA || object.World().MeanScale() < 1e-6f) return false;
    if (!OnScreen(object).Overlaps(WholeScreen())) return false;
    auto places = PlacesIn(object.World().Bounds(LocalArea(object)));
    // One unmasked place is enough. Whether something else covers the object is left to ReachOf.
    return std::ranges::any_of(places, [&](Vec2 place) { return !IsClipped(object, place); });
}

// --- Controls

Ref<Entity> View::HitAt(Vec2 pixel) {
    // A tap on the tooltip itself stays with it; only the container around it gives way, and only
    // when a button comes next.
    auto hits = Pointers::HitsAt(pixel);
    if (hits.empty()) return nullptr;
    // The layer of the tooltips passes a tap on to a button.
    bool isButtonBelowLayer = hits.size() > 1 && hits[0].object->FindInParents<ui::ToolTipContainer>() &&
                              !hits[0].object->FindInParents<ui::ToolTip>() && hits[1].object->FindInParents<Button>();
    return hits[isButtonBelowLayer ? 1 : 0].object;
}

std::vector<Ref<Entity>> View::Controls() {
    std::vector<Ref<Entity>> controls;
    AddListeners<IPointerClick>(controls);
    AddListeners<IPointerDown>(controls);
    AddListeners<IDrag>(controls);
    return controls;
}

std::vector<Ref<Entity>> View::ReachableControls() {
    auto controls = Controls();
    std::erase_if(controls, [](auto& control) { return !ReachOf(control).at; });
    return controls;
}

Reach View::ReachOf(const Ref<Entity>& control) {
    if (!control->IsActive()) return {.obstacle = "is hidden"};
    // The screen test comes before IsVisible, which is false there too and would lead to the
    // vaguer "is hidden".
    Area area = OnScreen(*control);
    if (!area.Overlaps(WholeScreen())) return {.obstacle = "is off the screen"};
    if (!IsVisible(*control)) return {.obstacle = "is hidden"};
    if (!Listens(control)) return {.obstacle = "is not a control"};
    if (auto state = control->Find<Control>(); state && !state->IsInteractable()) return {.obstacle = "is disabled"};
    Ref<Entity> cover;
    auto places = PlacesIn(area), worldPlaces = PlacesIn(control->World().Bounds(LocalArea(*control)));
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (IsClipped(*control, worldPlaces[i])) continue;  // A list hides this part of its row.
        Vec2 place = places[i];
        auto hit = WholeScreen().Contains(place) ? HitAt(place) : nullptr;
        if (Receives(control, hit)) return {.at = place};
        // The places start at the middle, so what lies over the middle is named before what lies
        // near the edges.
        if (!cover) cover = hit;
    }
    if (!cover) return {.obstacle = "takes no touches"};
    return {.obstacle = "is covered by " + NameOf(*cover), .cover = cover};
}

// --- Texts

std::vector<Ref<RichText>> View::Labels() {
    auto labels = Scenes::FindAll<RichText>();
    std::erase_if(labels, [](auto& label) {
        return !label->IsActiveAndEnabled() || label->Text().empty() || label->Tint().a < LEAST_ALPHA ||
               !IsVisible(*label->OwnerPtr());
    });
    return labels;
}

std::string View::TextOf(const RichText& label) {
    std::string text;
    for (auto& character : label.Characters()) AppendUtf8(text, character.code == '\n' ? ' ' : character.code);
    return text;
}

std::vector<std::string> View::Texts() {
    std::vector<std::string> texts;
    for (auto& label : Labels()) texts.push_back(TextOf(*label));
    return texts;
}

// --- Screens

std::vector<Ref<ui::Popup>> View::Popups() {
    if (!ui::PopupHost::HasInstance()) return {};
    auto popups = ui::PopupHost::GetVisiblePopups();
    std::erase_if(popups, [](auto& popup) { return !popup || !popup->Owner()->IsActive(); });
    // TopPopup relies on this order and takes the last one.
    std::ranges::stable_sort(popups, {}, [](auto& popup) { return popup->Owner()->SiblingIndex(); });
    return popups;
}

Ref<ui::Popup> View::TopPopup() {
    auto popups = Popups();
    return popups.empty() ? nullptr : popups.back();
}

std::string View::ScreenName() {
    auto popup = TopPopup();
    return popup ? popup->Owner()->Name() : Scenes::Active()->Name();
}

std::string View::Describe() {
    std::string text = "scene " + Scenes::Active()->Name() + "\n";
    for (auto& popup : Popups()) text += "popup " + popup->Owner()->Name() + "\n";
    for (auto& label : Labels()) text += fmt::format("  text \"{}\" in {}\n", TextOf(*label), NameOf(*label->Owner()));
    for (auto& control : ReachableControls()) text += "  control " + NameOf(*control) + "\n";
    return text;
}

}  // namespace game::driver
