#include "shared/progression/TowerRun.h"

#include "engine/core/Log.h"
#include "framework/data/StoredFields.h"

namespace game::progression {

void TowerStage::Describe(Fields& f) { STORED(itemWeights, revealCandidates); }

int TowerStage::PigIndex() const {
    auto pig = std::ranges::find(revealCandidates, TowerRun::PIG, &records::InventoryItemStacked::itemID);
    return pig == revealCandidates.end() ? -1 : static_cast<int>(pig - revealCandidates.begin());
}

void TowerContinuationConfig::Describe(Fields& f) { STORED(coinCosts); }

int TowerContinuationConfig::GetContinueCost(int continueCount) const {
    if (coinCosts.empty()) return -1;
    if (continueCount < 0) LogError("Continue count was unexpectedly negative, returning first cost");
    return coinCosts[std::min(static_cast<std::size_t>(std::max(continueCount, 0)), coinCosts.size() - 1)];
}

void TowerRun::DescribeRun(Fields& f) {
    STORED(runActive, expectingPigResolution, encounteredPigInThisStage, currentRun, stage, pigCounter);
    STORED(accumulatedRewards);
}

bool TowerRun::Start() {
    if (runActive) return false;
    *this = {.runActive = true, .currentRun = currentRun + 1};
    return true;
}

bool TowerRun::OpenDoor(const std::vector<TowerStage>& stages, int candidate) {
    if (!runActive || expectingPigResolution || stage < 0 || stage >= std::ssize(stages)) return false;
    auto& behindDoors = stages[stage].revealCandidates;
    if (candidate < 0 || candidate >= std::ssize(behindDoors)) return false;
    auto& found = behindDoors[candidate];
    if (found.itemID != PIG) {
        accumulatedRewards.push_back(found);
        ++stage;
        encounteredPigInThisStage = false;
        return true;
    }
    if (encounteredPigInThisStage) return false;
    ++pigCounter;
    expectingPigResolution = encounteredPigInThisStage = true;
    return true;
}

bool TowerRun::Continue() { return runActive && std::exchange(expectingPigResolution, false); }

bool TowerRun::Finish(bool cashOut, TowerItems& prizes) {
    if (!runActive) return false;
    if (cashOut && !expectingPigResolution) std::ranges::copy(accumulatedRewards, std::back_inserter(prizes));
    *this = {.currentRun = currentRun};
    return true;
}

}  // namespace game::progression
