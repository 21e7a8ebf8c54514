// LevelPackDownloader: fetches the level packs that are published for the game, and knows which release each is from.
//   bool complete = co_await m_downloader->DownloadLevelPacksAsync({.Packs = {1, 2}}, ct);
//   m_downloader->GetLevelTag("LevelPack12")
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "shared/Forward.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/services/LevelTagEncoder.h"

namespace game::contracts {
class IAssetDownloadPopup;
class IAssetDownloadPopupProvider;
}  // namespace game::contracts

namespace game::services {

class LevelPackDownloader : public Object, public IDisposable {
public:
    struct Order {
        std::vector<int> Packs;
        std::vector<std::string> RequiredAssets;
        Ref<contracts::IAssetDownloadPopupProvider> PopupProvider;  // If it is null, the player is not asked.
        bool AllLevelAssets = false;                                // This includes those of all packs.
        bool RemoveUnmatchedAssets = false;  // It removes packs of older releases once the new ones are there.
        bool RemoveUnusedAssets = false;     // It removes files that are no longer published.
    };

    LevelPackDownloader(Ref<contracts::IOsprinServices> osprinServices, Ref<contracts::IUserPrefs> userPrefs,
                        std::string levelPackPrefix);

    void Dispose() override { m_disposed = true; }

    std::string GetLevelTag(const std::string& levelPackName) const { return m_levelTags.Get(levelPackName); }

    // False when something is missing after all attempts. Without a login nothing is fetched, and nothing is missing.
    Task<bool> DownloadLevelPacksAsync(Order order, CancelToken ct, int retryCount = 1);

    static bool TryParseTagFromLevelPackAssetPath(const std::string& assetPath, std::string& tag);

private:
    using Infos = contracts::IOsprinAssets::MetaData;

    struct Selection {
        std::vector<std::string> files;
        int64_t size = 0;  // In bytes.
    };

    std::string LevelTagsKey() const { return "CachedCompressedLevelTags-" + m_levelPackPrefix; }

    void LoadLevelTags();
    void SaveLevelTags();
    void UpdateLevelTags(const Infos& published);
    Task<bool> Attempt(Order order, CancelToken ct);
    Selection SelectFiles(const Infos& published, const Order& order) const;
    bool IsLevelPack(const std::string& name, int& number) const;
    void RemoveOutdatedPacks(const Infos& published) const;
    Task<bool> Fetch(std::vector<std::string> files, Ref<contracts::IAssetDownloadPopup> popup, CancelToken ct);

    Ref<contracts::IOsprinServices> m_osprinServices;
    Ref<contracts::IUserPrefs> m_userPrefs;
    std::string m_levelPackPrefix;
    LevelTagEncoder::Texts m_levelTags;  // The keys are the packs' names.
    AsyncGate m_downloadGate;            // It lets one attempt run at a time.
    bool m_disposed = false;
};

}  // namespace game::services
