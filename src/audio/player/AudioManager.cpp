/*
 * Keeps one player, its settings and the root of the scene mirror in a static state, and runs the
 * player from two frame steps. Calls that need a player go through ActiveAudioPlayer, which builds
 * it from GetAudioCoreSettings, loads the master content and applies the mutes. Initialize and the
 * master resets rebuild the player at once, whereas both ResetAudioCoreSettings overloads leave
 * that to the next use. The frame steps do not create a player.
 */
#include "audio/player/AudioManager.h"

#include "audio/banks/AudioBundle.h"
#include "audio/log/AudioLogger.h"
#include "audio/nodes/AudioNode.h"
#include "audio/nodes/Hierarchy.h"
#include "audio/player/AudioCoreSettings.h"
#include "audio/player/AudioPlayer.h"
#include "audio/scene/AudioNodeComponent.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace game::audio {
namespace {

constexpr const char* DEFAULT_SETTINGS_NAME = "AudioCoreSettings";
constexpr const char* SCENE_OBJECT_NAME = "CorvaneAudioCore";

struct ManagerState {
    std::optional<std::string> settingsName;  // It is empty while settings that were given as an object are in use.
    Ref<AudioCoreSettings> settings;
    Ref<AudioPlayer> player;
    Ref<Entity> hierarchyRoot;
    bool isInitialized = false;
} s_state;

// The dying player stays in place meanwhile, so that listeners who post again are refused instead of creating another.
void DestroyPlayer(bool notifyListeners = true) {
    if (auto player = s_state.player) player->Teardown(notifyListeners);
    s_state.player = nullptr;
}

STATIC_RESET(ForgetAudioManager) {
    RealtimeParameters::OnRtpModifierChanged = {};
    DestroyPlayer(/*notifyListeners=*/false);
    s_state = {};
    AudioManager::MaxEmitterCount = 0;
}

void UpdateAudio() {
    if (auto player = s_state.player) player->Update();
}

void LateUpdateAudio() {
    // While the frame is paused, completions, voice starts and queued log entries wait.
    // UpdateAudio has no such check.
    if (Frame::IsPaused()) return;
    if (auto player = s_state.player) player->LateUpdate();
    Logger::AudioLogger().ProcessQueuedLogEntries();
}

FRAME_STEP(Phase::Update, UpdateAudio);
// This follows the late ticks of services and the removal of objects, so that both take effect in the same frame.
FRAME_STEP_ORDERED(Phase::Layout, LateUpdateAudio, -100);

}  // namespace

Ref<AudioPlayer> AudioManager::ActiveAudioPlayer() {
    if (s_state.player) return s_state.player;
    // The player is stored before anything is loaded, so calls that come back here during loading
    // get this one instead of building a second.
    auto player = s_state.player = New<AudioPlayer>(GetAudioCoreSettings());
    player->LoadMasterHierarchy();
    player->ApplyMutes();
    // The flag survives a change of settings or master content, so a player that is rebuilt for
    // those skips this step.
    if (!s_state.isInitialized) ResetAudioManagerInstance();
    return player;
}

Ref<Hierarchy> AudioManager::ActiveHierarchy() { return ActiveAudioPlayer()->GetHierarchy(); }

int AudioManager::ActiveEmitterCount() { return ActiveAudioPlayer()->ActiveEmitterCount(); }

bool AudioManager::IsInitialized() { return s_state.isInitialized; }

bool AudioManager::ActiveAudioPlayerExists() { return !!s_state.player; }

void AudioManager::LoadAudioBundle(const Ref<AudioBundle>& bundle) { ActiveAudioPlayer()->LoadAudioBundle(bundle); }

void AudioManager::UnloadAudioBundle(const Ref<AudioBundle>& bundle) { bundle->UnloadFrom(*ActiveAudioPlayer()); }

bool AudioManager::IsAudioBundleLoaded(const Ref<AudioBundle>& bundle) {
    return bundle && bundle->IsLoadedIn(*ActiveAudioPlayer());
}

bool AudioManager::AudioBundleParentExistsFor(const Ref<AudioBundle>& bundle) {
    return std::ranges::any_of(ActiveHierarchy()->Nodes(),
                               [&](auto& node) { return node->NodeGUID == bundle->ParentGUID(); });
}

std::vector<std::string> AudioManager::GetSoundBankNamesForEvent(const std::string& eventName) {
    // Nodes that share a bank each add its name, so the result can hold duplicates.
    std::vector<std::string> names;
    for (auto& node : ActiveHierarchy()->GetNodesForEventName(eventName))
        names.push_back(node->GetCombinedValue(StringParameter::SoundBankName));
    return names;
}

Ref<AudioCoreSettings> AudioManager::GetAudioCoreSettings() {
    if (s_state.settings) return s_state.settings;
    if (s_state.settingsName.value_or("").empty()) s_state.settingsName = DEFAULT_SETTINGS_NAME;
    auto asset = Assets::TryGet<AudioCoreSettings>("Audio/" + *s_state.settingsName);
    // The asset is copied because ResetMasterHierarchy and ResetMasterAudioGroup write into the
    // settings, which must not alter the shared asset. If no asset is found, default values are
    // used.
    return s_state.settings = asset ? New<AudioCoreSettings>(*asset) : New<AudioCoreSettings>();
}

void AudioManager::Initialize() {
    DestroyPlayer();
    if (s_state.hierarchyRoot) DestroyAudioComponentHierarchy();
    // With the flag and the settings cleared, the last call reads the settings again and goes
    // through the first activation anew.
    if (std::exchange(s_state.isInitialized, false)) Logger::logger().Info("AudioManager instance reset");
    s_state.settings = nullptr;
    ActiveAudioPlayer();
}

void AudioManager::ResetAudioCoreSettings(const Ref<AudioCoreSettings>& settings) {
    if (s_state.settingsName == "" && s_state.settings == settings) return;
    s_state.settingsName = "";
    // The object itself is kept, not a copy, so a later reset of the master content writes into
    // the caller's object.
    s_state.settings = settings;
    DestroyPlayer();
}

void AudioManager::ResetAudioCoreSettings(const std::string& resourceName) {
    if (s_state.settingsName == resourceName) return;
    s_state.settingsName = resourceName;
    s_state.settings = nullptr;
    DestroyPlayer();
}

void AudioManager::ResetMasterHierarchy(const Ref<AudioBundle>& masterAudioBundle) {
    DestroyPlayer();
    GetAudioCoreSettings()->MasterHierarchy = masterAudioBundle;
    ActiveAudioPlayer();
}

void AudioManager::ResetMasterAudioGroup(const std::string& masterAudioGroupName) {
    GetAudioCoreSettings()->MasterAudioGroup = masterAudioGroupName;
    // LoadMasterHierarchy prefers a bundle to the group name, so the bundle has to be null for the
    // group to load.
    ResetMasterHierarchy(nullptr);
}

void AudioManager::ResetAudioManagerInstance() {
    // The flag is set first, so if the player still has to be built below, ActiveAudioPlayer does
    // not run this reset a second time.
    bool wasInitialized = std::exchange(s_state.isInitialized, true);
    MaxEmitterCount = 0;
    ActiveAudioPlayer()->ResetTimersAndAudioMixerGroups();
    Logger::logger().Info({.Type = wasInitialized ? InfoType::AudioCoreReset : InfoType::AudioCoreActivated});
    if (!wasInitialized) ActiveHierarchy()->ForceUpdateHierarchy();
}

Ref<Entity> AudioManager::HierarchyRootSceneObject() {
    if (s_state.hierarchyRoot) return s_state.hierarchyRoot;
    auto top = Entity::Make(SCENE_OBJECT_NAME);
    Scenes::Keep(top);
    // The inner object is the one that is stored, which is why DestroyAudioComponentHierarchy
    // destroys its parent.
    return s_state.hierarchyRoot = Entity::Make("Audio Hierarchy", top);
}

void AudioManager::DestroyAudioComponentHierarchy() {
    if (auto root = std::exchange(s_state.hierarchyRoot, nullptr)) {
        AudioNodeComponent::DiscardAllBelow(*root);
        Destroy(root->Parent());
    }
    Logger::logger().Info("AudioManager AudioNodeComponent hierarchy destroyed");
}

}  // namespace game::audio
