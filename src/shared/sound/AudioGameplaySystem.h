// AudioGameplaySystem: finds the sound for what happened to a level object, and posts it for that object.
#pragma once
#include <map>
#include <set>

#include "shared/contracts/IGameplayAudio.h"
#include "shared/sound/AudioGameplayObjectData.h"

namespace game::sound {

class AudioGameplaySystem : public Object, public contracts::IAudioGameplaySystem {
public:
    using Trigger = records::AudioGameplayTrigger;

    struct ResolvedEvent {
        std::string AudioEvent;
        float Delay = 0;
    };

    static bool CanTypeUseSubKeys(Trigger type) { return type == Trigger::Custom || type == Trigger::Animated; }

    Ref<audio::PostResult> OnProcessEvent(const Ref<Component>& component, Trigger type,
                                          const std::string& key = "") override;
    void OnBirdPowerBlocked(const Ref<Entity>& object) override;
    bool IsPositionInViewport(Vec2 position, Vec2 padding = {}) override;
    Vec2 NormalizePositionToViewport(Vec2 position) override;
    // Null when the asset has no such entry.
    const ResolvedEvent* ResolveEvent(const Ref<AudioGameplayObjectData>& data, Trigger type,
                                      const std::string& key = "");

private:
    using Key = std::pair<Trigger, std::string>;

    struct Registration {
        Ref<AudioGameplayObjectData> data;  // Keeps the address from being reused by another asset.
        std::map<Key, ResolvedEvent> events;
        std::set<Key> loggedMissingEvents;
    };

    Registration& EnsureDataIsRegistered(const Ref<AudioGameplayObjectData>& data);

    std::map<const AudioGameplayObjectData*, Registration> m_eventRegistry;
};

}  // namespace game::sound
