// The rules of a run up the tower of fortune. The game follows them at once, and the backend when it hears of it.
#pragma once
#include "foundation/records/Items.h"

namespace game::progression {

using TowerItems = std::vector<records::InventoryItemStacked>;

struct TowerStage {  // One floor. Each of its doors hides one of the candidates.
    std::vector<int> itemWeights;
    TowerItems revealCandidates;

    void Describe(Fields& f);

    int PigIndex() const;  // Returns -1 if the floor has no pig.
};

struct TowerContinuationConfig {
    std::vector<int> coinCosts;

    void Describe(Fields& f);

    // The last price stays for all further pigs. Returns -1 if nothing is for sale.
    int GetContinueCost(int continueCount) const;
};

struct TowerRun {
    static constexpr const char *PIG = "Pig", *TICKET = "TowerTicket", *CASH_OUT_SUFFIX = "_cashout";

    bool runActive = false;
    bool expectingPigResolution = false;     // The pig waits until the player pays or leaves.
    bool encounteredPigInThisStage = false;  // The floor's other doors are safe.
    int currentRun = 0;                      // Counts the runs of the event.
    int stage = 0;                           // From 0. Above the last floor it is the number of floors.
    int pigCounter = 0;
    TowerItems accumulatedRewards;

    void DescribeRun(Fields& f);

    // Each of these returns false, and changes nothing, if the run does not allow it.
    bool Start();
    bool OpenDoor(const std::vector<TowerStage>& stages, int candidate);
    bool Continue();
    // Whoever leaves while the pig waits loses the prizes. Otherwise they are added to the others.
    bool Finish(bool cashOut, TowerItems& prizes);
};

}  // namespace game::progression
