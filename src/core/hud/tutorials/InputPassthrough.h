// InputPassthrough: reports what lies under the presses that a tutorial's overlay catches. It forwards nothing by
// itself: the tutorial decides which press reaches its receiver.
#pragma once
#include "engine/physics/Physics.h"
#include "engine/ui/Pointer.h"
#include "framework/signals/Disposables.h"

namespace game::level {
class CoreManager;
class TevikLevel;
}  // namespace game::level

namespace game::objects {
class TouchableObject;
}

namespace game::hud {

class InputPassthrough : public Component, public IPointerDown, public IPointerUp, public IDrag, public IPointerClick {
public:
    template <class Receiver> using Report = Actions<const Ref<Receiver>&, Pointer&>;

    void OnAwake() override;

    void OnDestroyed() override { m_subscriptions.Clear(); }

    void OnPointerDown(Pointer& pointer) override;

    void OnPointerUp(Pointer& pointer) override { PassInput(pointer, onPointerUp); }

    void OnDrag(Pointer& pointer) override { PassInput(pointer, onDrag); }

    void OnPointerClick(Pointer& pointer) override { PassInput(pointer, onPointerClick); }

    void OnStep() { onStep(); }

    void HandleTouchableObjects(const Pointer& pointer);
    void ClearCallbacks();

    // Reports the topmost receiver of the HUD under the pointer, if there is one.
    template <class Receiver> void PassInput(Pointer& pointer, Report<Receiver>& callback) {
        for (auto& hit : HudHits(pointer))
            if (auto receiver = hit.object->Find<Receiver>()) return callback(receiver, pointer);
    }

    // Returns the T on the board that is nearest to the pointer, or null.
    template <class T> Ref<T> GetObjectOnPointer(const Pointer& pointer) const {
        Ref<T> nearest;
        Vec2 point;
        auto distance = [&](const Ref<T>& found) { return Distance(found->Owner()->Position(), point); };
        for (auto& collider : BoardHits(pointer, point)) {
            auto found = collider->Owner()->FindInParents<T>();
            if (found && (!nearest || distance(found) < distance(nearest))) nearest = found;
        }
        return nearest;
    }

    // Hands a press, release, drag or click to the receiver, but only if that is a T.
    template <class T, class Receiver> static void Deliver(const Ref<Receiver>& receiver, Pointer& pointer) {
        if (receiver.template As<T>()) receiver->Hear(pointer);
    }

    Report<IPointerDown> onPointerDown;
    Report<IPointerUp> onPointerUp;
    Report<IDrag> onDrag;
    Report<IPointerClick> onPointerClick;
    Actions<const Ref<objects::TouchableObject>&> onTouchableObjectTapped;  // It gets null for a press on nothing.
    Actions<> onTouchedScreen;
    Actions<> onStep;  // A group was matched, or a booster or a power-up went off.

private:
    std::vector<Pointers::Hit> HudHits(const Pointer& pointer) const;
    Physics::Found BoardHits(const Pointer& pointer, Vec2& point) const;

    Inject<level::CoreManager> m_coreManager;
    Ref<level::TevikLevel> m_tevikLevel;
    Ref<Canvas> m_hudCanvas;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::hud
