// DailyRewardsController shows the day's reward that the server has granted, claims it, and counts the streak.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Rewards.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardScreens.h"

namespace game::parameters {
struct DailyRewardSettings;
}  // namespace game::parameters

namespace game::server {
class ClientOperationManager;
}

namespace game::rewards {

class RewardManager;

struct DailyRewardsResponse {
    using Items = std::vector<records::InventoryItemStacked>;

    int previousRewardsIndex = -1;     // The week of the server's last grant, counted from 0.
    int previousRewardNumber = -1;     // The day of that grant, counted from 1.
    std::vector<Items> weeklyRewards;  // The items of each day of the current week.

    void Describe(Fields& f);
};

class DailyRewardsController : public Object,
                               public contracts::IDailyRewardsController,
                               public server::IPlayerStateReader {
public:
    using Bundle = Ref<records::InventoryItemBundle>;

    struct StreakInfo {
        int currentStreak = 0, longestStreak = 0;
        int previousRecordedStreak = -1;  // The day of the last claim that was counted.
        Ref<records::DailyRewardWeek> rewards;

        void Describe(Fields& f);
        std::string SetCurrentStreakToJson(int day);  // Counts a claim, and returns the record as it is stored.
    };

    Ref<DailyRewardsResponse> DailyRewards;  // It is null until the first player state arrives.

    void SetData(const Ref<DailyRewardsResponse>& data) { DailyRewards = data; }

    Step PlayerStateStep() const override { return Step::DailyRewards; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override;

    bool WouldShowDailyRewards() override;
    void ShowDailyRewards(Action<bool> onComplete) override;  // The callback learns whether the popup was shown.
    UserData GetUserData() override;

    bool ShowItems() const;  // If false, the days that are not yet collected are wrapped.
    bool IsRewardAvailableFromResponse();
    bool IsPlayerEligibleFromGameParameters();
    std::optional<DailyRewardsResponse::Items> GetRewardByDay(int index) const;  // The index counts from 0.
    static Ref<records::DailyRewardsSourceData> GetDailyRewardsSourceData(const Bundle& bundle);

    // These are for developers. They take effect at the next sync.
    void NextDay() { MoveLastGrantBack(1); }

    void MissDay() { MoveLastGrantBack(2); }

private:
    Ref<parameters::DailyRewardSettings> Settings() const;
    bool IsOnlineWithData();
    void CheckForPendingRewards();
    void OpenDailyRewardsPopup(Action<bool> callback);
    void ClaimRewardBundle(int currentDay);
    StreakInfo ReadStreak();
    void SetWeekUserData(int weekNumber, int day);
    void StoreValues(int weekNumber);
    void SaveWeekUserData(const records::DailyRewardWeek& week);
    void SaveCurrentStreakUserData(int currentDay);
    void SetAnalytics(int currentDay);
    void MoveLastGrantBack(int days);

    bool m_hasReportedEmptyWeek = false;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<RewardManager> m_rewardManager;
    Inject<contracts::IUserData> m_userData;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analytics;
};

}  // namespace game::rewards
