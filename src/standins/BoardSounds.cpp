// What is heard of bubbles and obstacles: one asset for each kind says which sound event belongs to what happens to it.
#include "engine/physics/Contact.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "engine/sound/Audio.h"
#include "shared/contracts/IGameplayAudio.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using records::AudioGameplayTrigger;

class AudioCollisionData : public ConfigAsset {
public:
    void Describe(Fields& f) override {
        f("CollisionThresholdMin", CollisionThresholdMin)("CollisionThresholdMax", CollisionThresholdMax);
        f("CollisionCooldown", CollisionCooldown)("VolumeCurve", VolumeCurve);
    }

    float CollisionThresholdMin = 2, CollisionThresholdMax = 5;  // speeds: the least that is heard, and the loudest
    float CollisionCooldown = 0;                                 // seconds, for all of a kind together
    Curve VolumeCurve;                                           // over the speed, 0 to 1
    double quietUntil = 0;
};

class AudioGameplayObjectData : public ConfigAsset {
public:
    struct GameplayObjectEvent {
        AudioGameplayTrigger Type = AudioGameplayTrigger::Custom;
        std::string AudioEvent;
        float Delay = 0;                // seconds
        std::vector<std::string> Keys;  // of animations and custom moments

        void Describe(Fields& f) { f("Type", Type)("AudioEvent", AudioEvent)("Delay", Delay)("Keys", Keys); }
    };

    void Describe(Fields& f) override { f("CollisionData", CollisionData)("Events", Events); }

    SoundHandle Post(const Ref<Entity>& object, AudioGameplayTrigger type, const std::string& key) const {
        bool hasKeys = type == AudioGameplayTrigger::Custom || type == AudioGameplayTrigger::Animated;
        for (auto& event : Events)
            if (event.Type == type && (!hasKeys || std::ranges::find(event.Keys, key) != event.Keys.end()))
                return Audio::PostEvent(event.AudioEvent, object, event.Delay);
        return {};
    }

    Ref<AudioCollisionData> CollisionData;
    std::vector<GameplayObjectEvent> Events;
};

CONFIG_ASSET(AudioCollisionData);
CONFIG_ASSET(AudioGameplayObjectData);

class BoardSounds : public Object, public contracts::IAudioGameplaySystem, public contracts::IAudioCollisionHandler {
public:
    void OnProcessEvent(const Ref<Component>& object, AudioGameplayTrigger trigger, const std::string& key) override {
        auto heard = object.As<contracts::IAudioGameplayObject>();
        if (auto data = heard ? heard->AudioData().As<AudioGameplayObjectData>() : nullptr)
            data->Post(object->Owner(), trigger, key);
    }

    void OnBirdPowerBlocked(const Ref<Entity>& object) override {
        Audio::PostEvent("gameplay/birdproof/block", object);
    }

    void ProcessCollision(const Ref<Component>& object, const Contact& contact) override {
        auto source = object.As<contracts::IAudioCollisionSource>();
        auto data = source ? source->AudioData().As<AudioGameplayObjectData>() : nullptr;
        auto collision = data ? data->CollisionData : nullptr;
        if (!collision || contact.speed < collision->CollisionThresholdMin || Time::Now() < collision->quietUntil)
            return;
        auto camera = Camera::WithTag("MainCamera");
        if (!camera || !camera->View().Contains(object->Owner()->Position())) return;
        collision->quietUntil = Time::Now() + collision->CollisionCooldown;
        float strength = Clamp01(contact.speed / collision->CollisionThresholdMax);
        data->Post(object->Owner(), AudioGameplayTrigger::Collision, "")
            .SetVolume(collision->VolumeCurve.Evaluate(strength));
    }
};

void InstallBoardSounds(Container& c) {
    c.Single<BoardSounds, contracts::IAudioGameplaySystem, contracts::IAudioCollisionHandler>();
}

STAND_IN(InstallBoardSounds);

}  // namespace
}  // namespace game::standins
