// The sounds that things on the board make: the board tells what happened, their audio data how it sounds.
// Who asks for one of the services binds it as optional: without it the game is silent there.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "foundation/records/enums/AudioEnums.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game {
class Component;
class ConfigAsset;
class Entity;
struct Contact;
}  // namespace game

namespace game::contracts {

class IAudioGameplayObject {
public:
    virtual ~IAudioGameplayObject() = default;
    virtual Ref<ConfigAsset> AudioData() const = 0;  // null: a silent one
};

class IAudioCollisionSource {  // hands its collisions to ProcessCollision
public:
    virtual ~IAudioCollisionSource() = default;
    virtual Ref<ConfigAsset> AudioData() const = 0;
};

class IAudioGameplaySystem {
public:
    virtual ~IAudioGameplaySystem() = default;
    // The object is an IAudioGameplayObject. The key says which: of an animation its name, of Custom the case.
    virtual void OnProcessEvent(const Ref<Component>& object, records::AudioGameplayTrigger trigger,
                                const std::string& key = "") = 0;
    virtual void OnBirdPowerBlocked(const Ref<Entity>& object) = 0;
};

class IAudioCollisionHandler {
public:
    virtual ~IAudioCollisionHandler() = default;
    virtual void ProcessCollision(const Ref<Component>& object, const Contact& contact) = 0;
};

class IAudioEventSystem {
public:
    virtual ~IAudioEventSystem() = default;
    virtual bool IsBlastingExplosion() = 0;  // the single bubbles of the blast are not heard then
    virtual void SetBlastingExplosion(bool blasting) = 0;
};

class IAudioBoosterRegistry {  // the events of booster balls; an empty name means no sound
public:
    virtual ~IAudioBoosterRegistry() = default;
    virtual float GetBoosterBallDelay(records::BoosterFormType type) = 0;  // seconds
    virtual std::string GetBoosterBallEventString(records::BirdType bird, records::BoosterActionType action,
                                                  bool isSuper, int size, bool isWinStreak2) = 0;
    virtual std::string GetGenericBoosterBallEventString(records::BoosterActionType action) = 0;
};

}  // namespace game::contracts
