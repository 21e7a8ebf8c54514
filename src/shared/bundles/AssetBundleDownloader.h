// AssetBundleDownloader: fetches published content bundles, knows which release is current, and sets opened ones up.
//   downloader->PrepareBundle("event-kite", true, [this](BundleState state) { ... });
// An older copy on the device serves at once, while the newer release comes in the background; it is used from the next
// loading on.
#pragma once
#include "shared/bundles/AssetBundleManager.h"

namespace game::bundles {

class IAssetBundleDownloaderSafetySystem;
class IAssetBundleDownloadsLogger;

struct DownloadingOperation {
    ENUM_MEMBER(States, Active, Complete, Failed)
    using Callback = Action<const Ref<DownloadingOperation>&>;
    std::string operationId;
    std::vector<std::string> fileNames;
    float progress = 0;  // 0 to 1
    States state = States::Active;
    std::vector<Callback> onComplete, onFailed;
};

class AssetBundleDownloader : public ConfigAsset, public IAssetHandler {
public:
    using Callback = Action<BundleState>;
    void Describe(Fields& f) override;
    void SetDependencies(Ref<contracts::IOsprinServices> osprinServices,
                         Ref<contracts::IAssetBundleLocalRepository> assetBundleLocalRepository,
                         Ref<IAssetBundleDownloaderSafetySystem> safetySystem,
                         Ref<IAssetBundleDownloadsLogger> downloadsLogger);  // The last two may be null.

    void Init(const Ref<AssetBundleManager>& assetBundleManager,
              const Ref<contracts::IAssetBundleLocalRepository>& assetBundleLocalRepository) override;
    void BeforeReset();  // Whoever still waits for a bundle gets no answer.
    void Reset();        // Running downloads go on.
    void OnDisabled() override;

    // onDone gets Ready, Initialized or Failed, once; nothing when a reset comes first, or before Init.
    void PrepareBundle(const std::string& assetBundle, bool initializeBundle, Callback onDone);
    // The file to use: the one that is open, else the newest that is there; null when there is none.
    Ref<DownloadedBundle> GetDownloadedBundle(const std::string& assetBundle) const;
    bool IsBundleInitialized(const std::string& assetBundle) const;
    Ref<ContentBundle> GetAssetBundle(const std::string& assetBundle);
    BundleState InitializeLoadedBundle(const std::string& assetBundle);
    BundleState InitializeAssets(const std::string& assetBundle);
    void InitializeBundle(const std::string& assetBundle, const Ref<LoadedAssetBundle>& bundle, bool onlyAtlases);

    bool IsDownloading() const { return !m_operations.Empty(); }

    // Who asks for what is being fetched already joins in.
    Ref<DownloadingOperation> DownloadFiles(const std::string& operationId, const std::vector<std::string>& fileNames,
                                            DownloadingOperation::Callback onComplete,
                                            DownloadingOperation::Callback onFail);
    std::string ToString() const;
    static std::string GetMD5ForString(const std::string& data);

private:
    class Answer;
    using Paths = std::map<std::string, std::string>;
    void CleanUpAsAsked();
    Task<> Prepare(std::string assetBundle, bool initializeBundle, Ref<Answer> answer, CancelToken ct);
    Task<> LoadMetaDataFromAssets(CancelToken ct);
    void CheckForUpdatedAssetBundles();
    // Returns null if nothing is newer.
    const BundleFileInfo* FindUpdatedBundleFileInfo(const std::string& bundleName) const;
    bool IsAllowed(const BundleFileInfo& file) const;
    bool IsRecorded(const std::string& fileName) const;
    void AnswerFromDevice(const std::string& assetBundle, bool initializeBundle, const Ref<Answer>& answer);

    void StartDownloadingOperation(const Ref<DownloadingOperation>& operation);
    void OnDownloaded(const Ref<DownloadingOperation>& operation, const Paths& paths);
    static void End(const Ref<DownloadingOperation>& operation, DownloadingOperation::States state);
    void OnBackgroundDownloadComplete(const std::string& assetBundle, const DownloadingOperation& operation,
                                      bool initializeBundle);

    static Routine InstantiateSkeletalGroupsFromBundle(Ref<ContentBundle> bundle);
    void UpdateFallbackFonts(const Ref<LoadedAssetBundle>& bundle);
    void AddSpriteAtlasesFromBundle(const Ref<ContentBundle>& bundle);

    Ref<AssetBundleManager> m_assetBundleManager;
    Ref<SpriteAtlasBundleLoader> m_spriteAtlasBundleLoader;
    Ref<contracts::IOsprinServices> m_osprinServices;
    Ref<contracts::IAssetBundleLocalRepository> m_assetBundleLocalRepository;
    Ref<IAssetBundleDownloaderSafetySystem> m_safetySystem;
    Ref<IAssetBundleDownloadsLogger> m_downloadsLogger;
    Ref<Font> m_defaultFont;
    OrderedMap<std::string, Ref<DownloadingOperation>> m_operations;
    std::vector<std::string> m_osprinAssets;  // All that is published. If it is empty, the next request lists it.
    std::vector<BundleFileInfo> m_osprinAssetBundles;  // For this platform, with the newest first.
    std::vector<std::string> m_bundlesToForceUnload;   // Newer files of these have come.
    std::optional<CancelSource> m_tokenSource;         // It lasts from Init to the reset.
    bool m_isInit = false;
};

}  // namespace game::bundles
