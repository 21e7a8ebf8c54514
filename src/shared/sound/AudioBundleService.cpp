/*
 * Keeps three lookups, meta, core and remote, from the name of a content bundle to the audio
 * bundles and radio modules held for it. Initialize loads the master bundle, registers the
 * configured content bundles and loads the local audio bundles; the audio inside the meta and core
 * bundles waits for the matching LoadLocal call. Remote bundles are registered and loaded in one
 * step. Both ways of registering purge their lookup before they add to it, which unloads the audio
 * of closed content bundles unless a remaining entry of that lookup holds it.
 */
#include "shared/sound/AudioBundleService.h"

#include "audio/banks/AudioBundle.h"
#include "audio/player/AudioManager.h"
#include "audio/radio/RadioModule.h"
#include "shared/bundles/AssetBundleManager.h"

namespace game::sound {

using audio::AudioBundle, audio::AudioManager;
using bundles::ContentBundle;

namespace {

// An older form of the configuration. The game can load it, but it does not read it.
class AudioBundleSystemConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override {
        f("MasterBundle", MasterBundle)("DebugAudioBundles", DebugAudioBundles)("AssetAudioBundles", AssetAudioBundles);
    }

    Ref<AudioBundle> MasterBundle;
    bool DebugAudioBundles = true;
    AudioBundles AssetAudioBundles;
};

bool IsGone(const Ref<ContentBundle>& bundle) { return !bundle || bundle->IsClosed(); }

template <class T> void AddOnce(std::vector<T>& list, const T& item) {
    if (std::ranges::find(list, item) == list.end()) list.push_back(item);
}

}  // namespace

void AudioBundleServiceConfig::Describe(Fields& f) {
    f("MasterBundle", MasterBundle)("DebugAudioBundles", DebugAudioBundles)("LocalAudioBundles", LocalAudioBundles);
    f("CoreAssetBundles", CoreAssetBundles)("MetaAssetBundles", MetaAssetBundles);
}

void AudioBundleService::Initialize() {
    AudioManager::ActiveAudioPlayer();  // This starts the engine, which outlives every scene.
    LoadMasterAudioBundle();
    RegisterAssetBundlesToLookup(m_localMetaAssetBundleLookup, m_config->MetaAssetBundles);
    RegisterAssetBundlesToLookup(m_localCoreAssetBundleLookup, m_config->CoreAssetBundles);
    for (auto& bundle : m_config->LocalAudioBundles) LoadAudioBundle(bundle);
}

bool AudioBundleService::LoadMasterAudioBundle() { return LoadAudioBundle(m_config->MasterBundle); }

void AudioBundleService::LoadLocalMetaAudioBundles() { LoadAudioBundlesFromLookup(m_localMetaAssetBundleLookup); }

void AudioBundleService::LoadLocalCoreAudioBundles() { LoadAudioBundlesFromLookup(m_localCoreAssetBundleLookup); }

// False is not always a failure: a null bundle or one that is already loaded also gives it,
// without a log entry. Success is read back from the manager after the load.
bool AudioBundleService::LoadAudioBundle(const Ref<AudioBundle>& bundle) {
    if (!bundle || AudioManager::IsAudioBundleLoaded(bundle)) return false;
    AudioManager::LoadAudioBundle(bundle);
    if (AudioManager::IsAudioBundleLoaded(bundle)) return true;
    // "Initialized" in the message means that the master bundle is loaded.
    bool isInitialized = m_config->MasterBundle && AudioManager::IsAudioBundleLoaded(m_config->MasterBundle);
    LogError("[AudioBundleService] Failed to load audio bundle: " + bundle->Path() +
             ". Initialized: " + (isInitialized ? "True" : "False"));
    return false;
}

// A bundle that two content bundles share is recorded for both, so that it stays until the last of them is gone.
// One that something else has loaded is not this service's to unload.
bool AudioBundleService::LoadFor(Lookup& lookup, BundleCache& entry, const Ref<AudioBundle>& bundle) {
    bool isNew = LoadAudioBundle(bundle);
    // If content bundles A and B share a sound bundle, loading it for A records it as new, and
    // loading it for B records it because A's entry holds it.
    if (isNew || (bundle && IsHeldIn(lookup, bundle))) AddOnce(entry.AudioBundles, bundle);
    return isNew;
}

bool AudioBundleService::IsHeldIn(const Lookup& lookup, const Ref<AudioBundle>& bundle) {
    return std::ranges::any_of(lookup,
                               [&](auto& entry) { return std::ranges::count(entry.second.AudioBundles, bundle) > 0; });
}

void AudioBundleService::RegisterAssetBundlesToLookup(Lookup& lookup, const std::vector<std::string>& names) {
    PurgeAndUnloadOrphansFromLookup(lookup);
    for (auto& name : names) {
        auto loaded = m_assetManager->LoadAssetBundle(name);
        auto content = loaded ? loaded->AssetBundle() : nullptr;
        // An entry that exists already is kept, together with the audio bundles recorded in it.
        if (!IsGone(content)) lookup.try_emplace(content->Name(), BundleCache{.AssetBundle = content});
    }
}

// This can be called again: audio bundles that are loaded are skipped, and an entry lists each of
// them once. A content bundle that closed after its registration is passed over and stays listed
// until the next purge.
void AudioBundleService::LoadAudioBundlesFromLookup(Lookup& lookup) {
    for (auto& [name, entry] : lookup) {
        if (IsGone(entry.AssetBundle)) continue;
        for (auto& path : entry.AssetBundle->AssetNames("AudioBundle"))
            LoadFor(lookup, entry, entry.AssetBundle->LoadAsset<AudioBundle>(path));
    }
}

// The first pass removes the closed entries and unloads their modules; the second unloads audio.
// In this order a module stops before its sounds go, and only the entries that remain count as
// holders.
void AudioBundleService::PurgeAndUnloadOrphansFromLookup(Lookup& lookup) {
    AudioBundles orphans;
    for (auto entry = lookup.begin(); entry != lookup.end();) {
        if (!IsGone(entry->second.AssetBundle)) {
            ++entry;
            continue;
        }
        // The entry is moved out first because erase destroys it; erase then returns the next
        // position, which keeps the loop valid.
        auto gone = std::move(entry->second);
        entry = lookup.erase(entry);
        std::ranges::copy(gone.AudioBundles, std::back_inserter(orphans));
        for (auto& module : gone.Modules)
            if (module) module->Unload();
    }
    // An audio bundle shared by two closed content bundles is listed twice here; the check that it
    // is still loaded skips the second turn.
    for (auto& bundle : orphans)
        if (bundle && !IsHeldIn(lookup, bundle) && AudioManager::IsAudioBundleLoaded(bundle))
            AudioManager::UnloadAudioBundle(bundle);
}

bool AudioBundleService::RegisterAndLoadRemoteBundles(const Ref<ContentBundle>& assetBundle,
                                                      std::optional<AudioBundles> audioBundles,
                                                      const Ref<audio::RemoteRadioModule>& module) {
    if (IsGone(assetBundle)) return false;
    if (module) audioBundles = module->AudioBundleDependencies;
    auto& lookup = m_remoteAssetBundleLookup;
    PurgeAndUnloadOrphansFromLookup(lookup);
    // The purge has already run, so a call with neither audio bundles nor a module still cleans
    // up.
    if (!audioBundles) return false;
    auto& entry = lookup.try_emplace(assetBundle->Name(), BundleCache{.AssetBundle = assetBundle}).first->second;
    bool areAllNew = !audioBundles->empty();
    // The &= runs LoadFor for each bundle even after one was not new, where a short-circuiting &&
    // would leave the rest unloaded. An empty list gives false.
    for (auto& bundle : *audioBundles) areAllNew &= LoadFor(lookup, entry, bundle);
    if (module) {
        AddOnce(entry.Modules, module);
        // The module loads last, when its dependencies have been through LoadFor.
        module->Load();
    }
    return areAllNew;
}

// Only the remote lookup is emptied. The meta and core entries stay, so the LoadLocal methods can
// load their audio again without a new registration.
void AudioBundleService::OnBeforeReset() {
    // Otherwise a playlist would go on with the sounds of a bundle that is no longer loaded.
    for (auto& [name, entry] : std::exchange(m_remoteAssetBundleLookup, {}))
        for (auto& module : entry.Modules)
            if (module) module->Unload();
    if (AudioManager::IsInitialized()) AudioManager::Initialize();
}

CONFIG_ASSET(AudioBundleServiceConfig);
CONFIG_ASSET(AudioBundleSystemConfig);

}  // namespace game::sound
