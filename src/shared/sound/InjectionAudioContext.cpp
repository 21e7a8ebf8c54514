// Binds the sound services and starts the radio. The sound handlers of a live event are bound by that event.
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "shared/sound/AudioBoosterRegistry.h"
#include "shared/sound/AudioBundleService.h"
#include "shared/sound/AudioCollisionHandler.h"
#include "shared/sound/AudioEventSystem.h"
#include "shared/sound/AudioGameplaySystem.h"
#include "shared/sound/AudioSettingsService.h"
#include "shared/sound/AudioSignalBridge.h"
#include "shared/sound/AudioWorldStringRegistry.h"
#include "shared/sound/NimbraAlbumAudioHandler.h"

namespace game::sound {
namespace {

using namespace contracts;

// This exists only for its Initialize, which puts the radio's entity into the game.
class RadioStarter : public Object, public IInitialize {
public:
    // The new entity is not kept here, so this object has no means to remove it later.
    void Initialize() override { Instantiate(Assets::Get<Entity>("sounds/radio/RadioContext")); }
};

// Classes listed with an interface are bound for users that know only the contract. Those listed
// alone are bound under their own type.
void InjectionAudioContext(Container& c) {
    // The asset is fetched while the installer runs, so it has to be loadable by then.
    c.Instance(Assets::Get<AudioBundleServiceConfig>("config/AudioBundleServiceConfig"));
    c.Single<AudioBundleService, IAudioBundleService>();
    c.Single<AudioSettingsService, IAudioSettingsService>();
    c.Single<AudioEventSystem, IAudioEventSystem>();
    c.Single<AudioCollisionHandler, IAudioCollisionHandler>();
    c.Single<AudioBoosterRegistry, IAudioBoosterRegistry>();
    c.Single<AudioWorldStringRegistry>();
    c.Single<AudioGameplaySystem, IAudioGameplaySystem>();
    c.Single<NimbraAlbumAudioHandler>();
    c.Single<RadioStarter>();
    // The bridge sends on the radio that RadioStarter brings up, so the two belong together.
    c.Single<AudioSignalBridge>();
}

INSTALLER("App", InjectionAudioContext);

}  // namespace
}  // namespace game::sound
