// LevelLibrary: the levels there are. It owns those that ship with the game and those that were downloaded, and gets
// more.
#pragma once
#include "core/level/format/CoreLevelLoader.h"
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::services {
class LevelPackDownloader;
}

namespace game::level {

class LevelLibrary : public Object,
                     public contracts::ILevelLibrary,
                     public contracts::IAssetDownloadPopupProvider,
                     public ILevelLoaderHost {
public:
    void Open(CancelToken lifeTime);  // Its downloads end with the token.
    void Close();

    const Ref<CoreLevelLoader>& Loader() const { return m_coreLevelLoader; }  // It is null while the library is closed.

    int TotalLevelCount() override;
    int TotalLevelCount(records::LevelContentType contentType) override;
    Task<int> TotalAvailableLevelCountAsync(records::LevelContentType contentType) override;
    records::LevelContentType CurrentLevelContentType() override;
    bool SetCurrentContent(records::LevelContentType contentType) override;
    bool ProcessingAssets() override;
    std::string GetLevelNameByNumber(int levelNumber) override;

    int GetLevelPackNumber(int levelNumber) override { return bases::GetLevelPackNumberFromLevelNumber(levelNumber); }

    Task<std::string> ReadTextFile(std::string filePath, CancelToken ct) override;
    Task<bool> DoesFileExist(std::string filePath, CancelToken ct) override;
    Task<std::string> LoadLevelFromPack(std::string levelPackFilePath, int levelIndexInPack, CancelToken ct) override;
    Task<bool> TryDownloadLevelsAsync(CancelSource cts, std::vector<int> levelList, int downloadedLevelPackAmountBuffer,
                                      bool showDownloadConfirmation, bool removeUnmatchedAssets,
                                      bool removeUnusedAssets) override;
    Ref<contracts::IAssetDownloadPopup> ShowPopup(int64_t downloadSizeInBytes) override;

    bool IsDownloadingLevels() override { return m_isDownloadingLevels; }

    void OnLevelRead(const std::string& levelPath) override;

    std::string GetLevelTag(const std::string& packName) override {
        return GetLevelTag(packName, /*showErrorForMissingTag=*/true);
    }

    // The tag says which edition of the levels a pack comes from.
    std::string GetLevelTag(const std::string& packName, bool showErrorForMissingTag);

private:
    const Ref<CoreLevelLoader>& OpenLoader() const;  // Ends whatever still reads levels when the library is closed.
    void AddBuiltInLevelContent();
    void AddOsprinLevelContent();
    void RemoveLegacyLevelFiles();
    void OnOsprinLogin();
    Task<bool> DownloadLevels(CancelToken ct, std::vector<int> packs, bool allAssets, bool removeUnmatchedAssets,
                              bool removeUnusedAssets);
    Task<bool> AddDownloadedContent(CancelToken ct);  // Returns false if there are no levels in it.

    Inject<contracts::IUserAccount> m_userAccount;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IPopupService> m_popups;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;

    CancelToken m_lifeTime;
    Ref<CoreLevelLoader> m_coreLevelLoader;
    Ref<services::LevelPackDownloader> m_levelPackDownloader;
    AsyncGate m_levelDownloadGate;  // It lets one download run at a time.
    bool m_isDownloadingLevels = false;
};

}  // namespace game::level
