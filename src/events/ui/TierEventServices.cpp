/*
 * Holds the shared logic of tiered events: the look of the countdown, the list of avatars among
 * the rewards, and the tier arithmetic. The arithmetic keeps no state: Calculate compares the
 * prices with a shown score, and the other tier lookups build on its result.
 */
#include "events/ui/TierEventServices.h"

#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/PlayerProfileBase.h"

namespace game::events {

// --- The countdown

void EventTimerAsync::Describe(Fields& f) {
    TimerAsync::Describe(f);
    f("m_stateSwitcher", m_stateSwitcher);
}

// The time is in seconds and the threshold in minutes: with a threshold of 10, 601 seconds are
// still active and 600 are urgent. Zero is tested first, as it could pass the urgent test too.
void EventTimerAsync::SingleUpdate(double timeLeft, bool showFinished) {
    TimerAsync::SingleUpdate(timeLeft, showFinished);
    ChangeState(timeLeft <= 0 ? StateFinished : timeLeft / 60 <= UrgentThresholdMinutes() ? StateUrgent : StateActive);
}

Ref<IDisposable> EventTimerAsync::UpdateTimerSubscription(double timeLeft, bool showFinished, Action<> onExpired,
                                                          double updateTimeStep) {
    auto finish = [this, onExpired] {
        ChangeState(StateFinished);
        if (onExpired && !onExpired.Dead()) onExpired();
    };
    return TimerAsync::UpdateTimerSubscription(timeLeft, showFinished, finish, updateTimeStep);
}

void EventTimerAsync::ChangeState(const std::string& state) {
    // The name is stored even without a switcher, so CurrentState stays right, and the switcher is
    // called only on a change.
    if (std::exchange(m_currentState, state) != state && m_stateSwitcher) m_stateSwitcher->ChangeState(state);
}

// --- Avatars

std::vector<EventAvatarData> EventAvatarService::ExtractAvatars(const Tiers& freeRewards, const Tiers& paidRewards) {
    std::vector<EventAvatarData> avatars;
    for (int i = 0; i < std::ssize(freeRewards); ++i) {
        Append(avatars, freeRewards[i].items, i);
        if (i < std::ssize(paidRewards)) Append(avatars, paidRewards[i].items, i);
    }
    return avatars;
}

std::vector<EventAvatarData> EventAvatarService::ExtractAvatars(const std::vector<Items>& rewardTiers) {
    std::vector<EventAvatarData> avatars;
    for (int i = 0; i < std::ssize(rewardTiers); ++i) Append(avatars, rewardTiers[i], i);
    return avatars;
}

// Items that are not avatars or have no badge are skipped, so a tier may add nothing.
void EventAvatarService::Append(std::vector<EventAvatarData>& avatars, const Items& items, int tierIndex) {
    using enum contracts::IPlayerProfile::UnlockType;
    for (auto& item : items) {
        if (!assets::EventFrameworkExtensions::IsAvatar(item)) continue;
        if (auto badge = m_badgeSpriteMapping->GetPlayerBadge(item.itemID))
            avatars.push_back({item.itemID, tierIndex, m_playerProfile->IsUnlocked(PlayerBadge, item.itemID), badge});
    }
}

// --- Tiers

TierProgressState TierProgressCalculator::Calculate(Event eventData, int lastShownScore) {
    TierProgressState state;
    for (int i = 0; eventData && eventData->HasTier(i); ++i) {
        auto& tier = eventData->Rewards()[i];
        if (tier.Claimed()) state.ClaimedScore = std::max(state.ClaimedScore, tier.price);
        // With prices 10, 20 and 30 and a shown score of 20, GivenScore is 20, NextReward is the
        // tier at 30 and LastGivenRewardIndex is 1. The first dearer tier is taken, hence the need
        // for ascending prices.
        if (tier.price <= lastShownScore) {
            state.GivenScore = std::max(state.GivenScore, tier.price);
        } else if (!state.NextReward) {
            state.NextReward = tier;
            state.LastGivenRewardIndex = i - 1;
        }
    }
    return state;
}

int TierProgressCalculator::GetLastCompletedTierIndex(Event eventData, int lastShownScore, int currentScore) {
    int index = Calculate(eventData, lastShownScore).LastGivenRewardIndex;
    // Here -1 means either that no tier was given or that none is left, so the current score
    // settles it: with a last price of 30, a score of 30 gives the last index and 29 gives -1.
    if (index >= 0 || !eventData || eventData->Rewards().empty()) return index;
    return currentScore >= eventData->Rewards().back().price ? static_cast<int>(eventData->Rewards().size()) - 1 : -1;
}

float TierProgressCalculator::CalculateProgressFill(int givenScore, int currentScore, int nextRewardThreshold) {
    int span = nextRewardThreshold - givenScore;
    // Between 20 and 30, a score of 25 fills 0.5. A span below 1 counts as full, which also avoids
    // dividing by zero.
    return span < 1 ? 1 : Clamp01(static_cast<float>(currentScore - givenScore) / static_cast<float>(span));
}

int TierProgressCalculator::CalculateFinalRewardIndex(Event eventData, int currentScore, int lastShownScore) {
    auto state = Calculate(eventData, lastShownScore);
    int result = state.LastGivenRewardIndex;
    // Each round treats the reached tier as shown, so the next price is higher and the loop must
    // end. With prices 10, 20 and 30, going from 10 to 25 passes only the tier at 20 and returns
    // 1.
    while (state.NextReward && state.NextReward->price <= currentScore) {
        result = state.CurrentTier();
        state = Calculate(eventData, state.NextReward->price);
    }
    return result;
}

static void InstallTierEventServices(Container& c) { c.Single<EventAvatarService>(); }

INSTALLER("App", InstallTierEventServices);

}  // namespace game::events
