/*
 * Turns a gain in score into a few fliers, and registers targets where rewards from elsewhere can
 * land. Fly stores the flight, its count and its number; Launch gives each flier a score and that
 * number, and OnLanded counts down and reports to the host. LandAll ends a flight early by raising
 * the number, which makes late landings count for nothing. Disabling the component ends both the
 * registration and the flight.
 */
#include "events/ui/PassTokenFliers.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::events {

using records::ItemType;

void PassTokenFliers::Describe(Fields& f) { STORED(m_flyerTemplate, m_flyerStartPosition, m_flyerParent); }

void PassTokenFliers::OnDisabled() {
    Unregister();
    LandAll();
}

// --- What others send

void PassTokenFliers::Register(const Targets& targets) {
    // A second registration would otherwise lose the old definitions without removing them from
    // m_targets.
    Unregister();
    auto add = [&](ItemType type, const std::string& id, const Action<>& onReached) {
        auto definition = m_targets->FindOrAddTarget(type, id);
        definition->TargetTransform = targets.target;
        definition->OnReachTarget = [onReached](int) { onReached(); };
        return definition;
    };
    m_tokens = add(ItemType::Progress, targets.tokenId, targets.onToken);
    // Both passes use the same doubler.
    m_doublers = add(ItemType::Timed, records::InventoryStrings::SeasonPassMultiplier2x, targets.onDoubler);
}

void PassTokenFliers::Unregister() {
    for (auto* definition : {&m_tokens, &m_doublers})
        if (auto registered = std::exchange(*definition, nullptr)) m_targets->RemoveTarget(registered);
}

bool PassTokenFliers::IsAnyOnItsWay() const { return m_tokens && m_tokens->FliersActive > 0; }

// --- What a level has brought

PassTokenFliers::Batch PassTokenFliers::CalculateFlyerBatch(int scoreDelta) {
    constexpr int MOST_FLIERS = 5;
    if (scoreDelta < 1) return {};
    Batch batch{scoreDelta, 1};
    // Halving drops remainders. A gain of 23 goes from 23 fliers to 11 to 5, worth 4 each, which
    // makes 20. Fly gives the last flier the final score, so from 100 the steps are 104, 108, 112,
    // 116 and 123.
    for (; batch.fliers > MOST_FLIERS; batch.fliers /= 2) batch.scorePerFlier *= 2;
    return batch;
}

Routine PassTokenFliers::Fly(Flight flight) {
    constexpr float SECONDS_BETWEEN = 0.15f, LONGEST_FLIGHT = 10, LOOK_SECONDS = 0.5f;
    // Settles an earlier flight while m_flight still holds its callback and its last score.
    LandAll();
    auto batch = CalculateFlyerBatch(flight.to - flight.from);
    if (batch.fliers == 0 || !flight.target) co_return;
    m_flight = flight;
    m_left = batch.fliers;
    int number = ++m_number;
    for (int i = 1; i <= batch.fliers && number == m_number; ++i) {
        Launch(flight, i == batch.fliers ? flight.to : flight.from + i * batch.scorePerFlier, number);
        co_await Seconds(SECONDS_BETWEEN);
    }
    // The time limit keeps a flier that never lands from holding up the caller; LandAll below then
    // shows the final score.
    for (double latest = Time::Now() + LONGEST_FLIGHT; m_left > 0 && number == m_number && Time::Now() < latest;)
        co_await Frames(1);
    // Another flight may have begun by now, and LandAll would cut it short.
    if (number != m_number) co_return;
    LandAll();
    co_await Seconds(LOOK_SECONDS);
}

void PassTokenFliers::Launch(const Flight& flight, int score, int number) {
    constexpr float SPEED = 4, GROW_SECONDS = 0.3f, SPREAD = 0.3f, HOVER_SECONDS = 1;
    auto flier = Instantiate(m_flyerTemplate, m_flyerParent);
    flier->OverrideSpeedMultiplier(SPEED);
    flier->OverrideMaxScale(1);
    if (flight.icon) flier->SetImage(flight.icon);
    flier->DoBounceAppearance(GROW_SECONDS, 1);
    flier->SpawnInAnArea(
        flight.target->Position(), m_flyerStartPosition->Position(), SPREAD,
        [self = Ref(this), score, number] {
            if (self) self->OnLanded(score, number);
        },
        HOVER_SECONDS, /*hapticsOnAppear=*/true);
}

void PassTokenFliers::OnLanded(int score, int number) {
    if (number != m_number || m_left == 0) return;
    audio::Core::PostEvent(m_flight.sound);
    // Fliers may land out of order, so the last landing reports the final score, whatever its own
    // score is.
    if (--m_left > 0)
        m_flight.onLanded(std::min(score, m_flight.to));
    else
        m_flight.onLanded(m_flight.to);
}

void PassTokenFliers::LandAll() {
    // The count is cleared before the callback runs, so a host that calls LandAll from there
    // doesn't start it again.
    if (std::exchange(m_left, 0) == 0) return;
    ++m_number;
    m_flight.onLanded(m_flight.to);
}

COMPONENT(PassTokenFliers);

}  // namespace game::events
