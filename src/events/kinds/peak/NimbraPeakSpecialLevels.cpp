/*
 * Picks the levels for the coming wins of a peak, downloads their packs and reads a level when it
 * is wanted. A load fetches the list of groups first and reads it into m_groups, since the choice
 * of the next ten levels depends on that list. Download keeps the folder of the assets in the user
 * prefs, where ReadGroups and ReadLevel look it up. Callers share m_loading, so one such load runs
 * at a time. Reading a level waits for it, and tells the outcome by a signal.
 */
#include "events/kinds/peak/NimbraPeakSpecialLevels.h"

#include "engine/core/Game.h"
#include "events/kinds/peak/NimbraPeakEvent.h"
#include "framework/data/PathUtils.h"
#include "framework/data/SeededRandom.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/LevelPackDownloader.h"

namespace game::events::peak {

using data::PathUtils;
using records::LevelContentType;

constexpr const char *PACK_PREFIX = "NPLevelPack", *FOLDER = "NimbraPeakOsprinAssetFolder";
static const std::string GROUPS_FILE = "NPLevelGroups.json", META_FILE = "NPLevelPackMeta.json";
constexpr int LEVELS_IN_PACK = 10, ATTEMPTS = 3;
constexpr double PAUSE_AFTER_FAILURE = 10;  // In real seconds.

NimbraPeakSpecialLevels::NimbraPeakSpecialLevels() {
    m_downloader = New<services::LevelPackDownloader>(m_osprinServices, m_userPrefs, PACK_PREFIX);
}

NimbraPeakSpecialLevels::~NimbraPeakSpecialLevels() {
    // Downloads and file reads hold tokens of m_lifeTime, so they are told to stop before the
    // downloader is disposed of.
    m_lifeTime.Cancel();
    m_downloader->Dispose();
}

// --- which levels

bool NimbraPeakSpecialLevels::IsChosenBySeed(int count) const {
    int limit = m_gameParameters->Data()->nimbraPeakRandomLevelStartLimit;
    return limit != -1 && limit <= m_groups.LevelCount && !(limit >= 1 && count < limit);
}

std::vector<int> NimbraPeakSpecialLevels::GetNextLevels(const NimbraPeakEvent& ev, int count) const {
    if (!HasLevels()) return {};
    std::vector<int> levels;
    // Each count finds its own place, so the result may span two blocks: from count 8, the counts
    // 8 and 9 are places 3 and 4 of block 1, and 10 to 12 are places 0 to 2 of block 2. In plain
    // order the levels repeat: with 40 levels, count 41 gives level 1 again.
    for (int each = count; each < count + NextLevelsCount; ++each)
        levels.push_back(IsChosenBySeed(each) ? ChooseBySeed(ev, each / NextLevelsCount)[each % NextLevelsCount]
                                              : (each - 1) % m_groups.LevelCount + 1);
    return levels;
}

// Five wins in a row share a seed, so that all players climb the same levels.
std::vector<int> NimbraPeakSpecialLevels::ChooseBySeed(const NimbraPeakEvent& ev, int block) const {
    static const std::vector<int> DEFAULT{1, 2, 3, 4, 5};
    auto& difficulties = ev.levelDifficulty.empty() ? DEFAULT : ev.levelDifficulty;
    // The seed is the start of the event and the block, joined as text. Changing how it is built,
    // or drawing a different number of fractions per place, would give players other levels than
    // those already worked out.
    data::SeededRandom random(std::to_string(ev.start) + std::to_string(block));
    std::vector<int> levels;
    // The block shifts the difficulties by one each time: with five of them, block 0 begins with
    // the first and block 1 with the second.
    for (int i = 0; i < NextLevelsCount; ++i)
        levels.push_back(PickLevel(ev, difficulties, static_cast<std::size_t>(i + block), random.NextFraction()));
    return levels;
}

// A difficulty without levels gives way to the next one.
int NimbraPeakSpecialLevels::PickLevel(const NimbraPeakEvent& ev, const std::vector<int>& difficulties,
                                       std::size_t place, double fraction) const {
    // Starts at the wanted difficulty and goes round the list once. The fraction must be below 1
    // to stay inside the levels: 0.5 of nine levels gives index 4. Only the wanted difficulty is
    // logged when empty, and level 1 is the last resort.
    for (std::size_t i = 0; i < difficulties.size(); ++i) {
        int difficulty = difficulties[(place + i) % difficulties.size()];
        auto& levels = m_groups.GetLevelIndicesByDifficulty(difficulty);
        if (!levels.empty()) return levels[static_cast<std::size_t>(fraction * static_cast<double>(levels.size()))];
        if (i == 0)
            LogError("NimbraPeak ev " + ev.Id() + " - No level assets in difficulty " + std::to_string(difficulty));
    }
    return 1;
}

// --- downloads

bool NimbraPeakSpecialLevels::MayTryAgain() const {
    return (!m_loading || m_loading.IsDone()) && Time::Real() >= m_nextAttempt;
}

Task<> NimbraPeakSpecialLevels::WaitForContentAsync() { return m_loading ? m_loading : CompletedTask(); }

// During a running load the event and count of a second call are ignored, and the caller gets the
// task that is already under way.
Task<> NimbraPeakSpecialLevels::LoadContentAsync(Ref<NimbraPeakEvent> ev, int count) {
    if (!m_loading || m_loading.IsDone()) {
        m_loading = Load(std::move(ev), count);
        m_nextAttempt = Time::Real() + PAUSE_AFTER_FAILURE;
    }
    return m_loading;
}

// The event is held by value, so it stays alive across the waits. Errors end here: a cancel is
// silent, others are logged, and those who wait for the task see it finish normally.
Task<> NimbraPeakSpecialLevels::Load(Ref<NimbraPeakEvent> ev, int count) {
    try {
        // No levels are named, so only the required files are asked for.
        co_await Download({});
        co_await ReadGroups();
        auto levels = GetNextLevels(*ev, count), later = GetNextLevels(*ev, count + NextLevelsCount);
        levels.insert(levels.end(), later.begin(), later.end());
        if (!levels.empty()) co_await Download(levels);
    } catch (const CancelledError&) {
    } catch (...) { LogError("LoadNimbraPeakContentAsync exception:\n" + Describe(std::current_exception())); }
}

Task<bool> NimbraPeakSpecialLevels::Download(std::vector<int> levels) {
    std::set<int> packs;
    // Levels of the same pack are merged by the set, so each pack is asked for once.
    for (int level : levels) packs.insert(m_levels->GetLevelPackNumber(level));
    bool isComplete = co_await m_downloader->DownloadLevelPacksAsync({.Packs = {packs.begin(), packs.end()},
                                                                      .RequiredAssets = {GROUPS_FILE, META_FILE},
                                                                      .RemoveUnmatchedAssets = true,
                                                                      .RemoveUnusedAssets = true},
                                                                     m_lifeTime.Token(), ATTEMPTS);
    m_lifeTime.Token().ThrowIfCancelled();
    auto assets = m_osprinServices->OsprinAssets();
    if (!assets) co_return false;  // The login has failed, so what was downloaded before must do.
    auto path = assets->Assets()->Get(META_FILE).value_or("");
    // The folder is the path of the meta file without its name, with the separator kept:
    // "a/b/NPLevelPackMeta.json" gives "a/b/". After an incomplete download the earlier folder
    // stays in the prefs.
    if (isComplete && path.size() > META_FILE.size())
        m_userPrefs->SetString(FOLDER, path.substr(0, path.size() - META_FILE.size()));
    m_levels->SetCurrentContent(isComplete ? LevelContentType::OsprinAssets : LevelContentType::BuiltIn);
    co_return isComplete;
}

Task<> NimbraPeakSpecialLevels::ReadGroups() {
    auto path = PathUtils::Combine(m_userPrefs->GetString(FOLDER), GROUPS_FILE);
    auto text = co_await m_levels->ReadTextFile(path, m_lifeTime.Token());
    // An empty file leaves the groups read earlier in use.
    if (text.empty()) co_return;
    m_groups = FromJson<records::LevelDifficultyGroups>(text);
    // HasLevels and both ways of choosing go by LevelCount, so it has to be set up after each
    // read.
    m_groups.SetupLevelCount();
}

// --- the level that is loaded

NimbraPeakSpecialLevels::Info NimbraPeakSpecialLevels::LoadedLevel(int levelNumber) {
    auto loaded = m_coreManager->CurrentLoadedLevelInfo().As<contracts::LoadedLevelInfo>();
    // The current info must be the very object that ReadLevel stored. Once anything else has
    // become current, the level counts as not loaded and is read again.
    return loaded && loaded == m_loadedLevel && loaded->LevelNumber() == levelNumber ? loaded : nullptr;
}

std::string NimbraPeakSpecialLevels::GetLoadedLevelName(int levelNumber) {
    auto loaded = LoadedLevel(levelNumber);
    return loaded ? loaded->LevelName : "";
}

std::string NimbraPeakSpecialLevels::GetLevelTag(int levelNumber) {
    auto pack = PACK_PREFIX + std::to_string(m_levels->GetLevelPackNumber(levelNumber));
    auto tag = m_downloader->GetLevelTag(pack);
    if (tag.empty()) LogError("Level tag not found for pack: " + pack);
    return tag;
}

Task<> NimbraPeakSpecialLevels::LoadLevelInfoAsync(int levelNumber) {
    // The flag also drops a call for a different level. Such a call sends no signal of its own.
    if (std::exchange(m_isReadingLevel, true)) co_return;
    Info info;
    bool isFound = false;
    try {
        co_await Settled(WaitForContentAsync());
        info = co_await ReadLevel(levelNumber);
        isFound = info && m_coreManager->FindLevelGoalsFromLevelData(info, "NimbraPeakManager");
    } catch (const CancelledError&) {
    } catch (...) { LogException("a level of the peak", std::current_exception()); }
    // Cleared before the signal, so that a handler can ask for another level at once. The signal
    // is sent after failures too, with a null info, so listeners are not left waiting.
    m_isReadingLevel = false;
    Signals::Send(contracts::LoadLevelInfoDoneEvent{isFound ? info : nullptr, isFound});
}

Task<NimbraPeakSpecialLevels::Info> NimbraPeakSpecialLevels::ReadLevel(int levelNumber) {
    if (levelNumber < 1) co_return nullptr;
    if (auto loaded = LoadedLevel(levelNumber)) co_return loaded;
    int pack = m_levels->GetLevelPackNumber(levelNumber);
    auto path = PathUtils::Combine(m_userPrefs->GetString(FOLDER), PACK_PREFIX + std::to_string(pack) + ".zip");
    bool exists = co_await m_levels->DoesFileExist(path, m_lifeTime.Token());
    if (!exists && co_await Download({levelNumber}))  // A new peak may begin with other levels than were expected.
        exists = co_await m_levels->DoesFileExist(path, m_lifeTime.Token());
    if (!exists) {
        LogError("Level pack not found at path " + path);
        co_return nullptr;
    }
    auto info = New<contracts::LoadedLevelInfo>();
    // Places in a pack count from 0: level 23 is at place 2 and level 20 at place 9.
    info->LevelJson =
        co_await m_levels->LoadLevelFromPack(path, (levelNumber - 1) % LEVELS_IN_PACK, m_lifeTime.Token());
    info->SetLevelNumber(levelNumber);
    info->LevelName = m_coreManager->LastLoadedLevelName();
    info->LevelTag = GetLevelTag(levelNumber);
    info->LevelContentType = LevelContentType::OsprinAssets;
    // Both must get the same object, since LoadedLevel compares the two.
    m_loadedLevel = info;
    m_coreManager->SetCurrentLoadedLevelInfo(info);
    co_return info;
}

}  // namespace game::events::peak
