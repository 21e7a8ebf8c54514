// AudioManager: owns the audio player and the settings it is built from, and drives it once a frame.
// The player is created, and the master content loaded, on first use. It belongs to no scene.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Game.h"

namespace game::audio {

class AudioBundle;
class AudioCoreSettings;
class AudioPlayer;
class Hierarchy;

class AudioManager {
public:
    static Ref<AudioPlayer> ActiveAudioPlayer();
    static Ref<Hierarchy> ActiveHierarchy();
    static int ActiveEmitterCount();

    // These two create nothing.
    static bool IsInitialized();
    static bool ActiveAudioPlayerExists();

    static void LoadAudioBundle(const Ref<AudioBundle>& bundle);
    static void UnloadAudioBundle(const Ref<AudioBundle>& bundle);
    static bool IsAudioBundleLoaded(const Ref<AudioBundle>& bundle);
    static bool AudioBundleParentExistsFor(const Ref<AudioBundle>& bundle);
    static std::vector<std::string> GetSoundBankNamesForEvent(const std::string& eventName);

    static Ref<AudioCoreSettings> GetAudioCoreSettings();  // Settings that are loaded by name are a private copy.

    // Each of these destroys the player, with all that it has loaded and plays. Settings already in use do not.
    static void Initialize();
    static void ResetAudioCoreSettings(const Ref<AudioCoreSettings>& settings);
    static void ResetAudioCoreSettings(const std::string& resourceName);  // The asset is "Audio/" and this name.
    static void ResetMasterHierarchy(const Ref<AudioBundle>& masterAudioBundle);
    static void ResetMasterAudioGroup(const std::string& masterAudioGroupName);

    static void ResetAudioManagerInstance();  // Resets the cooldowns and the highest emitter count.

    // The scene mirror of an audio group is built below this object.
    static Ref<Entity> HierarchyRootSceneObject();
    static void DestroyAudioComponentHierarchy();

    static inline int MaxEmitterCount = 0;  // The most emitters that were active at once.
};

}  // namespace game::audio
