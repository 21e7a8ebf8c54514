// FingerPointer shows an idle player where to tap. A level that wants it places it.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {

class FingerPointer : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnDestroyed() override;

    void ResetTimer() { m_timer = 0; }

    // Returns the place of a bird, or else of a bubble of the largest group.
    Vec2 FindFingerPosition();

private:
    Routine Point();

    float m_fingerFrequency = 10;  // It shows after this many idle seconds.
    float m_timer = 0;
    Ref<level::TevikLevel> m_tevikLevel;
    signals::CompositeDisposable m_subscriptions;
    Random m_random{1};  // Hints must not change how a recorded level plays.
};

}  // namespace game::objects
