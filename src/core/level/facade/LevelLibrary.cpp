/*
 * Keeps the game's level content: what is built in, and the packs that are downloaded after login.
 * Open creates the loader and the downloader, registers the content that is already there, and
 * starts a download once the player is logged in. A download stores the folder and whether it
 * succeeded in the preferences, and the next Open reads both. Between Close and Open there is no
 * loader: simple questions then get a neutral answer, and reading a file throws CancelledError.
 * The life time given to Open must be cancelled before Close, so that running tasks stop before
 * they reach for the loader.
 */
#include "core/level/facade/LevelLibrary.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/services/LevelPackDownloader.h"

namespace game::level {

using namespace contracts;
using parameters::ProjectConstants;
using records::LevelContentType;

static const std::string KEY_FOLDER = "OsprinAssetFolder", KEY_CACHE_IS_VALID = "OsprinAssetCacheIsValid";
constexpr const char* REMOVED_LEGACY_FILES = "RemovedLegacyLevelFiles";
static const std::string LEGACY_FILES[] = {"Levels.zip", "Levels.json", "LevelGroups.json"};
// Each download asks for these besides its packs. The folder of the content is derived from the
// path of the first one.
static const std::vector<std::string> REQUIRED_ASSETS = {CoreLevelLoader::LEVEL_PACK_META_FILE,
                                                         "LevelCheckpointsZip.zip"};

void LevelLibrary::Open(CancelToken lifeTime) {
    m_lifeTime = lifeTime;
    // The loader has to come first, because the steps below add content to it.
    m_coreLevelLoader = New<CoreLevelLoader>(Ref<ILevelLoaderHost>(this), m_osprinServices);
    m_levelPackDownloader =
        New<services::LevelPackDownloader>(m_osprinServices, m_userPrefs, CoreLevelLoader::LEVEL_PACK_PREFIX);
    if (!m_userPrefs->HasString(REMOVED_LEGACY_FILES)) RemoveLegacyLevelFiles();
    AddBuiltInLevelContent();
    AddOsprinLevelContent();
    // This also covers a player who is logged in already: then the download starts at once.
    OnOsprinLogin();
}

void LevelLibrary::Close() {
    // Without this, a login after closing would start a download with no downloader.
    if (m_osprinServices) m_osprinServices->OnLogin().Remove(this, &LevelLibrary::OnOsprinLogin);
    m_coreLevelLoader = nullptr;
    if (m_levelPackDownloader) m_levelPackDownloader->Dispose();
    m_levelPackDownloader = nullptr;
}

void LevelLibrary::RemoveLegacyLevelFiles() {
    auto folder = m_userAccount->GetUserDataPath(m_userPrefs->GetUserId());
    bool removed = true;
    // The &= does not stop at the first failure, so the other files are still deleted.
    for (auto& name : LEGACY_FILES) removed &= static_cast<bool>(Files::Delete(folder + "/" + name));
    if (removed) m_userPrefs->SetInt(REMOVED_LEGACY_FILES, 1);  // Otherwise, the next start tries again.
}

void LevelLibrary::AddBuiltInLevelContent() {
    m_coreLevelLoader
        ->AddNewContentPathAsync(LevelContentType::BuiltIn, CoreLevelLoader::BuiltInContentPath(), m_lifeTime,
                                 /*setAsDefault=*/false)
        .Forget();
}

void LevelLibrary::AddOsprinLevelContent() {
    auto folder = m_userPrefs->GetString(KEY_FOLDER);
    // An empty folder means that no download has stored one yet.
    if (folder.empty()) return;
    m_coreLevelLoader
        ->AddNewContentPathAsync(LevelContentType::OsprinAssets, folder, m_lifeTime,
                                 m_userPrefs->GetBool(KEY_CACHE_IS_VALID))
        .Forget();
}

// --- downloads

void LevelLibrary::OnOsprinLogin() {
    // Removing the handler first keeps it from being registered twice, as both Open and the login
    // event lead here.
    m_osprinServices->OnLogin().Remove(this, &LevelLibrary::OnOsprinLogin);
    if (!m_osprinServices->IsLoggedIn()) {
        m_osprinServices->OnLogin().Add(this, &LevelLibrary::OnOsprinLogin);
        return;
    }
    // A player at the very first level gets just one pack beyond the current one, which keeps the
    // first download small.
    int packsAhead = m_coreProgress->CurrentLevelNumber() <= 1 ? 1 : ProjectConstants::LEVEL_PACK_BUFFER_AMOUNT_DEFAULT;
    TryDownloadLevelsAsync({}, {}, packsAhead, /*showDownloadConfirmation=*/false,
                           /*removeUnmatchedAssets=*/true, /*removeUnusedAssets=*/true)
        .Forget();
}

Task<bool> LevelLibrary::TryDownloadLevelsAsync(CancelSource cts, std::vector<int> levelList,
                                                int downloadedLevelPackAmountBuffer, bool, bool removeUnmatchedAssets,
                                                bool removeUnusedAssets) {
    // The task ends when either the library's life or the caller's request is cancelled.
    auto ct = CancelSource::Linked({m_lifeTime, cts.Token()});
    // The slot is a local variable, so it is held until this task ends, even if it ends with an
    // exception.
    auto slot = co_await m_levelDownloadGate.Enter(ct.Token());
    std::set<int> packs;
    // The set keeps each pack once, however many of the listed levels are in it.
    for (int level : levelList) packs.insert(GetLevelPackNumber(level));
    // A list of levels goes before the buffer. Without one, a buffer of the maximum or more asks
    // for everything, and the set of packs stays empty.
    bool all = levelList.empty() && downloadedLevelPackAmountBuffer >= ProjectConstants::MAX_LEVEL_PACKS;
    if (levelList.empty() && !all) {
        int current = GetLevelPackNumber(m_coreProgress->CurrentLevelNumber());
        // With the current pack 5 and a buffer of 2, this asks for packs 4 to 7. At pack 1 the
        // lower bound keeps it from asking for pack 0.
        for (int pack = std::max(current - 1, 1); pack <= current + downloadedLevelPackAmountBuffer; ++pack)
            packs.insert(pack);
    }
    bool succeeded = co_await DownloadLevels(ct.Token(), {packs.begin(), packs.end()}, all, removeUnmatchedAssets,
                                             removeUnusedAssets);
    // After a failure the game goes on with the built-in levels. A cancelled download throws
    // before this line and does not switch here.
    SetCurrentContent(succeeded ? LevelContentType::OsprinAssets : LevelContentType::BuiltIn);
    co_return succeeded;
}

Task<bool> LevelLibrary::DownloadLevels(CancelToken ct, std::vector<int> packs, bool allAssets, bool removeUnmatched,
                                        bool removeUnused) {
    // The destructor clears the flag on every way out, including a cancellation that throws.
    // Otherwise levels could wait forever.
    struct Flag {  // Levels wait while it is set.
        bool& flag;

        explicit Flag(bool& f) : flag(f) { flag = true; }

        // A copy would clear the flag when it goes, while the download still runs.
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
    // The library may have been closed during the wait, and the next step uses the loader.
    ct.ThrowIfCancelled();
    bool succeeded = complete && co_await AddDownloadedContent(ct);
    // A cancelled download must neither change the stored result nor be announced as finished.
    ct.ThrowIfCancelled();
    // The next Open reads this to decide whether the downloaded content may be the default.
    m_userPrefs->SetBool(KEY_CACHE_IS_VALID, succeeded);
    Signals::Send(LevelsDownloadedEvent{succeeded});
    co_return succeeded;
}

Task<bool> LevelLibrary::AddDownloadedContent(CancelToken ct) {
    const auto& metaFile = CoreLevelLoader::LEVEL_PACK_META_FILE;
    auto path = m_osprinServices->OsprinAssets()->Assets()->Get(metaFile).value_or("");
    // The path without the file name is the folder: with 30 characters and a name of 9, the first
    // 21 are kept. If the path is missing or holds no folder, the one stored earlier stays in use.
    if (path.size() > metaFile.size())
        m_userPrefs->SetString(KEY_FOLDER, path.substr(0, path.size() - metaFile.size()));
    auto folder = m_userPrefs->GetString(KEY_FOLDER);
    if (folder.empty()) co_return false;
    co_await m_coreLevelLoader->AddNewContentPathAsync(LevelContentType::OsprinAssets, folder, ct,
                                                       /*setAsDefault=*/true);
    // Content without any levels counts as a failure, so the caller falls back to the built-in
    // ones.
    co_return TotalLevelCount() > 0;
}

Ref<IAssetDownloadPopup> LevelLibrary::ShowPopup(int64_t downloadSizeInBytes) {
    auto popup = m_popups->Show<IAssetDownloadPopup>();
    // The popup may not have been shown, and then the caller gets null.
    if (popup) popup->SetDownloadSize(static_cast<float>(downloadSizeInBytes));
    return popup;
}

// --- the levels there are

const Ref<CoreLevelLoader>& LevelLibrary::OpenLoader() const {
    // Whoever comes after closing is treated as cancelled, so the code that already handles a
    // cancellation covers this, too.
    if (!m_coreLevelLoader) throw CancelledError();
    return m_coreLevelLoader;
}

int LevelLibrary::TotalLevelCount() {
    // This counts the current content, and the overload below counts the type that is asked for.
    return m_coreLevelLoader ? CoreLevelLoader::GetTotalLevelCount(m_coreLevelLoader->CurrentLevelContent()) : 0;
}

int LevelLibrary::TotalLevelCount(LevelContentType type) {
    return m_coreLevelLoader ? m_coreLevelLoader->TotalLevelCount(type) : 0;
}

Task<int> LevelLibrary::TotalAvailableLevelCountAsync(LevelContentType type) {
    // This is a plain function that passes the task on, so OpenLoader throws at the call itself
    // and not when the task is awaited. The three file functions below do the same.
    return OpenLoader()->TotalAvailableLevelCountAsync(type);
}

LevelContentType LevelLibrary::CurrentLevelContentType() {
    auto content = m_coreLevelLoader ? m_coreLevelLoader->CurrentLevelContent() : nullptr;
    // None stands for both cases, a closed library and one without current content.
    return content ? content->ContentType() : LevelContentType::None;
}

bool LevelLibrary::SetCurrentContent(LevelContentType type) {
    return m_coreLevelLoader && m_coreLevelLoader->SetCurrentContent(type);
}

bool LevelLibrary::ProcessingAssets() {
    auto content = m_coreLevelLoader ? m_coreLevelLoader->CurrentLevelContent() : nullptr;
    return content && content->ProcessingAssets;
}

std::string LevelLibrary::GetLevelNameByNumber(int levelNumber) {
    return m_coreLevelLoader ? m_coreLevelLoader->GetKnownLevelName(levelNumber) : "";
}

Task<std::string> LevelLibrary::ReadTextFile(std::string filePath, CancelToken ct) {
    return OpenLoader()->ReadTextFile(filePath, ct);
}

Task<bool> LevelLibrary::DoesFileExist(std::string filePath, CancelToken ct) {
    return OpenLoader()->DoesFileExist(filePath, ct);
}

Task<std::string> LevelLibrary::LoadLevelFromPack(std::string levelPackFilePath, int levelIndexInPack, CancelToken ct) {
    return OpenLoader()->LoadLevelFromPack(levelPackFilePath, levelIndexInPack, ct);
}

void LevelLibrary::OnLevelRead(const std::string& levelPath) { m_analyticsManager->SetLastLoadedLevelPath(levelPath); }

std::string LevelLibrary::GetLevelTag(const std::string& packName, bool showErrorForMissingTag) {
    // This also answers for a closed library, whose content type is None. Past this line the
    // loader exists, and so does the downloader, since Open and Close treat them as a pair.
    if (CurrentLevelContentType() != LevelContentType::OsprinAssets) return "BuiltIn";
    auto tag = m_levelPackDownloader->GetLevelTag(packName);
    if (tag.empty() && showErrorForMissingTag) LogError("Level tag not found for pack: " + packName);
    return tag;
}

static void InstallLevelLibrary(Container& c) { c.Single<LevelLibrary, ILevelLibrary, IAssetDownloadPopupProvider>(); }

INSTALLER("App", InstallLevelLibrary);

}  // namespace game::level
