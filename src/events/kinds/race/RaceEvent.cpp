#include "events/kinds/race/RaceEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/hub/EventRules.h"
#include "framework/data/SeededRandom.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::race {

void RaceEventBotConfig::Describe(Fields& f) { STORED(name, endScore, increaseChance, maxDeltaToPlayer, skillLevel); }

void RaceEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(rewards, bots, winsRequired, opponentCount, botUpdateIntervalMin, joinRewards, attemptDurationMins,
           raceDifficulty);
}

// --- an attempt

void RaceEventState::Describe(Fields& f) {
    STORED(raceDifficultyIndex, joinShowed, attemptRunning, attemptStarted, playerEndResult, isClaimed, attemptCount,
           playerScore, lastShowedPlayerScore, bots, fixedEndScores, names, avatars, lastShowedScores);
    STORED(endResults, botScores, joined, joinTime);
}

void RaceEventState::Resize(int opponents) {
    auto count = static_cast<std::size_t>(std::max(opponents, 0));
    fixedEndScores.resize(count);
    names.resize(count);
    for (auto* list : {&avatars, &lastShowedScores, &endResults, &botScores}) list->resize(count);
}

int64_t RaceEventState::TimeLeft(const RaceEvent& evt, int64_t now) const {
    return (attemptRunning ? attemptStarted + evt.AttemptLength() : evt.end) - now;
}

bool RaceEventState::CanClaim(const RaceEvent& evt, int64_t now) const {
    return !isClaimed && attemptRunning && (playerEndResult >= 0 || TimeLeft(evt, now) < 0);
}

int RaceEventState::GetBotScore(const RaceEvent& evt, int botIndex, int64_t time) const {
    if (botIndex < 0 || !attemptRunning || botIndex >= std::ssize(botScores)) return -1;
    if (endResults[botIndex] >= 1) return evt.winsRequired;
    auto length = static_cast<float>(std::max<int64_t>(evt.AttemptLength(), 1));
    auto played = std::clamp(static_cast<float>(time - attemptStarted), 0.0f, length);
    return botScores[botIndex] + static_cast<int>(fixedEndScores[botIndex] * played / length + 0.5f);
}

int RaceEventState::GetPlayerPosition(const RaceEvent& evt, int64_t time) const {
    if (!attemptRunning) return 1;
    if (playerEndResult >= 1) return playerEndResult;
    int position = 1;
    for (int i = 0; i < std::ssize(endResults); ++i)
        if (endResults[i] > 0 || GetBotScore(evt, i, time) > playerScore) ++position;
    return position;
}

bool RaceEventState::StartAttempt(const RaceEvent& evt, int64_t now, EventRandom& random,
                                  NameGenerator& nameGenerator) {
    constexpr int HARD = 1, FIRST_HARD_BOT = 3;
    if (evt.raceDifficulty.empty() || evt.opponentCount < 0) return false;
    auto difficulties = evt.raceDifficulty.size();
    auto index = static_cast<std::size_t>(std::max(raceDifficultyIndex, 0)) % difficulties;
    int first = evt.raceDifficulty[index] == HARD ? FIRST_HARD_BOT : 0;
    if (first + evt.opponentCount > std::ssize(evt.bots)) return false;

    raceDifficultyIndex = static_cast<int>((index + 1) % difficulties);
    attemptStarted = now;
    joinShowed = attemptRunning = true;
    isClaimed = false;
    playerScore = lastShowedPlayerScore = 0;
    playerEndResult = -1;
    ++attemptCount;
    random.SetSeed(std::max<int64_t>(std::abs(int64_t{data::SeededRandom::HashOf(evt.Id())} + attemptCount), 1));
    Resize(evt.opponentCount);
    bots.assign(evt.bots.begin() + first, evt.bots.begin() + first + evt.opponentCount);
    for (std::size_t i = 0; i < bots.size(); ++i) {
        fixedEndScores[i] = random.GetNextFloat(bots[i].endScore.min, bots[i].endScore.max);
        names[i] = nameGenerator.GetRandomName();
        avatars[i] = 1;
        lastShowedScores[i] = 0;
        endResults[i] = -1;
    }
    return true;
}

void RaceEventState::CountLevel(const RaceEvent& evt, bool isWon, int64_t now, EventRandom& random) {
    if (joined && attemptRunning && TimeLeft(evt, now) >= 0) {
        if (isWon) ++playerScore;
        for (int i = 0; i < std::min(std::ssize(bots), std::ssize(botScores)); ++i)
            if (random.GetNextFloat() < bots[i].increaseChance &&
                GetBotScore(evt, i, now) - playerScore < bots[i].maxDeltaToPlayer)
                ++botScores[i];
    }
    RefreshEndResults(evt, now);
}

int RaceEventState::NextPlace() const {
    return 1 + static_cast<int>(std::ranges::count_if(endResults, [](int result) { return result >= 0; }));
}

// The player comes before those who finish at the same time.
void RaceEventState::RefreshEndResults(const RaceEvent& evt, int64_t now) {
    if (!attemptRunning) return;
    if (playerScore >= evt.winsRequired && playerEndResult <= 0) playerEndResult = NextPlace();
    for (int i = 0; i < std::ssize(endResults); ++i)
        if (endResults[i] <= 0 && GetBotScore(evt, i, now) >= evt.winsRequired)
            endResults[i] = NextPlace() + (playerEndResult >= 0 ? 1 : 0);
}

void RaceEventState::EndAttempt() {
    joinShowed = attemptRunning = false;
    isClaimed = true;
}

// --- the manager

Ref<EventStateBase> RaceEventManager::GetDefaultState(const Event& evt) {
    auto state = New<RaceEventState>();
    state->Resize(Typed(evt).opponentCount);
    return state;
}

int RaceEventManager::GetCurrentDifficulty(const RaceEvent& evt) {
    int count = static_cast<int>(evt.raceDifficulty.size());
    return count == 0 ? 0 : evt.raceDifficulty[(GetEventState(evt)->raceDifficultyIndex + count - 1) % count];
}

RaceEventManager::Saving RaceEventManager::JoinEvent(Ref<Event> evt, CancelToken ct) {
    return ChangeState(
        evt->Id(),
        [now = m_timeProvider->GetTimeMs()](RaceEventState& state) {
            if (!std::exchange(state.joined, true)) state.joinTime = now;
        },
        ct);
}

RaceEventManager::Saving RaceEventManager::SetJoinShowed(const RaceEvent& evt, CancelToken ct) {
    return ChangeState(evt.Id(), [](RaceEventState& state) { state.joinShowed = true; }, ct);
}

RaceEventManager::Saving RaceEventManager::StartAttempt(const RaceEvent& evt, CancelToken ct) {
    int64_t now = m_timeProvider->GetTimeMs();
    auto state = GetEventState(evt);
    if (state->attemptRunning || now < evt.start || now > evt.end ||
        !state->StartAttempt(evt, now, m_random, m_nameGenerator))
        return FromResult(EventRequestResponse::OtherError);
    AddBundle(fmt::format("RaceEvent_Join_{}_{}", evt.Id(), state->attemptCount),
              fmt::format("Join_{}", state->attemptCount), evt.joinRewards);
    return SetEventState(evt.Id(), state, ct);
}

RaceEventManager::Saving RaceEventManager::Claim(const RaceEvent& evt, CancelToken ct) {
    auto state = GetEventState(evt);
    if (!state->CanClaim(evt, m_timeProvider->GetTimeMs())) return FromResult(EventRequestResponse::OtherError);
    state->EndAttempt();
    int place = state->playerEndResult;  // It is below 1 if the time ran out first.
    if (place >= 1 && place <= std::ssize(evt.rewards))
        AddBundle(fmt::format("RaceEvent_{}_{}", evt.Id(), state->attemptCount),
                  fmt::format("EndReward_{}_{}", place, state->attemptCount), evt.rewards[place - 1]);
    return SetEventState(evt.Id(), state, ct);
}

RaceEventManager::Saving RaceEventManager::UpdateAfterLevelAttempt(const RaceEvent& evt, bool levelWin,
                                                                   CancelToken ct) {
    return ChangeState(
        evt.Id(),
        [&](RaceEventState& state) { state.CountLevel(evt, levelWin, m_timeProvider->GetTimeMs(), m_random); }, ct);
}

RaceEventManager::Saving RaceEventManager::RefreshEndResults(const RaceEvent& evt, CancelToken ct) {
    return ChangeState(
        evt.Id(), [&](RaceEventState& state) { state.RefreshEndResults(evt, m_timeProvider->GetTimeMs()); }, ct);
}

RaceEventManager::Saving RaceEventManager::UpdateLastShowedPlayerScore(const RaceEvent& evt, int score,
                                                                       CancelToken ct) {
    return ChangeState(evt.Id(), [score](RaceEventState& state) { state.lastShowedPlayerScore = score; }, ct);
}

RaceEventManager::Saving RaceEventManager::UpdateLastShowedScore(const RaceEvent& evt, int index, int score,
                                                                 CancelToken ct) {
    return ChangeState(
        evt.Id(),
        [=](RaceEventState& state) {
            if (index >= 0 && index < std::ssize(state.lastShowedScores)) state.lastShowedScores[index] = score;
        },
        ct);
}

void RaceEventManager::AddBundle(const std::string& id, const std::string& sourceData,
                                 const std::vector<records::InventoryItemStacked>& items) {
    m_inventory->AddRewardBundle({id, "RaceEvent", sourceData, items});
}

namespace {

class RaceRules : public EventRules {
public:
    RaceRules() : EventRules(records::EventType::RaceEvent) {}

    // The queue applies scores again after an answer of the server, but a level counts once.
    void AfterScore(const Ref<Event>& ev) override {
        if (auto race = ev.As<RaceEvent>()) m_manager->UpdateAfterLevelAttempt(*race, /*levelWin=*/true).Forget();
    }

private:
    Inject<RaceEventManager> m_manager;
};

void InstallRaceEvent(Container& c) {
    c.Single<RaceEventManager, EventKindManager>();
    c.Single<RaceRules, EventRules>();
}

EVENT_CLASS(RaceEvent);
INSTALLER("App", InstallRaceEvent, 1033);

}  // namespace
}  // namespace game::events::race
