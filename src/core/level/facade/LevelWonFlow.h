// LevelWonFlow: what follows a won level: the news of it, the popup that celebrates it, and the way to the next one.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "foundation/records/Levels.h"
#include "framework/ui/popups/IPopup.h"
#include "shared/Forward.h"

namespace game::bases {
class SyncManager;
}

namespace game::contracts {
struct LevelCompleted;
class IJourneyManagerForCore;
class ILevelCompletePopup;
class ILevelSummaryAnalyticsHandler;
}  // namespace game::contracts

namespace game::level {

class CoreManager;
class MemoryManager;
class OutOfMovesFlow;

class LevelWonFlow : public Object {
public:
    void LevelCompleted();  // Tells the news now, and keeps and celebrates the win in the next frame.
    void CelebrateNow();    // The game may end before that frame.

private:
    using SingleGoal = records::LevelGoalsData::SingleGoal;
    using Tokens = std::vector<Ref<records::TokenInfo>>;

    Task<> CelebrateInNextFrame();
    void Celebrate(const Ref<SingleGoal>& goal, const contracts::LevelCompleted& record, const std::string& levelText);
    void SendLevelCompleteAnalytics(int collectedCoins);
    Ref<contracts::ILevelCompletePopup> ShowLevelCompletePopup(const Ref<SingleGoal>& rewardGoal, const Tokens& tokens);
    void CloseAllOutOfMovesPopups();
    void OnLevelCompletePopupClose(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup);
    void ExitAfterLevelWon(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup);
    void OnCloudPopupClose(const Ref<ui::IPopup>& levelCompletePopup);
    void ContinueFlow(bool loadMeta);

    Inject<CoreManager> m_core;
    Inject<OutOfMovesFlow> m_outOfMoves;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<bases::SyncManager> m_syncManager;
    Inject<contracts::IPopupService> m_popups;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IJourneyManagerForCore> m_journeyManager;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
    Inject<contracts::ILevelSummaryAnalyticsHandler> m_levelSummaryAnalyticsHandler;

    Action<> m_celebrate;  // It is empty except between the two frames.
    Ref<MemoryManager> m_memoryManager;
};

}  // namespace game::level
