// The heist: each won level leads one step along a map. Some nodes pay at once. At others the player decides whether to
// take what was carried so far and end the round, or to go on and risk it. The treasure dive is the same event with
// another look, and in a balloon heist the last lost life ends the way up at once.
#pragma once
#include "events/framework/EventStates.h"
#include "foundation/records/ItemSums.h"
#include "shared/events/Event.h"

namespace game::events::heist {

class NimbraHeistEventManager;

ENUM(NodeType, RewardInstant, RewardChoice, CrossRoad, Final)
ENUM(PathType, Left, Right, Center, Top, Bottom)
ENUM(RoundEndType, End, Recycle, RepeatLast, NextRound)
ENUM(PathChoice, None, Left, Right, Top, Bottom)

using Items = std::vector<records::InventoryItemStacked>;

struct HeistNode {
    bool checkPoint = false;  // It secures the progress and refills the lives.
    int level = 0;            // The number of won levels in the round that leads here.
    int64_t claimTime = 0;    // Milliseconds since 1970, or 0.
    NodeType nodeType = NodeType::RewardInstant;
    Items rewards;

    void Describe(Fields& f);

    bool IsRewardNode() const { return nodeType != NodeType::CrossRoad && !rewards.empty(); }

    bool IsClaimed() const { return claimTime > 0; }

    bool IsUnclaimedReward() const { return IsRewardNode() && !IsClaimed(); }
};

// A path that ends at a crossroad is followed by one of the next two paths of the round.
struct HeistPath {
    PathType pathType = PathType::Left;  // The lane in which it is drawn.
    std::vector<HeistNode> nodes;        // By rising level.

    void Describe(Fields& f);

    const HeistNode& Last() const { return nodes.back(); }

    bool EndsAtCrossroad() const { return Last().nodeType == NodeType::CrossRoad; }
};

struct HeistRound {
    RoundEndType roundEndType = RoundEndType::End;
    std::vector<HeistPath> paths;
    int maxRepeats = 0;  // How often a round that repeats is played in all.

    void Describe(Fields& f);
    bool IsSound() const;
};

struct HeistEventCrossroadState {
    int NodeLevel = 0;  // The crossroad's level.
    int PathIndex = 0;  // The chosen path.

    void Describe(Fields& f) { f("NodeLevel", NodeLevel)("PathIndex", PathIndex); }
};

struct HeistClaimedNode {
    int PathIndex = 0, NodeIndex = 0;

    void Describe(Fields& f) { f("PathIndex", PathIndex)("NodeIndex", NodeIndex); }

    friend bool operator==(const HeistClaimedNode&, const HeistClaimedNode&) = default;
};

struct NimbraHeistEventState : CoreEventState {  // CurrentScore is the position on the map of the current round.
    int CurrentRound = 0, TotalRoundsPlayed = 0;
    int CurrentLives = 0;
    int CurrentCheckpoint = 0;  // The level of the last checkpoint, or 0.
    int LastShownScore = 0, LastShownCheckpoint = 0, LastShownLives = 0;
    std::vector<HeistEventCrossroadState> CrossroadPathChoice;
    std::vector<HeistClaimedNode> ClaimedNodes;  // Those of the current round whose rewards the player has taken.
    int RepeatRoundCount = 0, RecycleCount = 0;
    int CurrentRoundResetCount = 0;  // Only reports use it.

    void Describe(Fields& f) override;
    bool HasChoiceAt(int nodeLevel) const;
    void DropChoicesBeyond(int level);
};

class NimbraHeistEvent : public Event {
public:
    std::vector<HeistRound> rounds;
    bool oneFail = false;  // A failed round ends at once.
    int lives = 0;
    bool openOnCheckpoint = false;  // Whether its popup opens by itself at a checkpoint.
    int warningTimeMinutes = 0;

    NimbraHeistEvent() { eventType = records::EventType::NimbraHeist; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "NimbraHeistEvent"; }

    int Score() const override;

    void ClearState() override;  // A level was lost while no level ran, so it costs a life.

    bool HasBuiltInInfoFlow() const override { return true; }

    bool ShowProgressRingInBadge() const override { return true; }

    int GetCurrentTier() const override { return 0; }

    bool CanAffordAnyReward() const override;
    bool HasReachedNewTier() const override;
    float GetProgressToNextReward(int score) const override;
    bool RequiresToShowPopup(bool& handled) const override;
    contracts::Parameters GetProgressAnalyticsParameters(int claimedNodeIndex) const override;

    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override {
        return GetProgressAnalyticsParameters(-1);
    }

    bool IsBalloonEvent() const { return configuration == "Balloon"; }

    bool IsTreasureDive() const { return configuration == "TreasureDive"; }

    bool RecycleRounds() const { return rounds.back().roundEndType == RoundEndType::Recycle; }

    int WarningTimeMinutes() const { return warningTimeMinutes < 1 ? 30 : warningTimeMinutes; }

    std::string FormatBundleId(int pathIndex, int nodeIndex, int roundIndex) const;
    // Whether the bundle was left behind in another round, where no popup offers it any more.
    bool IsUnclaimedMissedReward(const NimbraHeistEventState& state, const std::string& bundleId) const;

private:
    Ref<NimbraHeistEventManager> HeistManager() const;
};

// Answers questions about the map of the current round. It refers to the event's record, so it must not be kept across
// a wait.
class NimbraHeistMap {
public:
    NimbraHeistMap(const NimbraHeistEvent& evt, const NimbraHeistEventState& state);

    const std::vector<HeistPath>& Paths() const { return m_paths; }

    // --- the route
    std::vector<int> GetRoundPaths() const;             // The indices of its paths, up to a crossroad without a choice.
    bool IsPathIndexInActivePath(int pathIndex) const;  // On the route, or still open to it.

    // --- the position
    int GetCurrentPathIndex() const;
    int GetCurrentNodeIndex() const;  // Within the current path.

    const HeistNode& GetCurrentNode() const {
        return Path(GetCurrentPathIndex()).nodes[static_cast<std::size_t>(GetCurrentNodeIndex())];
    }

    bool IsRewardChoiceNode() const { return CheckCurrentNodeType(NodeType::RewardChoice); }

    bool IsCrossroadNode() const { return CheckCurrentNodeType(NodeType::CrossRoad); }

    bool IsFinalNode() const { return CheckCurrentNodeType(NodeType::Final); }

    bool IsCheckpointNode() const;
    bool IsUnclaimedCheckpointNode() const;
    bool IsUnclaimedRewardNode() const;
    int GetHighestFinalNodeLevel() const;  // Of all branches.
    int GetCurrentPathFinalNodeLevel() const;

    bool IsHighestFinalNode() const { return GetCurrentNode().level == GetHighestFinalNodeLevel(); }

    // --- the nodes ahead. Without one, both return the current node.
    const HeistNode& NextRewardNode(int level) const;
    const HeistNode& NextAnyNode(int level) const;
    float GetProgressToNextReward(int progressScore) const;

    // --- rewards. What several nodes hold of one item is added up, and the most valuable items come first.
    Items GetNextReward(int level) const;
    Items GetPathRewards(int pathIndex) const;
    Items GetRewardsCarried(int level, NodeType nodeType) const;
    Items GetUpcomingRewards(int level, NodeType nodeType) const;  // Where the way forks, the longer one counts.
    Items GetAllUnsecuredHeistRewards(int level) const;            // Those that a fall to the checkpoint would lose.
    int GetHighestCheckpointReachedLevel(int level) const;

private:
    const HeistPath& Path(int index) const { return m_paths.at(static_cast<std::size_t>(index)); }

    template <class F> void ForEachNodeOfRoute(F visit) const {
        for (int path : GetRoundPaths())
            for (auto& node : Path(path).nodes) visit(node);
    }

    template <class F> bool StandsOn(F matches) const {
        bool found = false;
        ForEachNodeOfRoute([&](auto& node) { found |= node.level == m_state.CurrentScore && matches(node); });
        return found;
    }

    template <class F> const HeistNode& NextNode(int level, F matches) const {
        const HeistNode* next = nullptr;
        ForEachNodeOfRoute([&](auto& node) {
            if (node.level > level && (!next || node.level < next->level) && matches(node)) next = &node;
        });
        return next ? *next : GetCurrentNode();
    }

    template <class F> Items RewardsOfRoute(F matches) const {
        Items sum;
        ForEachNodeOfRoute([&](auto& node) {
            if (matches(node)) AddItems(sum, node.rewards);
        });
        return Sorted(std::move(sum));
    }

    bool CheckCurrentNodeType(NodeType type) const {
        return StandsOn([type](auto& node) { return node.nodeType == type; });
    }

    static Items Sorted(Items items);

    const std::vector<HeistPath>& m_paths;
    const NimbraHeistEventState m_state;
};

}  // namespace game::events::heist
