// Touches as the UI and the pieces of the world hear of them.
//   class Chest : public Component, public IPointerClick { public: void OnPointerClick(Pointer& pointer) override; };
// A notice goes to the nearest object that listens: the one hit, else its parents in turn; there to every component
// that is active and enabled. The topmost of the UI is hit first, then the colliders of the scene.
#pragma once
#include "engine/render/Camera.h"
#include "engine/scene/Entity.h"

namespace game {

class Canvas;

struct Pointer {  // one finger from its press to its release; or what code makes to play one, with the id -1
    int id = -1;
    Vec2 position, pressPosition;  // screen pixels, from the lower left corner
    Vec2 delta;                    // since the last frame
    Vec2 scrolled;
    Ref<Camera> camera, pressCamera;  // that which sees the object hit now, and at the press
    Ref<Entity> hit, pressHit;
    Ref<Entity> pressed, clicked, dragged,
        entered;  // who got the press, would get the click, has the drag, was entered
    bool isDragging = false;
    bool wantsThreshold = true;  // a drag begins after a short way; sliders follow at once

    Vec2 World() const;                   // the position as the press camera sees it
    Vec2 On(const Entity& object) const;  // the position in the object's own space
};

#define POINTER_NOTICE(Interface, On)                \
    struct Interface {                               \
        virtual ~Interface() = default;              \
        virtual void On(Pointer& pointer) = 0;       \
        void Hear(Pointer& pointer) { On(pointer); } \
    }
POINTER_NOTICE(IPointerDown, OnPointerDown);
POINTER_NOTICE(IPointerUp, OnPointerUp);        // to the one that got the press, wherever the finger is lifted
POINTER_NOTICE(IPointerClick, OnPointerClick);  // pressed and lifted on the same object; not after a drag of another
POINTER_NOTICE(IPointerEnter, OnPointerEnter);
POINTER_NOTICE(IPointerExit, OnPointerExit);      // slid off, lifted (after the up), or taken away by another's drag
POINTER_NOTICE(IPotentialDrag, OnPotentialDrag);  // pressed on what may be dragged
POINTER_NOTICE(IDragBegin, OnDragBegin);
POINTER_NOTICE(IDrag, OnDrag);  // who listens to this gets the drag
POINTER_NOTICE(IDragEnd, OnDragEnd);
POINTER_NOTICE(IScroll, OnScroll);  // the mouse's wheel
#undef POINTER_NOTICE

class Pointers {
public:
    struct Hit {
        Ref<Entity> object;
        Ref<Camera> camera;
        Ref<Canvas> canvas;  // none for a piece of the world
    };

    static std::vector<Hit> HitsAt(Vec2 screen);  // the topmost first
    static std::vector<Hit> HitsOn(const Canvas& canvas, Vec2 screen);

    // Delivers to every listener on the object; false when there is none.
    template <class I> static bool Send(Ref<Entity> to, Pointer& pointer) {
        auto listeners = ListenersOn<I>(to);
        for (auto& listener : listeners) {
            try {
                listener->Hear(pointer);
            } catch (...) { LogException(to->Path(), std::current_exception()); }
        }
        return !listeners.empty();
    }

    // The nearest object with a listener, from this one up through its parents.
    template <class I> static Ref<Entity> FindListener(Ref<Entity> from) {
        while (from && ListenersOn<I>(from).empty()) from = from->Parent();
        return from;
    }

    template <class I> static Ref<Entity> SendUp(const Ref<Entity>& from, Pointer& pointer) {
        auto to = FindListener<I>(from);
        if (to) Send<I>(to, pointer);
        return to;
    }

    // Ends the drag of who has it and begins it for another.
    static void HandDrag(Pointer& pointer, const Ref<Entity>& to);
    static Pointer* Find(int id);  // a finger that is down

private:
    template <class I> static std::vector<Ref<I>> ListenersOn(const Ref<Entity>& e) {
        if (!e || !e->IsActive()) return {};
        auto all = e->FindAll<I>();
        std::erase_if(all, [](auto& i) { return !i.template As<Component>()->IsActiveAndEnabled(); });
        return all;
    }
};

}  // namespace game
