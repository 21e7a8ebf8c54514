// AudioBundleService: loads the audio bundles that arrive inside content bundles, and unloads them when those are gone.
#pragma once
#include <map>

#include "engine/scene/Assets.h"
#include "shared/Forward.h"

namespace game::audio {
class AudioBundle;
class RemoteRadioModule;
}  // namespace game::audio

namespace game::sound {

using AudioBundles = std::vector<Ref<audio::AudioBundle>>;

class AudioBundleServiceConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    Ref<audio::AudioBundle> MasterBundle;
    bool DebugAudioBundles = true;  // An option for authoring tools; the game does not read it.
    AudioBundles
        LocalAudioBundles;  // These are loaded once. Those of the bundle radio module return after a new login.
    std::vector<std::string> CoreAssetBundles, MetaAssetBundles;  // Names of content bundles.
};

class IAudioBundleService {
public:
    virtual ~IAudioBundleService() = default;
    virtual Ref<AudioBundleServiceConfig> Config() const = 0;
    virtual bool LoadMasterAudioBundle() = 0;  // Returns true when this call loaded it.
    virtual void LoadLocalMetaAudioBundles() = 0;
    virtual void LoadLocalCoreAudioBundles() = 0;
    // With a module, its dependencies replace the audio bundles. Returns true when all of them were newly loaded.
    virtual bool RegisterAndLoadRemoteBundles(const Ref<bundles::ContentBundle>& assetBundle,
                                              std::optional<AudioBundles> audioBundles,
                                              const Ref<audio::RemoteRadioModule>& module = nullptr) = 0;
    virtual void OnBeforeReset() = 0;  // Starts the audio engine anew, with the master bundle alone.
};

class AudioBundleService : public Object, public IAudioBundleService, public IInitialize {
public:
    Ref<AudioBundleServiceConfig> Config() const override { return m_config; }

    void Initialize() override;
    bool LoadMasterAudioBundle() override;
    void LoadLocalMetaAudioBundles() override;
    void LoadLocalCoreAudioBundles() override;
    bool RegisterAndLoadRemoteBundles(const Ref<bundles::ContentBundle>& assetBundle,
                                      std::optional<AudioBundles> audioBundles,
                                      const Ref<audio::RemoteRadioModule>& module = nullptr) override;
    void OnBeforeReset() override;

private:
    struct BundleCache {
        Ref<bundles::ContentBundle> AssetBundle;
        sound::AudioBundles AudioBundles;  // Those that this service keeps loaded for the content bundle.
        std::vector<Ref<audio::RemoteRadioModule>> Modules;
    };

    using Lookup = std::map<std::string, BundleCache>;  // By the name of the content bundle.

    static bool IsHeldIn(const Lookup& lookup, const Ref<audio::AudioBundle>& bundle);
    static void PurgeAndUnloadOrphansFromLookup(Lookup& lookup);
    bool LoadAudioBundle(const Ref<audio::AudioBundle>& bundle);
    bool LoadFor(Lookup& lookup, BundleCache& entry, const Ref<audio::AudioBundle>& bundle);
    void RegisterAssetBundlesToLookup(Lookup& lookup, const std::vector<std::string>& names);
    void LoadAudioBundlesFromLookup(Lookup& lookup);

    Inject<AudioBundleServiceConfig> m_config;
    Inject<bundles::AssetBundleManager> m_assetManager;
    Lookup m_localMetaAssetBundleLookup, m_localCoreAssetBundleLookup, m_remoteAssetBundleLookup;
};

}  // namespace game::sound
