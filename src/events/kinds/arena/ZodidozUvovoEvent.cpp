#include "events/kinds/arena/ZodidozUvovoEvent.h"

#include "events/framework/DifficultyPoints.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventRules.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"

namespace game::events::arena {

using records::EventStatus;
using records::EventType;
using Saving = ZodidozUvovoEventManager::Saving;
using ArenaState = ZodidozUvovoEventState;

// --- The event

void ZodidozUvovoEvent::Describe(Fields& f) {
    LevelCollectionEvent::Describe(f);
    STORED(milestoneRewards, unlimitedLivesDurationMinutes, groupSize, levelDifficultyMultipliers,
           winStreakMultipliers);
}

void ZodidozUvovoEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    STORED(InfogramShown, WinStreak, ScoreOnLastVisitToMainPopup, WinStreakOnLastVisitToMainPopup, PlayerStartedTime);
}

Ref<ZodidozUvovoEventManager> ZodidozUvovoEvent::ArenaManager() const {
    return Manager().As<ZodidozUvovoEventManager>();
}

int ZodidozUvovoEvent::NotificationCount() const {
    if (StatusMatches(EventStatus::Ended)) return ArenaManager()->GetBundlesCount(Id());
    auto isWaiting = [this](auto& reward) { return reward.price <= score && !reward.Claimed(); };
    return static_cast<int>(std::ranges::count_if(milestoneRewards, isWaiting));
}

NotificationType ZodidozUvovoEvent::Notification() const {
    using enum NotificationType;
    if (Manager()->IsOffline()) return Offline;
    if (NotificationCount() < 1) return StatusMatches(EventStatus::StartSeen) ? None : Exclamation;
    return StatusMatches(EventStatus::Ended) ? Exclamation : Number;
}

BadgeCTA ZodidozUvovoEvent::CallToAction() const {
    auto own = ArenaManager()->GetEventState(*this);
    bool hasNewReward = NotificationCount() > 0 && own->ScoreOnLastVisitToMainPopup != own->CurrentScore;
    return hasNewReward ? BadgeCTA::Open : LevelCollectionEvent::CallToAction();
}

bool ZodidozUvovoEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    auto manager = ArenaManager();
    if (StatusMatches(EventStatus::Ended)) return manager->GetBundlesCount(Id()) > 0;
    auto own = manager->GetEventState(*this);
    if (!manager->IsShowingBadgeDecorator && own->ScoreOnLastVisitToMainPopup == 0 && own->CurrentScore > 0)
        return true;
    return !StatusMatches(EventStatus::StartSeen) && !StatusMatches(EventStatus::InfoSeen);
}

int ZodidozUvovoEvent::GetTokenMultiplier() const { return ArenaManager()->GetMultiplier(*this); }

int ZodidozUvovoEvent::GetScoreForDifficulty(int difficulty) const {
    return PointsForDifficulty(levelDifficultyMultipliers, difficulty);
}

int ZodidozUvovoEvent::GetMultipliedScoreForDifficulty(int difficulty) const {
    return GetTokenMultiplier() * GetScoreForDifficulty(difficulty);
}

// --- The manager

void ZodidozUvovoEventManager::DropPlayer() {
    EventManagerBase::DropPlayer();
    MultiplierWhenBadgeShownLastTime = 0;
    IsShowingBadgeDecorator = false;
}

Ref<ZodidozUvovoEvent> ZodidozUvovoEventManager::GetEvent() {
    if (Events().empty()) return nullptr;
    int64_t now = m_timeProvider->GetTimeMs();
    auto ended = std::ranges::find_if(Events(), [now](auto& evt) { return now >= evt->end; });
    auto& shown = ended == Events().end() ? Events().front() : *ended;
    return shown->start <= now ? shown.As<ZodidozUvovoEvent>() : nullptr;
}

int ZodidozUvovoEventManager::GetMultiplier(const ZodidozUvovoEvent& evt) {
    auto& multipliers = evt.winStreakMultipliers;
    auto streak = static_cast<std::size_t>(std::max(GetEventState(evt)->WinStreak, 0));
    return multipliers.empty() ? 1 : multipliers[std::min(streak, multipliers.size() - 1)];
}

int ZodidozUvovoEventManager::GetCurrentMilestone(const ZodidozUvovoEvent& evt) {
    int total = GetEventState(evt)->TotalScore;
    auto next = std::ranges::find_if(evt.milestoneRewards, [total](auto& reward) { return reward.price > total; });
    return static_cast<int>(next - evt.milestoneRewards.begin());
}

int ZodidozUvovoEventManager::GetBundlesCount(const std::string& eventId) {
    if (StatusMatches(eventId, EventStatus::Ended)) return m_inventory->HasNonEmptyRewardBundleForEvent(EventType());
    return m_inventory->GetBundlesCountForBadges(eventId, /*includeFinal=*/true);
}

Saving ZodidozUvovoEventManager::AddScore(const std::string& eventId, int scoreToAdd) {
    return ChangeState(eventId, [&](ArenaState& state) {
        if (state.PlayerStartedTime == 0) state.PlayerStartedTime = m_timeProvider->GetTimeMs();
        state.TotalScore += scoreToAdd;
        state.CurrentScore += scoreToAdd;
        ++state.WinStreak;
    });
}

Saving ZodidozUvovoEventManager::OnLevelFailed(const std::string& eventId) { return RestoreWinStreak(eventId, 0); }

Saving ZodidozUvovoEventManager::RestoreWinStreak(std::string eventId, int streak, CancelToken ct) {
    return ChangeState(eventId, [streak](ArenaState& state) { state.WinStreak = streak; }, ct);
}

Saving ZodidozUvovoEventManager::SaveVisitToMainPopup(const std::string& eventId) {
    return ChangeState(eventId, [](ArenaState& state) {
        state.ScoreOnLastVisitToMainPopup = state.CurrentScore;
        state.WinStreakOnLastVisitToMainPopup = state.WinStreak;
    });
}

Saving ZodidozUvovoEventManager::SetInfogramShown(const std::string& eventId) {
    return ChangeState(eventId, [](ArenaState& state) { state.InfogramShown = true; });
}

// --- Analytics

contracts::Parameters ZodidozUvovoEventManager::GetProgressAnalytics(const ZodidozUvovoEvent& evt) {
    auto state = GetEventState(evt);
    contracts::Parameters report{{"event_name", "ZodidozUvovo"},
                                 {"event_id", evt.Id()},
                                 {"event_start_time", std::to_string(evt.start)},
                                 {"event_player_start_time", std::to_string(state->PlayerStartedTime)},
                                 {"score_count", std::to_string(state->TotalScore)}};
    if (evt.HasMilestoneRewards()) {
        int round = std::min(GetCurrentMilestone(evt) + 1, MilestoneRewardsTotal(evt));
        report.Set("maximum_score_required", std::to_string(evt.milestoneRewards[round - 1].price));
        report.Set("current_round", std::to_string(round));
    }
    report.Set("leaderboard_id", evt.groupId);
    report.Set("leaderboard_position", std::to_string(evt.position));
    return report;
}

int ZodidozUvovoEventManager::GetOpponentCount(const Event& evt) {
    auto& leaderboard = Typed(evt).leaderboard;
    return leaderboard ? static_cast<int>(leaderboard->players.size()) : -1;
}

int ZodidozUvovoEventManager::GetLeaderboardPosition(const Event& evt) {
    return Typed(evt).leaderboard ? evt.position : -1;
}

int ZodidozUvovoEventManager::MilestoneRewardsTotal(const Event& evt) {
    return static_cast<int>(Typed(evt).milestoneRewards.size());
}

int ZodidozUvovoEventManager::TokenRequiredNextReward(const Event& evt) {
    int next = GetCurrentMilestone(Typed(evt));
    return next < MilestoneRewardsTotal(evt) ? Typed(evt).milestoneRewards[next].price : -1;
}

// --- What the hub asks

namespace {

class ArenaRules : public EventRules {
public:
    ArenaRules() : EventRules(EventType::ZodidozUvovo) {}

    int Points(const Ref<Event>& ev, const Stats&) override {
        return Arena(*ev).GetScoreForDifficulty(static_cast<int>(m_coreManager->CurrentDifficultyLabel()));
    }

    std::optional<bool> IsMultiplied(const Event& ev, bool) override { return Arena(ev).GetTokenMultiplier() > 1; }

    std::optional<int> TokenMultiplier(const Event& ev, bool) override { return Arena(ev).GetTokenMultiplier(); }

    void AfterRecord(const Ref<Event>& ev, int score) override {
        m_manager->AddScore(ev->Id(), score).Forget();
        m_analyticsManager->SendAnalyticsEvent("event_progress", m_manager->GetProgressAnalytics(Arena(*ev)));
    }

    void OnLevelFailed(const Ref<Event>& ev) override {
        if (m_gameModeService->Rules().AffectsOtherEvents) m_manager->OnLevelFailed(ev->Id()).Forget();
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool, int) override {
        return PreLevelEntry{.multiplier = Arena(ev).GetTokenMultiplier()};
    }

    bool AdjustEarned(const Event& ev, const Stats&, bool, records::TokenInfo& token) override {
        token.ScoreMultiplier = Arena(ev).GetTokenMultiplier();
        return true;
    }

    bool UsesDoublerStyle(const Event&, bool) override { return false; }

    std::optional<int> ShownMultiplier(const Event&, int gained) override { return std::max(gained, 1); }

    bool CountsAsLoss(const Event&) override { return false; }

private:
    static const ZodidozUvovoEvent& Arena(const Event& ev) { return dynamic_cast<const ZodidozUvovoEvent&>(ev); }

    Inject<ZodidozUvovoEventManager> m_manager;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

void InstallArena(Container& c) {
    c.Single<ZodidozUvovoEventManager, EventKindManager>();
    c.Single<ArenaRules, EventRules>();
}

EVENT_CLASS(ZodidozUvovoEvent);
EVENT_LIST(31, "zodidozUvovoEvents", ZodidozUvovoEvent);
INSTALLER("App", InstallArena, 1038);

}  // namespace
}  // namespace game::events::arena
