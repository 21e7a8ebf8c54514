#include "events/kinds/hideaway/HiddenObjectsEvent.h"

#include "events/framework/DifficultyPoints.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/kinds/hideaway/HiddenObjectsEndScreens.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::hideaway {

using records::EventStatus;
using State = HiddenObjectsEventState;

// --- The state

void HiddenObjectsEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    STORED(TriggerActivated, CurrentRound, RevealedPieces, ClaimedChests, PlayerStartedTime, CurrentGems);
    STORED(TutorialStarted, TutorialFinished, RoundStartTrackedRound, TwoHpPieces, DamagedPieces);
    CurrentRound = std::clamp(CurrentRound, 0, GATES);  // What was stored may hold anything.
    CurrentScore = std::max(CurrentScore, 0);
}

bool HiddenObjectsEventState::IsIntactTwoHpPiece(Tile tile) const {
    return TwoHpPieces && std::ranges::count(*TwoHpPieces, tile) > 0 && std::ranges::count(DamagedPieces, tile) == 0 &&
           !IsRevealed(tile);
}

int HiddenObjectsEventState::CountHitsDealt() const {
    auto hits = std::ssize(RevealedPieces);
    if (TwoHpPieces) hits += std::ranges::count_if(*TwoHpPieces, [&](Tile tile) { return !IsIntactTwoHpPiece(tile); });
    return static_cast<int>(hits);
}

int HiddenObjectsEventState::CountWaitingChests() const {
    int count = 0;
    for (int gate = 0; gate < GATES; ++gate) count += IsChestWaiting(gate);
    return count;
}

// --- The event

void HiddenObjectsEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(fullEventScore, rounds, rewards, tutorialTokenCount, levelDifficultyTokens);
}

Ref<State> HiddenObjectsEvent::NewestState() const {
    auto manager = OwnManager();
    return manager ? manager->StateOf(*this) : New<HiddenObjectsEventState>();
}

int HiddenObjectsEvent::Score() const { return NewestState()->CurrentScore; }

bool HiddenObjectsEvent::HasEventEnded(int64_t currentTime) const {
    return Manager() ? StatusMatches(EventStatus::Ended) : Event::HasEventEnded(currentTime);
}

bool HiddenObjectsEvent::HasLastChance() const {
    auto state = NewestState();
    return state->CountWaitingChests() > 0 || (state->CurrentScore > 0 && !state->HasPassedAllGates());
}

bool HiddenObjectsEvent::AllEventRewardsClaimed() const { return NewestState()->HasPassedAllGates(); }

int HiddenObjectsEvent::NotificationCount() const {
    auto state = NewestState();
    if (int chests = state->CountWaitingChests()) return chests;
    auto manager = OwnManager();
    return manager && !state->HasPassedAllGates() && state->CurrentScore >= manager->GetHitsLeft(*this, *state).gate;
}

NotificationType HiddenObjectsEvent::Notification() const {
    using enum NotificationType;
    if (NewestState()->CountWaitingChests() > 0) return Number;
    return NotificationCount() > 0 || !StatusMatches(EventStatus::StartSeen) ? Exclamation : None;
}

BadgeCTA HiddenObjectsEvent::CallToAction() const {
    if (NotificationCount() == 0) return Event::CallToAction();
    bool hasNews = Manager()->GetLastScore(*this) != Score();
    return hasNews || StatusMatches(EventStatus::Ended) ? BadgeCTA::Open : BadgeCTA::Timer;
}

bool HiddenObjectsEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::Ended)) return HasLastChance();
    return !StatusMatches(EventStatus::InfoSeen) && !StatusMatches(EventStatus::StartSeen);
}

contracts::Parameters HiddenObjectsEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    auto state = NewestState();
    return {{"event_name", "Duridarev Iravuduv"},
            {"event_id", Id()},
            {"rewards_reached", std::to_string(state->CurrentRound)},
            {"score_count", std::to_string(state->CurrentScore)},
            {"score_reached", std::to_string(state->TotalScore)}};
}

// --- The manager

static std::string FaultIn(const HiddenObjectsEvent& evt) {
    constexpr int MOST_COLUMNS = 8, MOST_ROWS = 10;
    if (evt.rewards.size() < GATES) return "a gate without a chest";
    for (auto& round : evt.rounds)
        if (round.rows < 1 || round.rows > MOST_ROWS || (round.columns < 1 ? round.rows : round.columns) > MOST_COLUMNS)
            return "a wall that does not fit the screen";
    return "";
}

bool HiddenObjectsEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto fault = FaultIn(Typed(evt));
    if (!fault.empty()) LogWarning("The event " + evt.Id() + " has " + fault + ", and is skipped.");
    return fault.empty();
}

bool HiddenObjectsEventManager::IsEventEnded(const Event& evt) {
    auto state = GetEventState(evt);
    return EventManagerBase::IsEventEnded(evt) || (state->HasPassedAllGates() && state->CountWaitingChests() == 0);
}

const HiddenObjectsEvent& HiddenObjectsEventManager::Newest(const HiddenObjectsEvent& evt) {
    auto newest = FindEvent(evt.Id());
    return newest ? *newest : evt;
}

void HiddenObjectsEventManager::Store(const std::string& eventId, const State& state) {
    auto stored = TryGetEventState(eventId);
    if (stored && ToJson(*stored) != ToJson(state)) SetEventState(eventId, New<State>(state)).Forget();
}

void HiddenObjectsEventManager::AddScore(const std::string& eventId, int hammers) {
    auto evt = FindEvent(eventId);
    if (!evt) return;
    ChangeState(eventId, [&](State& state) {
        state.TotalScore += hammers;
        state.CurrentScore += hammers;
        state.TriggerActivated = state.CurrentScore == evt->fullEventScore;
    }).Forget();
}

int HiddenObjectsEventManager::GetPointsForDifficulty(const HiddenObjectsEvent& evt, int difficulty) {
    return PointsForDifficulty(evt.levelDifficultyTokens, difficulty);
}

// The preference of this device only counts until the first visit. From then on the state decides, so that another
// device shows the same wall.
bool HiddenObjectsEventManager::IsTutorialRound(const State& state, int gate) {
    if (gate != 0 || state.CurrentRound > 0 || state.TutorialFinished) return false;
    return state.PlayerStartedTime != 0 || m_prefs->GetInt(TutorialFinishedPrefsKey) != 1;
}

static const HiddenObjectsEvent::Round* FindRound(const HiddenObjectsEvent& evt, int gate) {
    return evt.rounds.empty() ? nullptr : &evt.rounds[std::min<std::size_t>(gate, evt.rounds.size() - 1)];
}

WallSize HiddenObjectsEventManager::GetGridDimensions(const HiddenObjectsEvent& evt, const State& state, int gate) {
    constexpr int SMALLEST = 4;
    if (IsTutorialRound(state, gate)) return {SMALLEST, SMALLEST};
    if (auto round = FindRound(evt, gate)) return {round->columns < 1 ? round->rows : round->columns, round->rows};
    int side = std::min(gate, SMALLEST) + SMALLEST;
    return {side, side};
}

int HiddenObjectsEventManager::GetTwoHpTileCount(const HiddenObjectsEvent& evt, const State& state, int gate) {
    if (IsTutorialRound(state, gate)) return 1;
    auto round = FindRound(evt, gate);
    if (!round) return 0;
    int tiles = GetGridDimensions(evt, state, gate).Tiles();
    float count = static_cast<float>(tiles * round->twoHpBlocksPercentage) / 100;
    return std::clamp(static_cast<int>(std::nearbyint(count)), 0, tiles);  // Halves to even.
}

int HiddenObjectsEventManager::GetHitsOfGate(const HiddenObjectsEvent& evt, const State& state, int gate) {
    return GetGridDimensions(evt, state, gate).Tiles() + GetTwoHpTileCount(evt, state, gate);
}

HiddenObjectsEventManager::HitsLeft HiddenObjectsEventManager::GetHitsLeft(const HiddenObjectsEvent& evt,
                                                                           const State& state) {
    HitsLeft left;
    if (state.HasPassedAllGates()) return left;
    auto size = GetGridDimensions(evt, state, state.CurrentRound);
    auto isInside = [&](Tile tile) { return size.Contains(tile); };
    left.gate = size.Tiles() - static_cast<int>(std::ranges::count_if(state.RevealedPieces, isInside));
    if (state.TwoHpPieces)
        left.gate += static_cast<int>(
            std::ranges::count_if(*state.TwoHpPieces, [&](Tile tile) { return state.IsIntactTwoHpPiece(tile); }));
    else
        left.gate += std::min(GetTwoHpTileCount(evt, state, state.CurrentRound), left.gate);
    left.event = left.gate;
    for (int gate = state.CurrentRound + 1; gate < GATES; ++gate) left.event += GetHitsOfGate(evt, state, gate);
    return left;
}

bool HiddenObjectsEventManager::CanClearAll(const HiddenObjectsEvent& evt, const State& state) {
    return state.CurrentScore >= GetHitsLeft(evt, state).event;
}

void HiddenObjectsEventManager::PassGate(const HiddenObjectsEvent& evt, State& state) {
    if (state.CurrentRound == 0) {
        state.TutorialFinished = true;
        m_prefs->SetInt(TutorialFinishedPrefsKey, 1);
    }
    ++state.CurrentRound;
    state.CurrentGems = 0;
    state.RevealedPieces.clear();
    state.DamagedPieces.clear();
    state.TwoHpPieces.reset();
    ReportAction(evt, "reveal_door", state.CurrentRound, state.CurrentScore, /*used=*/0, state);
    Store(evt.Id(), state);
    m_prefs->Save();  // A player who has opened a gate must not open it again after a crash.
}

// --- Reports

int HiddenObjectsEventManager::TokenRequiredNextReward(const Event& evt) {
    auto state = GetEventState(evt);
    return state->HasPassedAllGates() ? 0 : GetHitsOfGate(Typed(evt), *state, state->CurrentRound);
}

void HiddenObjectsEventManager::ReportProgress(const HiddenObjectsEvent& evt, const char* action, int gate,
                                               const State& state) {
    auto size = GetGridDimensions(evt, state, gate);
    int twoHp = GetTwoHpTileCount(evt, state, gate);
    Json configuration;
    configuration.Set("grid_size", std::to_string(size.columns) + "x" + std::to_string(size.rows));
    configuration.Set("two_hp_blocks_percentage",
                      std::to_string(static_cast<int>(std::nearbyint(100.0f * twoHp / size.Tiles()))));
    m_analytics->SendAnalytics("event_progress", {{"event_name", "Duridarev Iravuduv"},
                                                  {"event_id", evt.Id()},
                                                  {"action", action},
                                                  {"action_sub1", configuration.Write()},
                                                  {"event_start_time", std::to_string(evt.start)},
                                                  {"event_player_start_time", std::to_string(state.PlayerStartedTime)},
                                                  {"current_round", std::to_string(gate + 1)},
                                                  {"icons_needed", std::to_string(std::clamp(gate + 4, 4, 8))},
                                                  {"icons_found", std::to_string(state.CurrentGems)},
                                                  {"tiles_total", std::to_string(size.Tiles() + twoHp)},
                                                  {"tiles_cleared", std::to_string(state.CountHitsDealt())}});
}

void HiddenObjectsEventManager::ReportAction(const HiddenObjectsEvent& evt, const char* action, int round,
                                             int formerHammers, int used, const State& state) {
    m_analytics->SendAnalytics("event_action", {{"event_name", "Duridarev Iravuduv"},
                                                {"event_id", evt.Id()},
                                                {"action", action},
                                                {"current_round", std::to_string(round)},
                                                {"score_count", std::to_string(formerHammers)},
                                                {"score_reached", std::to_string(state.TotalScore)},
                                                {"tokens_used", std::to_string(used)}});
}

// --- The chests

HatchlingHideawayClaimOperation::HatchlingHideawayClaimOperation(std::string eventId, int rewardIndex)
    : OperationBase("HatchlingHideaway"), eventId(std::move(eventId)), rewardIndex(std::max(0, rewardIndex)) {}

void HatchlingHideawayClaimOperation::Describe(Fields& f) {
    OperationBase::Describe(f);
    STORED(eventId, claim, rewardIndex);
}

std::string HatchlingHideawayClaimOperation::BundleId(const std::string& eventId, int gate) {
    return "hideaway_" + eventId + "_" + std::to_string(gate);
}

// A claim that gives nothing still succeeds, so that the server hears of it.
server::OperationBase::Result HatchlingHideawayClaimOperation::Apply(server::IPlayerDataProvider& data) {
    auto evt = data.EventManager()->GetEventById<HiddenObjectsEvent>(eventId);
    if (!evt) return Result::Fail;
    auto subject = "[HatchlingHideawayClaimOperation] Duridarev Iravuduv event " + evt->ToString();
    auto index = std::to_string(rewardIndex), bundleId = BundleId(eventId, rewardIndex);
    if (rewardIndex >= std::ssize(evt->rewards))
        LogError(subject + " index " + index + " is out of bounds.");
    else if (evt->rewards[rewardIndex].empty())
        LogError(subject + " reward is empty for index " + index);
    else if (!data.RewardManager()->GetExistingRewardBundle(bundleId))
        data.RewardManager()->CreateItemBundle(records::InventoryItemBundleSourceType::HatchlingHideaway, bundleId,
                                               "HatchlingHideaway", /*message=*/"", evt->rewards[rewardIndex]);
    return Result::Succeed;
}

// --- What the hub asks

namespace {

class HiddenObjectsRules : public EventRules {
public:
    HiddenObjectsRules() : EventRules(records::EventType::HatchlingHideaway) {}

    bool IsOngoing(const Ref<Event>& ev) override { return m_hub->HasEventInfoBeenShown(ev); }

    int Points(const Ref<Event>& ev, const Stats&) override {
        if (ev->AllEventRewardsClaimed()) return 0;
        return Hammers(*ev, static_cast<int>(m_coreManager->CurrentDifficultyLabel()));
    }

    // The hammers live in the event's state, so the level's operation carries none.
    bool OnLevelWon(const Ref<Event>& ev, const Stats& stats) override {
        m_manager->AddScore(ev->Id(), m_hub->ScoreForLevel(ev, stats, /*endOfLevelSeasonPassTokens=*/false));
        return false;
    }

    bool CountsAsLoss(const Event&) override { return false; }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool, int difficulty) override {
        return PreLevelEntry{.amount = Hammers(ev, difficulty), .showsAmount = true};
    }

    // The chests are claimed before the end is reported.
    bool ReportsEndWithoutBundle() override { return true; }

    Ref<EventEndStrategyBase> MakeEndStrategy(const Ref<Event>& ev) override {
        return m_container->Create<HiddenObjectsEndStrategy>(ev->Id());
    }

private:
    int Hammers(const Event& ev, int difficulty) {
        return m_manager->GetPointsForDifficulty(dynamic_cast<const HiddenObjectsEvent&>(ev), difficulty);
    }

    Inject<Container> m_container;
    Inject<EventManager> m_hub;
    Inject<HiddenObjectsEventManager> m_manager;
    Inject<contracts::ICoreManager> m_coreManager;
};

void InstallHideaway(Container& c) {
    c.Single<HiddenObjectsEventManager, EventKindManager>();
    c.Single<HiddenObjectsRules, EventRules>();
}

EVENT_CLASS(HiddenObjectsEvent);
EVENT_LIST(28, "hideawayEvents", HiddenObjectsEvent);
OPERATION(HatchlingHideawayClaimOperation, "m_hatchlingHideawayClaimOperation");
INSTALLER("App", InstallHideaway, 1037);

}  // namespace
}  // namespace game::events::hideaway
