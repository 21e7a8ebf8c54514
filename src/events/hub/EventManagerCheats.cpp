// What the developers' tools ask of the hub.
#include "events/framework/CheatEvents.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/BuildConfig.h"

namespace game::events {

bool EventManager::IsCheatEvent(const std::string& eventId) {
    return m_cheatEvents && m_cheatEvents->IsCheatEvent(eventId);
}

// A null event, a hub without m_cheatEvents or a refusal by AddCheatEvent ends here before TakeIn,
// so the badges are refreshed just for an event that was accepted.
void EventManager::AddCheatEvent(const Ref<Event>& ev) {
    if (!m_cheatEvents || !ev || !m_cheatEvents->AddCheatEvent(ev)) return;
    TakeIn(ev);
    Signals::Send(RefreshEventBadgesEvent{});
}

void EventManager::CheatAddEventScore(const Ref<Event>& ev, int score) {
    auto config = GetConfiguration(ev);
    if (!parameters::BuildConfig::Cheats || !config) return;
    std::vector<contracts::EventScore> scores{{config->ScoreType(), ev->Id(), score}};
    // A cheat event gets its score straight through LevelCompleted and puts nothing in the queue.
    // The score of another event travels in a CheatOperation, which takes over the vector.
    if (IsCheatEvent(ev->Id())) return LevelCompleted(scores, /*isReApply=*/false);
    auto operation = New<server::CheatOperation>();
    operation->EventScores = std::move(scores);
    m_clientOperationManager->ApplyOperation(operation);
}

// Tiers are walked from 0 up to the first one that HasTier denies, and one that is not claimable
// stays as it is. A null event ends the loop before its first step.
void EventManager::CheatSetManualClaimedRewardClaimTimes(const Ref<SinglePlayerEvent>& ev) {
    for (int tier = 0; ev && ev->manualClaiming && ev->HasTier(tier); ++tier)
        if (ev->IsRewardClaimable(tier)) (*ev->rewards)[static_cast<std::size_t>(tier)].SetClaimed();
}

void EventManager::ResetStartShownPrefsKey(const Ref<Event>& ev) {
    auto config = GetConfiguration(ev);
    if (!config) return;
    m_userPrefs->DeleteKey(config->StartShownPrefsKey());
    RulesOf(*ev).ForgetIntroduction(*ev);
}

}  // namespace game::events
