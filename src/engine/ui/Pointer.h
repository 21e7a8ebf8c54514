// Pointer events deliver touches to the UI and to objects of the world.
//   class Chest : public Component, public IPointerClick { public: void OnPointerClick(Pointer& pointer) override; };
// An event goes to the nearest object that listens, starting with the one hit and going up its parents. There it
// reaches every active and enabled component. The topmost UI is hit first, then the colliders of the scene.
#pragma once
#include "engine/Forward.h"
#include "engine/render/Camera.h"
#include "engine/scene/Entity.h"

namespace game {

struct Pointer {  // One finger from its press to its release. A pointer simulated by code has the id -1.
    int id = -1;
    Vec2 position, pressPosition;  // In screen pixels from the lower left corner.
    Vec2 delta;                    // The movement since the last frame.
    Vec2 scrolled;
    Ref<Camera> camera, pressCamera;  // The cameras that see the object hit now and at the press.
    Ref<Entity> hit, pressHit;
    Ref<Entity> pressed, clicked, dragged,
        entered;  // The objects that got the press, would get the click, have the drag and were entered.
    bool isDragging = false;
    bool wantsThreshold = true;  // A drag normally begins after a short distance. Sliders turn this off.

    Vec2 World() const;                   // Returns the position as the press camera sees it.
    Vec2 On(const Entity& object) const;  // Returns the position in the object's own space.
};

#define POINTER_NOTICE(Interface, On)                \
    struct Interface {                               \
        virtual ~Interface() = default;              \
        virtual void On(Pointer& pointer) = 0;       \
        void Hear(Pointer& pointer) { On(pointer); } \
    }
POINTER_NOTICE(IPointerDown, OnPointerDown);
POINTER_NOTICE(IPointerUp, OnPointerUp);        // Goes to the object that got the press, wherever the finger is lifted.
POINTER_NOTICE(IPointerClick, OnPointerClick);  // Needs a press and a release on one object, and no drag of another.
POINTER_NOTICE(IPointerEnter, OnPointerEnter);
POINTER_NOTICE(IPointerExit, OnPointerExit);  // The finger slid off, was lifted, or was taken by another object's drag.
POINTER_NOTICE(IPotentialDrag, OnPotentialDrag);  // The finger pressed something that may be dragged.
POINTER_NOTICE(IDragBegin, OnDragBegin);
POINTER_NOTICE(IDrag, OnDrag);  // The object that implements this gets the drag.
POINTER_NOTICE(IDragEnd, OnDragEnd);
POINTER_NOTICE(IScroll, OnScroll);  // Reports the mouse wheel.
#undef POINTER_NOTICE

class Pointers {
public:
    struct Hit {
        Ref<Entity> object;
        Ref<Camera> camera;
        Ref<Canvas> canvas;  // It is null for an object of the world.
    };

    static std::vector<Hit> HitsAt(Vec2 screen);  // Returns the topmost hit first.
    static std::vector<Hit> HitsOn(const Canvas& canvas, Vec2 screen);

    // Delivers to every listener on the object. Returns false if there is none.
    template <class I> static bool Send(Ref<Entity> to, Pointer& pointer) {
        auto listeners = ListenersOn<I>(to);
        for (auto& listener : listeners) {
            try {
                listener->Hear(pointer);
            } catch (...) { LogException(to->Path(), std::current_exception()); }
        }
        return !listeners.empty();
    }

    // Returns the nearest object with a listener, from this one up through its parents.
    template <class I> static Ref<Entity> FindListener(Ref<Entity> from) {
        while (from && ListenersOn<I>(from).empty()) from = from->Parent();
        return from;
    }

    template <class I> static Ref<Entity> SendUp(const Ref<Entity>& from, Pointer& pointer) {
        auto to = FindListener<I>(from);
        if (to) Send<I>(to, pointer);
        return to;
    }

    // Ends the current drag and begins one for another object.
    static void HandDrag(Pointer& pointer, const Ref<Entity>& to);
    static Pointer* Find(int id);  // Finds a finger that is down.

private:
    template <class I> static std::vector<Ref<I>> ListenersOn(const Ref<Entity>& e) {
        if (!e || !e->IsActive()) return {};
        auto all = e->FindAll<I>();
        std::erase_if(all, [](auto& i) { return !i.template As<Component>()->IsActiveAndEnabled(); });
        return all;
    }
};

}  // namespace game
