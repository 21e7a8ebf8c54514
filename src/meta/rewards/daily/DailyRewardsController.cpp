#include "meta/rewards/daily/DailyRewardsController.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "framework/data/JsonHelper.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/rewards/RewardManager.h"
#include "meta/rewards/daily/DailyRewardsPopup.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rewards {

using records::DailyRewardsSourceData;

constexpr auto SOURCE = records::InventoryItemBundleSourceType::DailyReward;
constexpr const char *DR_REWARD = "dailyreward-", *DR_STREAK = "DR_Streak";

void DailyRewardsResponse::Describe(Fields& f) { STORED(previousRewardsIndex, previousRewardNumber, weeklyRewards); }

void DailyRewardsController::ReadPlayerState(const server::PlayerStateResponse& state) {
    SetData(state.Member<Ref<DailyRewardsResponse>>());
    bool lacksDays = DailyRewards && DailyRewards->weeklyRewards.empty() && IsPlayerEligibleFromGameParameters();
    if (lacksDays && !std::exchange(m_hasReportedEmptyWeek, true))
        LogWarning("The daily rewards are off, because their week has no days.");
}

// --- Whether a reward is due

Ref<parameters::DailyRewardSettings> DailyRewardsController::Settings() const {
    auto data = m_gameParameters->Data();
    return data ? data->dailyRewardsSettings : nullptr;
}

bool DailyRewardsController::ShowItems() const { return !Settings() || Settings()->showReward; }

bool DailyRewardsController::IsOnlineWithData() {
    return m_osprinServices->InternetReachability() != Reachability::None && DailyRewards;
}

bool DailyRewardsController::IsPlayerEligibleFromGameParameters() {
    auto settings = Settings();
    return settings && settings->dailyRewardSwitch &&
           m_coreProgress->CurrentSagaLevel() >= settings->dailyRewardsSagaLevel;
}

bool DailyRewardsController::IsRewardAvailableFromResponse() {
    return DailyRewards && !DailyRewards->weeklyRewards.empty() &&
           GetDailyRewardsSourceData(m_rewardManager->GetExistingRewardBundle(SOURCE));
}

bool DailyRewardsController::WouldShowDailyRewards() {
    return IsOnlineWithData() && IsRewardAvailableFromResponse() && IsPlayerEligibleFromGameParameters();
}

std::optional<DailyRewardsResponse::Items> DailyRewardsController::GetRewardByDay(int index) const {
    if (DailyRewards && index >= 0 && index < std::ssize(DailyRewards->weeklyRewards))
        return DailyRewards->weeklyRewards[static_cast<std::size_t>(index)];
    LogError("The server's week of daily rewards has no day with the index " + std::to_string(index) + ".");
    return {};
}

Ref<DailyRewardsSourceData> DailyRewardsController::GetDailyRewardsSourceData(const Bundle& bundle) {
    if (!bundle || bundle->SourceData.empty()) return nullptr;
    try {
        return FromJson<Ref<DailyRewardsSourceData>>(bundle->SourceData);
    } catch (const std::exception& error) {
        LogError(std::string("Error deserializing DailyRewardsSourceData: ") + error.what());
        return nullptr;
    }
}

// --- Showing and claiming

void DailyRewardsController::ShowDailyRewards(Action<bool> onComplete) {
    if (!onComplete) onComplete = [](bool) {};
    if (IsOnlineWithData()) CheckForPendingRewards();
    if (WouldShowDailyRewards())
        OpenDailyRewardsPopup(std::move(onComplete));
    else
        onComplete(false);
}

// The rewards of earlier days are claimed without being shown.
void DailyRewardsController::CheckForPendingRewards() {
    DailyRewardsSourceData latest{DailyRewards->previousRewardNumber, DailyRewards->previousRewardsIndex};
    for (auto& bundle : m_rewardManager->GetExistingRewardBundles(SOURCE))
        if (auto data = GetDailyRewardsSourceData(bundle); !data || *data != latest)
            m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
}

void DailyRewardsController::OpenDailyRewardsPopup(Action<bool> callback) {
    auto bundle = m_rewardManager->GetExistingRewardBundle(SOURCE);
    if (ui::PopupHost::IsOpen<DailyRewardsPopup>() || !bundle) return callback(false);
    auto data = GetDailyRewardsSourceData(bundle);
    if (!data) {
        m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
        return callback(false);
    }
    int day = data->rewardNumber;
    SetWeekUserData(data->rewardsIndex, day);
    auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics(
        "main_screen", "Meta", "", /*autoTriggered=*/true, "daily_reward", std::to_string(day));
    auto popup = ui::PopupHost::Show<DailyRewardsPopup>(ui::PopupContent(), analytics);
    popup->InitDailyRewards(day);
    popup->OnCloseActions().push_back([self = Ref(this), callback, day] {
        callback(true);
        if (self) self->ClaimRewardBundle(day);
    });
}

void DailyRewardsController::ClaimRewardBundle(int currentDay) {
    if (currentDay < 0) return;
    auto bundle = m_rewardManager->GetExistingRewardBundle(SOURCE, DR_REWARD + std::to_string(currentDay));
    if (!bundle || bundle->Items.empty()) return;
    m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
    SaveCurrentStreakUserData(currentDay);
    SetAnalytics(currentDay);
}

void DailyRewardsController::SetAnalytics(int currentDay) {
    if (DailyRewards)
        m_analytics->SendAnalyticsEvent("rewards_configs", {{"daily_reward_position", std::to_string(currentDay)}});
}

void DailyRewardsController::MoveLastGrantBack(int days) {
    auto time = static_cast<int64_t>(Time::Utc() * 1000) - days * DAY;
    m_clientOperationManager->ApplyOperation(New<server::CheatOperation>(time));
}

// --- The streak

void DailyRewardsController::StreakInfo::Describe(Fields& f) {
    STORED(currentStreak, longestStreak, previousRecordedStreak, rewards);
}

std::string DailyRewardsController::StreakInfo::SetCurrentStreakToJson(int day) {
    constexpr int STREAK_LENGTH = 7;
    bool continues = previousRecordedStreak < day || previousRecordedStreak == STREAK_LENGTH;
    currentStreak = continues ? currentStreak + 1 : 0;
    previousRecordedStreak = day;
    longestStreak = std::max(longestStreak, currentStreak);
    return ToJson(*this);
}

DailyRewardsController::StreakInfo DailyRewardsController::ReadStreak() {
    auto stored = m_userData->GetString(DR_STREAK);
    return stored.empty() ? StreakInfo() : data::JsonHelper::DeserializeNoThrow<StreakInfo>(stored);
}

DailyRewardsController::UserData DailyRewardsController::GetUserData() {
    auto streak = ReadStreak();
    return {streak.currentStreak, streak.longestStreak, streak.rewards};
}

void DailyRewardsController::SaveCurrentStreakUserData(int currentDay) {
    if (DailyRewards) m_userData->Set(DR_STREAK, ReadStreak().SetCurrentStreakToJson(currentDay));
}

void DailyRewardsController::SetWeekUserData(int weekNumber, int day) {
    auto stored = ReadStreak().rewards;
    if (day == 1 || !stored || !stored->ValidateDailyRewardWeek()) StoreValues(weekNumber);
}

void DailyRewardsController::StoreValues(int weekNumber) {
    auto week = m_rewardManager->GetDailyRewardsWeek(weekNumber);
    if (!week) return;
    week->appConfig = m_osprinServices->AppConfigSignature();
    SaveWeekUserData(*week);
}

void DailyRewardsController::SaveWeekUserData(const records::DailyRewardWeek& week) {
    auto streak = ReadStreak();
    streak.rewards = New<records::DailyRewardWeek>(week);
    m_userData->Set(DR_STREAK, ToJson(streak));
}

static void InstallDailyRewards(Container& c) {
    c.Single<DailyRewardsController, contracts::IDailyRewardsController, server::IPlayerStateReader>();
}

INSTALLER("App", InstallDailyRewards);
PLAYER_STATE_MEMBER("dailyRewards", Ref<DailyRewardsResponse>);

}  // namespace game::rewards
