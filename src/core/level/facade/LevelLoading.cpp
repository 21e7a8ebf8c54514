#include "core/level/facade/CoreManager.h"
#include "core/level/facade/LevelLostFlow.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "core/level/facade/PreLevelChoice.h"
#include "core/level/format/LevelJson.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/scene/Scene.h"
#include "foundation/records/GameModes.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/analytics/Crashlytics.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/services/MetaLoadingTimeTracker.h"
#include "shared/ui/popups/ClassicCloudTransitionPopup.h"

namespace game::level {

using namespace contracts;
using records::LevelType;

static const std::string LEVEL_SCENE = "CoreLevel";
constexpr float LONGEST_COVERING = 5;  // In real seconds. A transition that never reports must not lock the player out.

// --- a level is asked for

bool CoreManager::BeginLoading(const std::string& mode) {
    if (std::exchange(m_isLoadingLevel, true)) {
        LogError("Caught double level load event on " + mode);
        return false;
    }
    m_metaToLevelLoadStartTime = Time::Real();
    return true;
}

void CoreManager::LoadSagaLevel(LoadCoreLevelEvent* e) {
    int level = m_coreProgress->CurrentLevelNumber();
    if (BeginLoading("Saga Progress"))
        LoadCoreLevel(bases::LoadCoreLevel::Create(level, "", LevelType::Saga), e && e->IsRetry);
}

void CoreManager::LoadNimbraPeakLevel() {
    int level = m_nimbraPeakManager->GetCurrentLevelNumber();
    if (BeginLoading("Nimbra Peak"))
        LoadCoreLevel(bases::LoadCoreLevel::Create(level, "", LevelType::NimbraPeak), /*isRetry=*/false);
}

void CoreManager::LoadExpertModeLevel(LoadExpertModeLevelEvent& e) {
    if (!BeginLoading("Expert Mode")) return;
    ExpertModeLevelNumber = e.LevelNumber;
    LoadCoreLevel(bases::LoadCoreLevel::Create(e.LevelNumber, "", LevelType::ExpertMode), /*isRetry=*/false);
}

void CoreManager::LoadEditorLevel(const std::string& levelJson) {
    m_popups->CloseIfVisible<ILevelCompletePopup>(true);
    m_popups->CloseIfVisible<IOutOfMovesPopup>(true);
    m_playerStatistics->ProcessSessionStats(false);
    m_isLoadingLevel = true;
    LoadLevel(bases::LoadCoreLevel::Create("", levelJson, LevelType::EditorMode), /*isRetry=*/false);
}

void CoreManager::LoadCoreLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry) {
    bool mayPlay = false;
    Guarded("the lives for a level", [&] {
        mayPlay = !m_gameModeService->RulesFor(data->levelType).ConsumesLife || m_lifeManager->HasAnyKindOfLives();
        if (mayPlay) Signals::Send<BeforeLoadLevelScene>();
    });
    if (mayPlay) return LoadLevel(data, isRetry);
    m_isLoadingLevel = false;
    if (m_popups->GetOpenedPopup<ILevelTransitionPopup>())
        LeaveForMeta();
    else
        m_levelLost->OutOfLives({}, {});
}

// --- its scene

void CoreManager::LoadLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry) {
    LoadLevelAsync(data, isRetry, m_lifeTime.Token()).Forget();
}

Task<> CoreManager::LoadLevelAsync(Ref<bases::LoadCoreLevel> data, bool isRetry, CancelToken ct) {
    bool hasScene = false;
    try {
        m_gameModeWriter->SetActiveMode(data->levelType);
        if (!m_gameModeService->Rules().PreLevelBoostersAllowed) m_preLevelChoice->Forbid();
        if (!bases::GameLoaderBase::TakeLevelScenePreloaded()) {
            co_await CoverScreen(isRetry);
            if (ct.IsCancelled()) co_return;
            co_await Scenes::Load(LEVEL_SCENE)->Done();
        }
        hasScene = true;
    } catch (const CancelledError&) {
        co_return;  // The game is ending.
    } catch (...) { LogException("the scene of a level", std::current_exception()); }
    if (ct.IsCancelled()) co_return;
    if (hasScene)
        co_await LoadLevelDataAsync(data);
    else
        FinishLoading(false);
}

Task<> CoreManager::CoverScreen(bool isRetry) {
    auto transition = GetLevelTransition();
    if (!transition) co_return;
    if (isRetry) transition->SetSource(records::TransitionSource::Retry);
    CompletionSource<> covered;
    transition->Open([covered] { covered.TrySetResult(); });
    double end = Time::Unscaled() + LONGEST_COVERING;
    co_await WaitUntil([covered, end] { return covered.Task().IsDone() || Time::Unscaled() >= end; },
                       m_lifeTime.Token());
}

Ref<ILevelTransitionPopup> CoreManager::GetLevelTransition() {
    if (m_gameModeService->Rules().LevelTransitionStyle == records::LevelTransitionStyle::Clouds)
        return m_popups->GetOpenedPopup<ui::ClassicCloudTransitionPopup>(/*showIfNotOpen=*/true);
    return m_popups->GetOpenedPopup<ui::CloudTransitionPopup>(/*showIfNotOpen=*/true);
}

// --- the level in it

Task<> CoreManager::LoadLevelDataAsync(Ref<bases::LoadCoreLevel> data) {
    auto ct = m_lifeTime.Token();
    bool built = false;
    try {
        if (auto level = m_tevikLevelInstance) {
            auto info = co_await level->LoadLevelInfo(data);
            built = level->CreateLevelFromJson(info ? info->LevelJson : "");
        }
    } catch (...) { LogException("a level", std::current_exception()); }
    if (ct.IsCancelled()) co_return;
    if (built) {
        auto transition = m_popups->GetOpenedPopup<ILevelTransitionPopup>();
        auto latePurchase = m_popups->GetOpenedPopup<IShopIAPBoughtPopup>();  // A slow server delivers at any moment.
        ui::PopupHost::CloseAll(/*closeImmediately=*/true, /*clearOnClose=*/true, /*logClose=*/true,
                                {transition.As<ui::Popup>(), latePurchase.As<ui::Popup>()});
        m_exitScreen = Screens::undefined;
        if (data->levelJson.empty() && data->levelName.empty()) m_lastLoadedLevelNumber = data->overrideNumber;
    }
    FinishLoading(built);
}

void CoreManager::FinishLoading(bool built) {
    m_isLoadingLevel = false;
    m_outOfMoves->BeginAttempts();
    m_consecutiveWinsAtLevelStart =
        m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared)->LevelsCompletedConsecutive;
    if (!built) {
        LogError("TODO: handle level load failed. Now logic says to abandon level.");
        m_preLevelChoice->ClearPreLevelBoosters(false);
        LeaveForMeta();
    }
    Signals::Send<CoreSignals::LevelLoadingCompleted>();
}

void CoreManager::LeaveForMeta() {
    m_metaLoadingTimeTracker->CaptureLoadStartTime("level");
    Signals::Send<LoadMetaSceneEvent>();
}

float CoreManager::GetLevelLoadTime() const { return static_cast<float>(Time::Real() - m_metaToLevelLoadStartTime); }

void CoreManager::SetTevikLevelInstance(const Ref<TevikLevel>& level) {
    if (level.SameAs(m_tevikLevelInstance)) return;
    m_tevikLevelInstance = level;
    if (level) return m_onCoreSceneLoaded();
    // Otherwise, the next scene would continue in this mode.
    if (!m_isLoadingLevel) m_gameModeWriter->ResetActiveMode();
    m_onCoreSceneDestroyed();
}

// --- the next level is read ahead, for what the play popup shows of it

void CoreManager::OnLoadMetaScene() {
    m_gameModeWriter->ResetActiveMode();
    m_crashlyticsKeys->SetUserId(m_userPrefs->GetUserId());
    if (LoadedLevel()) return;
    if (auto source = LevelSourceOf(m_gameModeService->DefaultLaunchMode())) source->LoadLevelInfo();
}

Task<> CoreManager::LoadLevelInfoAsync(int loadByLevelNumber, std::vector<int> nextLevels, std::string debugInfo) {
    if (m_loadLevelInfo) co_return;

    struct Running {
        std::optional<CancelSource>& source;

        ~Running() { source.reset(); }
    } running{m_loadLevelInfo};

    m_loadLevelInfo = CancelSource::Linked({m_lifeTime.Token()});
    try {
        int number = loadByLevelNumber >= 1 ? loadByLevelNumber : m_coreProgress->CurrentLevelNumber();
        auto info = co_await ReadLevelInfo(number, nextLevels, *m_loadLevelInfo);
        bool isPastLastLevel =
            !info && number > m_library->TotalLevelCount();  // The player has won them all, which is no error.
        bool found = !isPastLastLevel &&
                     FindLevelGoalsFromLevelData(
                         info, debugInfo + (debugInfo.empty() ? "" : " ") + "actual level " + std::to_string(number));
        m_levelStartAnalytics->AddLoadedLevelInfo();
        Signals::Send(LoadLevelInfoDoneEvent{info, found});
    } catch (...) {
        // A re-login or the start of a level cancels the read, which is no fault.
        Log(m_loadLevelInfo->IsCancelled() ? LogLevel::Info : LogLevel::Error,
            "LoadLevelInfoAsync handled exception:\n" + Describe(std::current_exception()));
        Signals::Send(LoadLevelInfoDoneEvent{nullptr, false});
    }
}

Task<Ref<LoadedLevelInfo>> CoreManager::ReadLevelInfo(int levelNumber, std::vector<int> nextLevels,
                                                      CancelSource source) {
    constexpr int PACKS_AHEAD = parameters::ProjectConstants::LEVEL_PACK_BUFFER_AMOUNT_DEFAULT;
    auto download = [&] {
        return m_library->TryDownloadLevelsAsync(source, nextLevels, PACKS_AHEAD, /*showDownloadConfirmation=*/false,
                                                 /*removeUnmatchedAssets=*/false, /*removeUnusedAssets=*/false);
    };
    auto read = [&] { return LevelLoader()->LoadLevelInfoByNumberAsync(levelNumber, source.Token()); };
    if (m_osprinServices->InternetReachability() != Reachability::None &&
        m_library->CurrentLevelContentType() != records::LevelContentType::OsprinAssets)
        co_await download();
    auto exists = [&] { return LevelLoader()->HasLevelAsync(levelNumber, source.Token()); };
    auto info = co_await exists() ? co_await read() : nullptr;
    if (info && !info->LevelJson.empty()) co_return info;
    co_await download();  // The level may have been published since the last download.
    co_return co_await exists() ? co_await read() : nullptr;
}

void CoreManager::CancelLoadLevelInfo() {
    if (m_loadLevelInfo) m_loadLevelInfo->Cancel();
}

bool CoreManager::FindLevelGoalsFromLevelData(const LoadedInfo& levelInfo, const std::string& debugInfo) {
    auto info = levelInfo.As<contracts::LoadedLevelInfo>();
    if (!info) {
        LogError("levelInfo is NULL " + debugInfo);
        return false;
    }
    if (!info->LevelJson.empty() && !info->LevelData) {
        try {
            info->LevelData = LevelJson::DeserializeLevelDataFromJson(info->LevelJson);
        } catch (const Error& e) {
            LogError(std::string("JSON load error:\n") + e.what());
            return false;
        }
    }
    if (info->LevelData && info->LevelData->LevelGoalData()) return true;
    LogError("levelInfo.LevelData is null. Source json:\n" + (info->LevelJson.empty() ? "NULL" : info->LevelJson));
    return false;
}

}  // namespace game::level
