#include "core/level/facade/CoreManager.h"

#include "core/level/facade/MemoryManager.h"
#include "core/level/facade/SagaLevelSource.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "framework/runtime/StartUp.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/difficulty/GameModeLevelSources.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/LevelPackDownloader.h"

namespace game::level {

using namespace contracts;
using parameters::ProjectConstants;
using records::LevelContentType;
using records::LevelType;

constexpr const char* REMOVED_LEGACY_FILES = "RemovedLegacyLevelFiles";
static const std::string LEGACY_FILES[] = {"Levels.zip", "Levels.json", "LevelGroups.json"};
static const std::vector<std::string> REQUIRED_ASSETS = {CoreLevelLoader::LEVEL_PACK_META_FILE,
                                                         "LevelCheckpointsZip.zip"};

// --- start-up

void CoreManager::Init(Action<Ref<runtime::IInitializable>> onComplete) {
    if (m_isInit) return;
    m_lifeTime = CancelSource();
    ResetAdButtonBooster();
    m_subscriptions.Add(Signals::Connect<LoadCoreLevelEvent>(this, &CoreManager::LoadSagaLevel));
    m_subscriptions.Add(Signals::Connect<LoadNimbraPeakLevelEvent>(this, &CoreManager::LoadNimbraPeakLevel));
    m_subscriptions.Add(Signals::Connect<LoadExpertModeLevelEvent>(this, &CoreManager::LoadExpertModeLevel));
    m_subscriptions.Add(Signals::Connect<LoadMetaSceneEvent>(this, &CoreManager::OnLoadMetaScene));

    m_coreLevelLoader = New<CoreLevelLoader>(Ref<ILevelLoaderHost>(this), m_osprinServices);
    auto sources = m_container->ResolveAll<IGameModeLevelSource>();
    sources.push_back(New<SagaLevelSource>(this, m_coreProgress, m_popups));
    m_levelSources = New<difficulty::GameModeLevelSources>(std::move(sources));
    m_levelPackDownloader =
        New<services::LevelPackDownloader>(m_osprinServices, m_userPrefs, CoreLevelLoader::LEVEL_PACK_PREFIX);
    m_memoryManager = New<MemoryManager>(m_gameParameters->Data()->MemoryManagerEnabled);

    if (!m_userPrefs->HasString(REMOVED_LEGACY_FILES)) RemoveLegacyLevelFiles();
    AddBuiltInLevelContent();
    AddOsprinLevelContent();
    OnOsprinLogin();
    m_isInit = true;
    if (onComplete) onComplete(Ref<runtime::IInitializable>(this));
}

void CoreManager::BeforeReset() { m_lifeTime.Cancel(); }

void CoreManager::Reset() {
    if (m_osprinServices) m_osprinServices->OnLogin().Remove(this, &CoreManager::OnOsprinLogin);
    m_subscriptions.Clear();
    m_coreLevelLoader = nullptr;
    m_levelSources = nullptr;
    m_isInit = m_isLoadingLevel = false;
    if (m_levelPackDownloader) m_levelPackDownloader->Dispose();
    m_levelPackDownloader = nullptr;
}

void CoreManager::Dispose() {
    BeforeReset();
    Reset();
}

void CoreManager::RemoveLegacyLevelFiles() {
    auto folder = m_userAccount->GetUserDataPath(m_userPrefs->GetUserId());
    bool removed = true;
    for (auto& name : LEGACY_FILES) removed &= static_cast<bool>(Files::Delete(folder + "/" + name));
    if (removed) m_userPrefs->SetInt(REMOVED_LEGACY_FILES, 1);  // Otherwise, the next start tries again.
}

void CoreManager::AddBuiltInLevelContent() {
    m_coreLevelLoader
        ->AddNewContentPathAsync(LevelContentType::BuiltIn, CoreLevelLoader::BuiltInContentPath(), m_lifeTime.Token(),
                                 /*setAsDefault=*/false)
        .Forget();
}

void CoreManager::AddOsprinLevelContent() {
    auto folder = m_userPrefs->GetString(KeyOsprinAssetFolder);
    if (folder.empty()) return;
    m_coreLevelLoader
        ->AddNewContentPathAsync(LevelContentType::OsprinAssets, folder, m_lifeTime.Token(),
                                 m_userPrefs->GetBool(KeyOsprinLevelContentCacheIsValid))
        .Forget();
}

// --- downloads

void CoreManager::OnOsprinLogin() {
    m_osprinServices->OnLogin().Remove(this, &CoreManager::OnOsprinLogin);
    if (!m_osprinServices->IsLoggedIn()) {
        m_osprinServices->OnLogin().Add(this, &CoreManager::OnOsprinLogin);
        return;
    }
    int packsAhead = m_coreProgress->CurrentLevelNumber() <= 1 ? 1 : ProjectConstants::LEVEL_PACK_BUFFER_AMOUNT_DEFAULT;
    TryDownloadLevelsAsync(m_lifeTime, {}, packsAhead, /*showDownloadConfirmation=*/false,
                           /*removeUnmatchedAssets=*/true, /*removeUnusedAssets=*/true)
        .Forget();
}

Task<bool> CoreManager::TryDownloadLevelsAsync(CancelSource cts, std::vector<int> levelList,
                                               int downloadedLevelPackAmountBuffer, bool, bool removeUnmatchedAssets,
                                               bool removeUnusedAssets) {
    auto ct = CancelSource::Linked({m_lifeTime.Token(), cts.Token()});
    auto slot = co_await m_levelDownloadGate.Enter(ct.Token());
    std::set<int> packs;
    for (int level : levelList) packs.insert(GetLevelPackNumber(level));
    bool all = levelList.empty() && downloadedLevelPackAmountBuffer >= ProjectConstants::MAX_LEVEL_PACKS;
    if (levelList.empty() && !all) {
        int current = GetLevelPackNumber(m_coreProgress->CurrentLevelNumber());
        for (int pack = std::max(current - 1, 1); pack <= current + downloadedLevelPackAmountBuffer; ++pack)
            packs.insert(pack);
    }
    bool succeeded = co_await DownloadLevels(ct.Token(), {packs.begin(), packs.end()}, all, removeUnmatchedAssets,
                                             removeUnusedAssets);
    SetCurrentContent(succeeded ? LevelContentType::OsprinAssets : LevelContentType::BuiltIn);
    co_return succeeded;
}

Task<bool> CoreManager::DownloadLevels(CancelToken ct, std::vector<int> packs, bool allAssets, bool removeUnmatched,
                                       bool removeUnused) {
    struct Flag {  // Levels wait while it is set.
        bool& flag;

        explicit Flag(bool& f) : flag(f) { flag = true; }

        Flag(const Flag&) = delete;

        ~Flag() { flag = false; }
    } downloading(m_isDownloadingLevels);

    constexpr int ATTEMPTS = 3;
    bool complete = co_await m_levelPackDownloader->DownloadLevelPacksAsync({.Packs = packs,
                                                                             .RequiredAssets = REQUIRED_ASSETS,
                                                                             .AllLevelAssets = allAssets,
                                                                             .RemoveUnmatchedAssets = removeUnmatched,
                                                                             .RemoveUnusedAssets = removeUnused},
                                                                            ct, ATTEMPTS);
    ct.ThrowIfCancelled();
    bool succeeded = complete && co_await AddDownloadedContent(ct);
    ct.ThrowIfCancelled();
    m_userPrefs->SetBool(KeyOsprinLevelContentCacheIsValid, succeeded);
    Signals::Send(LevelsDownloadedEvent{succeeded});
    co_return succeeded;
}

Task<bool> CoreManager::AddDownloadedContent(CancelToken ct) {
    const auto& metaFile = CoreLevelLoader::LEVEL_PACK_META_FILE;
    auto path = m_osprinServices->OsprinAssets()->Assets()->Get(metaFile).value_or("");
    if (path.size() > metaFile.size())
        m_userPrefs->SetString(KeyOsprinAssetFolder, path.substr(0, path.size() - metaFile.size()));
    auto folder = m_userPrefs->GetString(KeyOsprinAssetFolder);
    if (folder.empty()) co_return false;
    co_await m_coreLevelLoader->AddNewContentPathAsync(LevelContentType::OsprinAssets, folder, ct,
                                                       /*setAsDefault=*/true);
    co_return TotalLevelCount() > 0;
}

Ref<IAssetDownloadPopup> CoreManager::ShowPopup(int64_t downloadSizeInBytes) {
    auto popup = m_popups->Show<IAssetDownloadPopup>();
    if (popup) popup->SetDownloadSize(static_cast<float>(downloadSizeInBytes));
    return popup;
}

// --- the levels there are

int CoreManager::TotalLevelCount() {
    return m_coreLevelLoader ? CoreLevelLoader::GetTotalLevelCount(m_coreLevelLoader->CurrentLevelContent()) : 0;
}

int CoreManager::TotalLevelCount(LevelContentType type) {
    return m_coreLevelLoader ? m_coreLevelLoader->TotalLevelCount(type) : 0;
}

Task<int> CoreManager::TotalAvailableLevelCountAsync(LevelContentType type) {
    return m_coreLevelLoader->TotalAvailableLevelCountAsync(type);
}

LevelContentType CoreManager::CurrentLevelContentType() {
    auto content = m_coreLevelLoader ? m_coreLevelLoader->CurrentLevelContent() : nullptr;
    return content ? content->ContentType() : LevelContentType::None;
}

bool CoreManager::SetCurrentContent(LevelContentType type) {
    return m_coreLevelLoader && m_coreLevelLoader->SetCurrentContent(type);
}

bool CoreManager::ProcessingAssets() {
    auto content = m_coreLevelLoader ? m_coreLevelLoader->CurrentLevelContent() : nullptr;
    return content && content->ProcessingAssets;
}

std::string CoreManager::GetLevelNameByNumber(int levelNumber) {
    return m_coreLevelLoader ? m_coreLevelLoader->GetKnownLevelName(levelNumber) : "";
}

Task<std::string> CoreManager::ReadTextFile(std::string filePath, CancelToken ct) {
    return m_coreLevelLoader->ReadTextFile(filePath, ct);
}

Task<bool> CoreManager::DoesFileExist(std::string filePath, CancelToken ct) {
    return m_coreLevelLoader->DoesFileExist(filePath, ct);
}

Task<std::string> CoreManager::LoadLevelFromPack(std::string levelPackFilePath, int levelIndexInPack, CancelToken ct) {
    return m_coreLevelLoader->LoadLevelFromPack(levelPackFilePath, levelIndexInPack, ct);
}

int CoreManager::GetCurrentLevelPackNumber() { return GetLevelPackNumber(m_coreProgress->CurrentLevelNumber()); }

int CoreManager::CurrentSagaLevelNumber() const { return m_coreProgress->CurrentSagaLevel(); }

int CoreManager::CurrentNimbraPeakLevelNumber() const { return m_nimbraPeakManager->CurrentEventLevelCount(); }

void CoreManager::OnLevelRead(const std::string& levelPath) { m_analyticsManager->SetLastLoadedLevelPath(levelPath); }

// --- tags: which edition of the levels a pack comes from

std::string CoreManager::GetLevelTag(const std::string& packName, bool showErrorForMissingTag) {
    if (CurrentLevelContentType() != LevelContentType::OsprinAssets) return "BuiltIn";
    auto tag = m_levelPackDownloader->GetLevelTag(packName);
    if (tag.empty() && showErrorForMissingTag) LogError("Level tag not found for pack: " + packName);
    return tag;
}

std::string CoreManager::GetLevelTagForCurrentLevel(bool showErrorForMissingTag) {
    return GetLevelTag(GetLevelPackName(m_coreProgress->CurrentSagaLevel()), showErrorForMissingTag);
}

std::string CoreManager::GetCurrentLevelTagDebug() {
    auto cachedInfo = m_analyticsManager ? m_analyticsManager->GetCachedCurrentLevelInfo() : std::nullopt;
    auto cached = cachedInfo ? cachedInfo->LevelTag : "";
    if (auto loaded = LoadedLevel(); loaded && !loaded->LevelTag.empty()) {
        if (loaded->LevelTag != cached)
            LogError("Loaded level's level_tag and cached level_tag mismatch: " + loaded->LevelTag + " vs " + cached);
        return loaded->LevelTag;
    }
    if (!cached.empty()) return cached;
    auto source = ActiveLevelSource();
    if (auto tag = source ? source->GetLevelTagForCurrentLevel() : ""; !tag.empty()) return tag;
    if (auto tag = GetLevelTagForCurrentLevel(false); !tag.empty()) return tag;
    auto content = m_coreLevelLoader ? m_coreLevelLoader->CurrentLevelContent() : nullptr;
    return content ? content->LevelsMetaFile.tag : "";
}

Ref<IGameModeLevelSource> CoreManager::LevelSourceOf(LevelType mode) const {
    return m_levelSources ? m_levelSources->For(mode) : nullptr;
}

Ref<IGameModeLevelSource> CoreManager::ActiveLevelSource() {
    auto source = LevelSourceOf(m_gameModeService->ActiveMode());
    return source ? source : LevelSourceOf(LevelType::Saga);
}

static void InstallCoreManager(Container& c) {
    c.Single<CoreManager, bases::CoreManagerBase, ICoreManager, ICoreSceneLifecycle, IAssetDownloadPopupProvider>();
}

INSTALLER("App", InstallCoreManager);
START_UP(13, ICoreManager);

}  // namespace game::level
