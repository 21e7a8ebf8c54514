// View answers what a player sees at this moment and what a finger can reach. Places are screen pixels, measured from
// the lower left corner.
#pragma once
#include "engine/scene/Entity.h"

namespace game {
class RichText;
}

namespace game::ui {
class Popup;
}

namespace game::driver {

struct Reach {
    std::optional<Vec2> at;  // A place where a tap gets to the control.
    std::string obstacle;    // Why there is no such place, such as "is covered by Popup/Shade".
    Ref<Entity> cover;       // What gets the tap instead, if anything.
};

class View {
public:
    // A name is that of an object, optionally after some of its ancestors: "Close", "PausePopup/Close".
    static bool IsNamed(const Entity& object, std::string_view name);
    static std::vector<Ref<Entity>> Named(std::string_view name);  // Includes hidden objects.
    static std::string NameOf(const Entity& object);               // The popup or root, and the last two names.

    static std::vector<Ref<Entity>> Controls();  // The visible objects of the UI that answer a tap or a drag.
    static std::vector<Ref<Entity>> ReachableControls();
    static Reach ReachOf(const Ref<Entity>& control);
    static Ref<Entity> HitAt(Vec2 pixel);

    static std::vector<Ref<RichText>> Labels();        // The visible ones.
    static std::string TextOf(const RichText& label);  // Without markup, on one line.
    static std::vector<std::string> Texts();

    static std::vector<Ref<ui::Popup>> Popups();  // The topmost one is last.
    static Ref<ui::Popup> TopPopup();
    static std::string ScreenName();  // That of the topmost popup, or else of the scene.

    static bool IsVisible(const Entity& object);  // Active, not faded out, not masked, and at least partly on screen.
    static Area OnScreen(const Entity& object);   // Its rectangle, or only its position if it has none.
    static Area OnScreen(const Entity& object, const Area& local);
    static bool IsClipped(const Entity& object, Vec2 world);  // Whether a mask above the object hides this point.

    static std::string Describe();  // Lists the scene, the popups, the texts and the reachable controls.
};

}  // namespace game::driver
