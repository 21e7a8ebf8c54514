// The sounds of level objects, boosters and overlays. The game says what happened; an object's audio data name the
// sound.
#pragma once
#include <string>

#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "foundation/records/enums/AudioEnums.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game {
class ConfigAsset;
struct Contact;
}  // namespace game

namespace game::audio {
class PostResult;
}

namespace game::contracts {

class IAudioGameplayObject {
public:
    virtual ~IAudioGameplayObject() = default;
    virtual Ref<ConfigAsset> AudioData() const = 0;  // Null for a silent object.
};

// An object that passes its collisions to IAudioCollisionHandler.
class IAudioCollisionSource {
public:
    virtual ~IAudioCollisionSource() = default;
    virtual Ref<ConfigAsset> AudioData() const = 0;
};

class IAudioGameplaySystem {
public:
    virtual ~IAudioGameplaySystem() = default;
    // The object is an IAudioGameplayObject. The key is the name of the animation, or the word of a custom moment.
    // The result is null when the object has no sound for this moment.
    virtual Ref<audio::PostResult> OnProcessEvent(const Ref<Component>& object, records::AudioGameplayTrigger trigger,
                                                  const std::string& key = "") = 0;
    virtual void OnBirdPowerBlocked(const Ref<Entity>& object) = 0;
    // The padding is a share of the screen; a negative one narrows it. Without a main camera nothing is on screen.
    virtual bool IsPositionInViewport(Vec2 position, Vec2 padding = {}) = 0;
    virtual Vec2 NormalizePositionToViewport(Vec2 position) = 0;  // From 0 to 1, to the right and upwards.
};

class IAudioCollisionHandler {
public:
    virtual ~IAudioCollisionHandler() = default;
    virtual void ProcessCollision(const Ref<Component>& object, const Contact& contact) = 0;
};

class IAudioEventSystem {
public:
    virtual ~IAudioEventSystem() = default;
    virtual bool IsBlastingExplosion() = 0;  // While it is true, single bubbles pop silently.
    virtual void SetBlastingExplosion(bool blasting) = 0;

    void OnSetBlasting(bool state) { SetBlastingExplosion(state); }

    virtual void OnCloudTransitionIn() = 0;
    virtual void OnCloudTransitionOut() = 0;
    virtual void OnStandardRewardPopupOpen() = 0;
    virtual void OnSupriseRewardPopupOpen() = 0;
    virtual void OnLevelUpRewardPopupOpen() = 0;
    virtual void OnChapterUnlockPopupOpen() = 0;
    virtual void OnBoosterOverlayActivate(records::AudioBoosterType type, bool isAlt, bool isBlastingExplosion) = 0;
    virtual void OnBoosterOverlayEnd(bool isBlastingExplosion) = 0;
};

// The audio events of booster balls and power-ups. An empty name means that there is no sound.
class IAudioBoosterRegistry {
public:
    virtual ~IAudioBoosterRegistry() = default;
    virtual float GetBoosterBallDelay(records::BoosterFormType type) = 0;  // Seconds.
    virtual std::string GetBoosterBallEventString(records::BirdType bird, records::BoosterActionType action,
                                                  bool isSuper, int size, bool isWinStreak2) = 0;
    virtual std::string GetGenericBoosterBallEventString(records::BoosterActionType action) = 0;
    virtual std::string GetBoosterPopupAudioEvent(records::AudioBoosterType type, bool isAlt) = 0;
};

}  // namespace game::contracts
