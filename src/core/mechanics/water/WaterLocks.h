// Water locks collect like other locks, but open the Waterfall beside them instead of falling.
#pragma once
#include "core/mechanics/locks/Lock.h"
#include "core/mechanics/locks/ObjectLock.h"

namespace game::mechanics {

class LockWater : public Lock, public objects::ICriticalCameraObject {
public:
    void Describe(Fields& f) override;

    bool IsCriticalForCamera() override { return true; }

protected:
    void UpdateVisuals() override;
    void SetNumber(int number, bool soundEffect) override;

    // The icon and the counter stay visible, collecting has no animation, and queued items still fly after the opening.
    void OnLockActiveStateChange(bool) override {}

    void PlayCollectAnimation() override {}

    void OnOpened() override {}

    void PlayDestroyAnimation() override;
    void PlayLockOpenAudio() override;
    Routine DelayedDestroySelf() override;

private:
    Ref<SpriteRenderer> m_goalSprite;
};

class ObjectLockWater : public ObjectLock, public objects::ICriticalCameraObject, public objects::ICleanable {
public:
    bool IsCriticalForCamera() override { return true; }

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return true; }

    void CleanUp() override { DestroySelf(); }

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) override {}

protected:
    void PlayCollectAnimation() override {}

    void PlayDestroyAnimation() override;
    void PlayLockOpenAudio() override;
    Routine DelayedDestroySelf() override;
};

}  // namespace game::mechanics
