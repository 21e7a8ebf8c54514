#include "events/kinds/heist/NimbraHeistEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/kinds/heist/NimbraHeistEventManager.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventGameConfigs.h"
#include "shared/inventory/InventoryHelper.h"

namespace game::events::heist {

using records::EventStatus;

// --- records

void HeistNode::Describe(Fields& f) { STORED(checkPoint, level, claimTime, nodeType, rewards); }

void HeistPath::Describe(Fields& f) { STORED(pathType, nodes); }

void HeistRound::Describe(Fields& f) { STORED(roundEndType, paths, maxRepeats); }

// The levels rise along every way, each way ends at a final node with rewards, and each crossroad has its two paths.
bool HeistRound::IsSound() const {
    std::vector<int> reachedFrom(paths.size(), -1);  // A start without won levels may be a node too.
    for (std::size_t i = 0; i < paths.size(); ++i) {
        if (paths[i].nodes.empty()) return false;
        int level = reachedFrom[i];
        for (auto& node : paths[i].nodes) {
            bool isLast = &node == &paths[i].Last();
            bool ends = node.nodeType == NodeType::Final || node.nodeType == NodeType::CrossRoad;
            if (node.level <= level || ends != isLast) return false;
            if (node.nodeType == NodeType::Final && node.rewards.empty()) return false;
            level = node.level;
        }
        if (!paths[i].EndsAtCrossroad()) continue;
        if (i + 2 >= paths.size()) return false;
        for (auto next : {i + 1, i + 2}) reachedFrom[next] = std::max(reachedFrom[next], level);
    }
    return !paths.empty();
}

void NimbraHeistEventState::Describe(Fields& f) {
    CoreEventState::Describe(f);
    STORED(CurrentRound, TotalRoundsPlayed, CurrentLives, CurrentCheckpoint, LastShownCheckpoint, CrossroadPathChoice,
           ClaimedNodes, LastShownScore, RepeatRoundCount, LastShownLives, RecycleCount, CurrentRoundResetCount);
}

bool NimbraHeistEventState::HasChoiceAt(int nodeLevel) const {
    return std::ranges::count(CrossroadPathChoice, nodeLevel, &HeistEventCrossroadState::NodeLevel) > 0;
}

void NimbraHeistEventState::DropChoicesBeyond(int level) {
    std::erase_if(CrossroadPathChoice, [level](auto& choice) { return choice.NodeLevel > level; });
}

// --- the event

void NimbraHeistEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(rounds, oneFail, lives, openOnCheckpoint, warningTimeMinutes);
}

Ref<NimbraHeistEventManager> NimbraHeistEvent::HeistManager() const {
    if (auto manager = Manager().As<NimbraHeistEventManager>()) return manager;
    throw Error(
        "NimbraHeistEvent has not been initialized properly, Was the instance created outside of EventFramework?");
}

int NimbraHeistEvent::Score() const { return HeistManager()->GetEventState(*this)->CurrentScore; }

void NimbraHeistEvent::ClearState() { HeistManager()->LoseLifeOutsideLevel(Id()).Forget(); }

bool NimbraHeistEvent::CanAffordAnyReward() const {
    auto map = HeistManager()->MapOf(*this);
    return IsBalloonEvent() && !map.GetRewardsCarried(Score(), NodeType::RewardInstant).empty();
}

bool NimbraHeistEvent::HasReachedNewTier() const {
    auto state = HeistManager()->GetEventState(*this);
    if (state->CurrentScore == state->LastShownScore) return false;
    NimbraHeistMap map(*this, *state);
    return std::ranges::any_of(map.GetRoundPaths(), [&](int path) {
        auto& nodes = map.Paths()[static_cast<std::size_t>(path)].nodes;
        return std::ranges::count(nodes, state->CurrentScore, &HeistNode::level) > 0;
    });
}

float NimbraHeistEvent::GetProgressToNextReward(int score) const {
    return HeistManager()->MapOf(*this).GetProgressToNextReward(score);
}

bool NimbraHeistEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    auto manager = HeistManager();
    if (!manager->GameConfigs() && !StatusMatches(EventStatus::InfoSeen)) return true;
    return manager->IsStartPopupDue(*this) || manager->ShouldShowEventPopup(*this);
}

std::string NimbraHeistEvent::FormatBundleId(int pathIndex, int nodeIndex, int roundIndex) const {
    return fmt::format("{}_{}-{}-{}", Id(), roundIndex, pathIndex, nodeIndex);
}

bool NimbraHeistEvent::IsUnclaimedMissedReward(const NimbraHeistEventState& state, const std::string& bundleId) const {
    return !IsBalloonEvent() && !bundleId.starts_with(fmt::format("{}_{}", Id(), state.CurrentRound));
}

contracts::Parameters NimbraHeistEvent::GetProgressAnalyticsParameters(int claimedNodeIndex) const {
    auto state = HeistManager()->GetEventState(*this);
    NimbraHeistMap map(*this, *state);
    contracts::Parameters report{{"score_count", std::to_string(state->CurrentScore)},
                                 {"score_type", configuration},
                                 {"levels_completed", std::to_string(state->CurrentScore)},
                                 {"total_levels_completed", std::to_string(state->TotalScore)},
                                 {"current_round", std::to_string(state->CurrentRound)},
                                 {"current_path", std::to_string(map.GetCurrentPathIndex())},
                                 {"completed_rounds", std::to_string(state->TotalRoundsPlayed)},
                                 {"completed_events", std::to_string(state->RecycleCount)},
                                 {"maximum_score_required", std::to_string(map.GetCurrentPathFinalNodeLevel())},
                                 {"lives_left", std::to_string(state->CurrentLives)},
                                 {"lives_total", std::to_string(lives)},
                                 {"current_node", std::to_string(map.GetCurrentNodeIndex())}};
    auto addReward = [&](int index, int level) {
        report.Set("reward_level", std::to_string(index));
        report.Set("reward_level_amount", std::to_string(level));
    };
    auto nodesOf = [&](int path) -> auto& { return map.Paths()[static_cast<std::size_t>(path)].nodes; };
    if (claimedNodeIndex >= 0) {
        auto& nodes = nodesOf(map.GetCurrentPathIndex());
        if (claimedNodeIndex < std::ssize(nodes))
            addReward(claimedNodeIndex, nodes[static_cast<std::size_t>(claimedNodeIndex)].level);
        return report;
    }
    for (int path : map.GetRoundPaths()) {
        auto node = std::ranges::find(nodesOf(path), state->CurrentScore, &HeistNode::level);
        if (node == nodesOf(path).end()) continue;
        addReward(static_cast<int>(node - nodesOf(path).begin()), node->level);
        break;
    }
    return report;
}

// --- the map

NimbraHeistMap::NimbraHeistMap(const NimbraHeistEvent& evt, const NimbraHeistEventState& state)
    : m_paths(evt.rounds.at(static_cast<std::size_t>(state.CurrentRound)).paths), m_state(state) {}

std::vector<int> NimbraHeistMap::GetRoundPaths() const {
    std::vector<int> route{0};
    while (Path(route.back()).EndsAtCrossroad()) {
        auto& choices = m_state.CrossroadPathChoice;
        int level = Path(route.back()).Last().level;
        auto choice = std::ranges::find(choices, level, &HeistEventCrossroadState::NodeLevel);
        if (choice == choices.end()) break;
        int step = choice->PathIndex - route.back();
        if (step != 1 && step != 2) break;  // Only these two paths follow, so the route always leads forward.
        route.push_back(choice->PathIndex);
    }
    return route;
}

bool NimbraHeistMap::IsPathIndexInActivePath(int pathIndex) const {
    auto route = GetRoundPaths();
    if (std::ranges::count(route, pathIndex) > 0) return true;
    std::vector<int> open{route.back()};
    for (std::size_t i = 0; i < open.size(); ++i) {
        if (open[i] == pathIndex) return true;
        if (Path(open[i]).EndsAtCrossroad()) open.insert(open.end(), {open[i] + 1, open[i] + 2});
    }
    return false;
}

int NimbraHeistMap::GetCurrentPathIndex() const {
    int current = 0;
    for (int path : GetRoundPaths())
        if (Path(path).nodes.front().level <= m_state.CurrentScore) current = path;
    return current;
}

int NimbraHeistMap::GetCurrentNodeIndex() const {
    auto& nodes = Path(GetCurrentPathIndex()).nodes;
    auto next = std::ranges::upper_bound(nodes, m_state.CurrentScore, {}, &HeistNode::level);
    return std::max(0, static_cast<int>(next - nodes.begin()) - 1);
}

bool NimbraHeistMap::IsCheckpointNode() const {
    return StandsOn([](auto& node) { return node.checkPoint; });
}

bool NimbraHeistMap::IsUnclaimedCheckpointNode() const {
    return StandsOn([](auto& node) { return node.checkPoint && !node.IsClaimed(); });
}

bool NimbraHeistMap::IsUnclaimedRewardNode() const {
    return StandsOn([](auto& node) { return node.IsUnclaimedReward(); });
}

int NimbraHeistMap::GetHighestFinalNodeLevel() const {
    int highest = 0;
    for (auto& path : m_paths)
        if (path.Last().nodeType == NodeType::Final) highest = std::max(highest, path.Last().level);
    return highest;
}

int NimbraHeistMap::GetCurrentPathFinalNodeLevel() const {
    auto& last = Path(GetCurrentPathIndex()).Last();
    return last.nodeType == NodeType::Final ? last.level : GetHighestFinalNodeLevel();
}

const HeistNode& NimbraHeistMap::NextRewardNode(int level) const {
    return NextNode(level, [](auto& node) { return node.IsRewardNode(); });
}

const HeistNode& NimbraHeistMap::NextAnyNode(int level) const {
    return NextNode(level, [](auto&) { return true; });
}

float NimbraHeistMap::GetProgressToNextReward(int progressScore) const {
    int previous = 0;
    float progress = 1;
    for (int path : GetRoundPaths())
        for (auto& node : Path(path).nodes) {
            progress = 1;
            if (progressScore < node.level) {
                progress = static_cast<float>(progressScore - previous) / static_cast<float>(node.level - previous);
                break;
            }
            previous = node.level;
        }
    return Clamp01(progress);
}

Items NimbraHeistMap::Sorted(Items items) {
    std::ranges::stable_sort(items, inventory::InventoryItemPriority());
    return items;
}

Items NimbraHeistMap::GetNextReward(int level) const { return Sorted(NextRewardNode(level).rewards); }

Items NimbraHeistMap::GetPathRewards(int pathIndex) const {
    Items sum;
    for (auto& node : Path(pathIndex).nodes) AddItems(sum, node.rewards);
    return Sorted(std::move(sum));
}

Items NimbraHeistMap::GetRewardsCarried(int level, NodeType nodeType) const {
    return RewardsOfRoute(
        [&](auto& node) { return !node.IsClaimed() && node.level <= level && node.nodeType == nodeType; });
}

Items NimbraHeistMap::GetUpcomingRewards(int level, NodeType nodeType) const {
    Items sum;
    for (int path = GetCurrentPathIndex();;) {
        for (auto& node : Path(path).nodes)
            if (node.level > level && (node.nodeType == NodeType::Final || node.nodeType == nodeType))
                AddItems(sum, node.rewards);
        if (!Path(path).EndsAtCrossroad()) break;
        path += Path(path + 1).Last().level > Path(path + 2).Last().level ? 1 : 2;
    }
    return Sorted(std::move(sum));
}

int NimbraHeistMap::GetHighestCheckpointReachedLevel(int level) const {
    int highest = 0;
    ForEachNodeOfRoute([&](auto& node) {
        if (node.checkPoint && node.level <= level) highest = std::max(highest, node.level);
    });
    return highest;
}

Items NimbraHeistMap::GetAllUnsecuredHeistRewards(int level) const {
    int secured = GetHighestCheckpointReachedLevel(level);
    return RewardsOfRoute([&](auto& node) {
        return !node.IsClaimed() && node.nodeType == NodeType::RewardChoice && node.level >= secured &&
               node.level <= level;
    });
}

EVENT_CLASS(NimbraHeistEvent);
EVENT_LIST(19, "heistEvents", NimbraHeistEvent);

}  // namespace game::events::heist
