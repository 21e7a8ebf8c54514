/*
 * Builds one world's page of the journey map and animates its parts. WorldMap::Setup creates a
 * node for each chapter that has a place, with a start node in front, and each node derives its
 * look from the player's position. The clouds are placed last, because their height depends on the
 * finished nodes. The hide and show methods work on scale, while the nodes' own setup switches
 * parts on and off, so the two do not disturb each other. Setup must come before the animations,
 * which run over the list it fills.
 */
#include "meta/journey/map/WorldMap.h"

#include "engine/puppet/Puppet.h"
#include "engine/render/Sprite.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/journey/JourneyManager.h"
#include "meta/journey/JourneyPopups.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "shared/contracts/IGameMode.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/JourneyRadioSession.h"

namespace game::journey {

using Radio = sound::JourneyRadioSession;

// --- A node

ChapterNode::NodeState ChapterNode::GetNodeState(const ChapterData& chapter, const WorldData& world,
                                                 const JourneyPosition& current) {
    // The order of the tests matters. If the player is at chapter 11, the first of world 2,
    // chapter 10 is Completed on the map of world 1, but the start node of world 2, also numbered
    // 10, gets Birds. Chapter 12 is Upcoming, and a chapter past the current world's EndChapter is
    // Locked.
    if (chapter.Number < current.chapter.Number - 1 || world.Number < current.world.Number) return NodeState::Completed;
    if (chapter.Number == current.chapter.Number - 1) return NodeState::Birds;
    if (chapter.Number == current.chapter.Number) return NodeState::Current;
    return current.world.EndChapter < chapter.Number ? NodeState::Locked : NodeState::Upcoming;
}

void ChapterNode::Describe(Fields& f) {
    STORED(m_defaultBase, m_startNodeBase, m_portal, m_newMechanicBanner, m_completedCheckmark, m_progress,
           m_chapterNumber, m_chapterProgress, m_chapterIcon, m_chapterProgressFill, m_frameBadge, m_birds,
           m_baseSprites);
    f.Operation("OnClicked", this, &ChapterNode::OnClicked);
}

Ref<Entity> ChapterNode::BirdsTransform() const { return m_birds->Owner(); }

Ref<Entity> ChapterNode::ChapterIconTransform() const { return m_chapterIcon->Owner(); }

void ChapterNode::Setup(const ChapterData& chapter, const WorldData& world, const JourneyPosition& current) {
    m_chapterData = chapter;
    auto state = GetNodeState(chapter, world, current);
    // The start node carries the number before the world's first chapter, which is how it is
    // recognised here.
    bool isStart = chapter.Number < world.StartChapter, isCompleted = state == NodeState::Completed;
    bool isPeak = m_gameModes->DefaultLaunchMode() == records::LevelType::NimbraPeak;
    std::string avatar = isCompleted ? chapter.GetAvatarId() : "";

    m_chapterNumber->SetText(std::to_string(chapter.Number));
    // The state is the index, so the sprites must follow the order of NodeState; at() throws if
    // one is lacking.
    m_defaultBase->Find<Image>()->SetSprite(m_baseSprites.at(static_cast<std::size_t>(state)));
    m_defaultBase->SetActive(!isStart);
    m_startNodeBase->SetActive(isStart);
    m_portal->SetActive(world.Number == current.world.Number && chapter.Number == current.world.EndChapter);
    m_completedCheckmark->SetActive(isCompleted && !isStart);
    m_frameBadge->Owner()->SetActive(!avatar.empty());
    if (!avatar.empty()) m_frameBadge->SetBadge(m_badges->GetPlayerBadge(avatar));
    BirdsTransform()->SetActive(state == NodeState::Birds);
    m_newMechanicBanner->SetActive(state == NodeState::Upcoming && !chapter.MechanicId.empty());
    // Off by default, since completed nodes and the birds' node show no icon and
    // SetMechanicOrRewardIcon may find none.
    ChapterIconTransform()->SetActive(false);
    if (!isCompleted && state != NodeState::Birds) SetMechanicOrRewardIcon();
    m_progress->SetActive(false);
    if (state == NodeState::Current && !isPeak)
        ShowProgress(JourneyManager::GetChapterProgress(chapter, current.level).progress);
    m_isClickable =
        (state == NodeState::Current || state == NodeState::Upcoming) && !isPeak && !chapter.Rewards.empty();
    Find<Button>()->SetEnabled(m_isClickable);
}

// A mechanic takes precedence over a reward. With neither, or without a sprite, the icon is left
// as it was.
void ChapterNode::SetMechanicOrRewardIcon() {
    auto sprite = !m_chapterData.MechanicId.empty() ? m_sprites->GetMechanicIcon(m_chapterData.MechanicId)
                  : m_chapterData.RewardId >= 1     ? m_sprites->GetRewardIcon(m_chapterData.RewardId)
                                                    : nullptr;
    if (!sprite) return;
    ChapterIconTransform()->SetActive(true);
    m_chapterIcon->SetSprite(sprite);
}

void ChapterNode::ShowProgress(int progress) {
    int size = m_chapterData.Size;
    m_progress->SetActive(true);
    m_chapterProgress->SetText(std::to_string(progress) + "/" + std::to_string(size));
    // An empty chapter counts as full, which also avoids dividing by zero. Progress 3 of 20 fills
    // 0.15.
    m_chapterProgressFill->SetFillAmount(size == 0 ? 1 : static_cast<float>(progress) / static_cast<float>(size));
}

// Shows a chapter as just finished, for instance 20/20, so that the unlock sequences have
// something to collect from a node that was drawn without progress.
void ChapterNode::ShowProgressFull() {
    SetMechanicOrRewardIcon();
    ShowProgress(m_chapterData.Size);
}

// The portal takes the place of the badge and the checkmark. Hiding it shows the checkmark
// whatever the node's state, so this is for completed chapters.
void ChapterNode::ShowPortal(bool show) {
    m_portal->SetActive(show);
    m_frameBadge->Owner()->SetActive(!show && !m_chapterData.GetAvatarId().empty());
    m_completedCheckmark->SetActive(!show);
}

void ChapterNode::OnClicked() {
    if (m_isClickable) ui::PopupHost::Show<ChapterInfoPopup>()->Setup(m_chapterData);
}

void ChapterNode::PlayThenIdle(const std::string& animation) {
    m_birds->Set(animation);
    m_birds->Queue("Idle", /*loop=*/true);
}

void ChapterNode::PlayBirdsVictoryAnimation() { PlayThenIdle("Avance"); }

// No idle animation is queued, unlike in PlayThenIdle, so the wait ends with the birds in the
// vortex.
Routine ChapterNode::PlayBirdsVortexInAnimation() {
    auto entry = m_birds->Set("Vortex_In");
    while (entry->IsPlaying()) co_await Frames();
}

void ChapterNode::PlayBirdsEnterAnimation(bool fromPortal) {
    PlayThenIdle(fromPortal ? "Vortex_Out" : "Vortex_LeftSide");
    audio::RadioChannel<Radio::OnBirdsAppear>::Send({});
}

// --- The map

void WorldMap::Describe(Fields& f) {
    STORED(m_nodesTransform, m_nodePositions, m_cloudsTransform, m_completedTemplate);
}

// Call it once for each map, because it appends to m_nodes and does not clear it.
void WorldMap::Setup(const WorldData& world, const JourneyPosition& current) {
    auto chapters = m_journey->GetChaptersForWorld(world);
    // Only the number is filled in. With no rewards and no mechanic, the start node gets no icon
    // and cannot be clicked.
    chapters.insert(chapters.begin(), ChapterData{.Number = world.StartChapter - 1});
    m_nodePositions->SetActive(false);
    // The start node needs a place too, so ten chapters take eleven. Chapters without a place are
    // dropped, and the last one that fits then serves as the portal node.
    if (std::size_t places = m_nodePositions->ChildCount(); places < chapters.size()) {
        LogError("Node count (" + std::to_string(chapters.size()) + ") is higher than node position count (" +
                 std::to_string(places) + ")!");
        chapters.resize(places);
    }
    for (auto& chapter : chapters) {
        auto node = Instantiate(m_completedTemplate, m_nodesTransform, m_diContainer);
        node->Owner()->SetName("Chapter" + std::to_string(chapter.Number));
        node->Owner()->SetFirstSibling();  // Later chapters are farther away, so they are drawn first.
        // The number of nodes so far is the index of the next place, so the node must be added
        // after this line.
        node->Owner()->SetLocalPosition(m_nodePositions->Child(m_nodes.size())->LocalPosition());
        node->Setup(chapter, world, current);
        node->Owner()->SetActive(true);
        m_nodes.push_back(node);
    }
    PlaceClouds(world, current);
}

void WorldMap::PlaceClouds(const WorldData& world, const JourneyPosition& current) {
    constexpr float BELOW_ALL_NODES = -900;
    bool isBeyond = current.world.Number < world.Number, isShort = std::ssize(m_nodes) < world.Size;
    auto inCloud = std::ranges::find_if(
        m_nodes, [this](auto& node) { return m_journey->IsChapterInNimbraPeakCloud(node->Chapter()); });
    // A chapter in the cloud decides the height before the end of a short world does. With neither
    // there is no edge, and the clouds show only for a world that is beyond the player's or has no
    // size.
    auto edge = inCloud != m_nodes.end() ? *inCloud : isShort ? GetPortalNode() : nullptr;
    m_cloudsTransform->SetActive(edge || isShort || isBeyond || world.Size == 0);
    // In a world the player has reached, an edge node at y 450 puts the clouds at 450. A world
    // beyond it gets the low position even if an edge was found.
    m_cloudsTransform->SetLocalPosition({0, edge && !isBeyond ? edge->Owner()->LocalPosition().y : BELOW_ALL_NODES});
}

Ref<ChapterNode> WorldMap::GetNode(const ChapterData& chapter, int offset) const {
    // Starts at 1 because the start node shares its number with a chapter of the world before. If
    // node 1 is chapter 11, offset -1 gives the start node and -2 gives null.
    for (int i = 1; i < std::ssize(m_nodes); ++i) {
        if (m_nodes[static_cast<std::size_t>(i)]->Chapter().Number != chapter.Number) continue;
        int wanted = i + offset;
        return wanted >= 0 && wanted < std::ssize(m_nodes) ? m_nodes[static_cast<std::size_t>(wanted)] : nullptr;
    }
    return nullptr;
}

Ref<ChapterNode> WorldMap::GetPortalNode() const { return m_nodes.empty() ? nullptr : m_nodes.back(); }

void WorldMap::HideNodes() {
    for (auto& node : m_nodes) node->Owner()->SetLocalScale(0);
}

// The portal has a scale of its own, so it stays closed while its node grows.
void WorldMap::HidePortal() {
    if (auto node = GetPortalNode()) node->PortalTransform()->SetLocalScale(0);
}

// Once a touch is seen, skip stays set and the remaining nodes take full size in the same frame.
// Nodes already growing finish their tween.
Routine WorldMap::ShowNodesAnimation(bool skip, Action<bool> onComplete) {
    int count = static_cast<int>(m_nodes.size());
    for (int index = count; auto node : m_nodes) {
        skip = skip || (m_gameParameters->Data()->tapToContinue && data::InputBridge::AnyKeyOrTouchHeld());
        if (skip) {
            node->Owner()->SetLocalScale(1);
            continue;
        }
        ScaleTo(node->Owner(), 1, 0.5f)->SetEase(Ease::OutCubic);
        // The index counts down to zero: with 11 nodes it runs from 10 to 0.
        audio::RadioChannel<Radio::OnNodeAppear>::Send({.Index = --index, .Max = count});
        co_await Seconds(0.1f);
    }
    // Also reached when there are no nodes, so the caller gets its answer either way.
    onComplete(skip);
}

void WorldMap::HighlightPortal() { StartRoutine(HighlightPortalCoroutine()); }

// Ends at scale 1 wherever it began, so it also brings back a portal that HidePortal has closed.
Routine WorldMap::HighlightPortalCoroutine() {
    auto node = GetPortalNode();
    if (!node) co_return;
    ScaleTo(node->PortalTransform(), 2, 0.5f)->SetEase(Ease::OutCubic);
    co_await Seconds(0.5f);
    ScaleTo(node->PortalTransform(), 1, 0.5f)->SetEase(Ease::InOutCubic);
    co_await Seconds(0.5f);
}

COMPONENT(ChapterNode);
COMPONENT(WorldMap);

}  // namespace game::journey
