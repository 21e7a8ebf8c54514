// One page of the journey map: the picture of a world, with a node for each of its chapters.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Chapters.h"
#include "shared/Forward.h"

namespace game::shell {
class FrameBadge;
}

namespace game::journey {

class JourneyManager;
class JourneySpriteMapping;
using records::ChapterData;
using records::WorldData;

struct JourneyPosition {  // Says where the player is. Every map is drawn for it.
    WorldData world;
    ChapterData chapter;
    int level = 0;
};

class ChapterNode : public Component {
public:
    enum class NodeState { Completed, Birds, Current, Upcoming, Locked };

    static NodeState GetNodeState(const ChapterData& chapter, const WorldData& world, const JourneyPosition& current);

    void Describe(Fields& f) override;
    void Setup(const ChapterData& chapter, const WorldData& world, const JourneyPosition& current);
    void OnClicked();
    void ShowProgressFull();
    void ShowPortal(bool show);

    void PlayBirdsVictoryAnimation();
    Routine PlayBirdsVortexInAnimation();  // The birds stay in the last pose.
    void PlayBirdsEnterAnimation(bool fromPortal);

    const ChapterData& Chapter() const { return m_chapterData; }

    Ref<Entity> BirdsTransform() const;
    Ref<Entity> ChapterIconTransform() const;

    const Ref<Entity>& PortalTransform() const { return m_portal; }

    const Ref<Entity>& ProgressTransform() const { return m_progress; }

private:
    void SetMechanicOrRewardIcon();
    void ShowProgress(int progress);
    void PlayThenIdle(const std::string& animation);

    Ref<Entity> m_defaultBase, m_startNodeBase, m_portal, m_newMechanicBanner, m_completedCheckmark, m_progress;
    Ref<RichText> m_chapterNumber, m_chapterProgress;
    Ref<Image> m_chapterIcon, m_chapterProgressFill;
    Ref<shell::FrameBadge> m_frameBadge;
    Ref<Puppet> m_birds;
    std::vector<Ref<Sprite>> m_baseSprites;  // There is one for each NodeState.
    Inject<JourneySpriteMapping> m_sprites;
    Inject<contracts::IGameModeService> m_gameModes;
    Inject<records::IBadgeSpriteMapping> m_badges;
    ChapterData m_chapterData;
    bool m_isClickable = false;
};

class WorldMap : public Component {
public:
    void Describe(Fields& f) override;
    void Setup(const WorldData& world, const JourneyPosition& current);

    // Returns the node that is so many chapters after this one, or null. The start node is found only by an offset.
    Ref<ChapterNode> GetNode(const ChapterData& chapter, int offset) const;
    Ref<ChapterNode> GetPortalNode() const;

    void HideNodes();
    void HidePortal();
    Routine ShowNodesAnimation(bool skip, Action<bool> onComplete);  // The callback learns whether it was skipped.
    void HighlightPortal();
    Routine HighlightPortalCoroutine();

private:
    void PlaceClouds(const WorldData& world, const JourneyPosition& current);

    Ref<Entity> m_nodesTransform, m_nodePositions, m_cloudsTransform;
    Ref<ChapterNode> m_completedTemplate;
    Inject<JourneyManager> m_journey;
    Inject<Container> m_diContainer;
    Inject<parameters::GameParametersBase> m_gameParameters;
    std::vector<Ref<ChapterNode>> m_nodes;  // The start node comes first, and the portal node last.
};

}  // namespace game::journey
