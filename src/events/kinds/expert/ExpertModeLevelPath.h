// The path of an expert-mode run: a node for each level, dashes between them, and the chest at the end. It plays the
// intro, the progress since the last visit, and a loss.
#pragma once
#include "engine/Forward.h"
#include "events/kinds/expert/ExpertModeChest.h"

namespace game::events::expert {

struct ExpertModeEventPopupModel;

enum class ExpertModeLevelNodeState { Completed, Active, Failed, Upcoming };

struct ExpertModePathLayout {
    // Chooses the shape whose number of prepared places is nearest to that of the levels, or -1.
    static int GetBestPathIndex(int levelCount, const std::vector<int>& spotCounts);
    // Takes the last places, and divides the longest distances until there are enough.
    static std::vector<Vec2> FitSpots(const std::vector<Vec2>& spots, int levelCount);
    // A zigzag, for a path without prepared places.
    static Vec2 GetNodePosition(int index, int count, float areaHeight, float horizontalOffset);
    static ExpertModeLevelNodeState GetNodeState(int index, int levelsCompleted, bool hasFailed);

    static int GetShownProgress(int lastShown, int levelsCompleted) {
        return std::max(0, std::min(lastShown, levelsCompleted));
    }
};

class ExpertModeLevelNode : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void Show(ExpertModeLevelNodeState state, int levelNumber);
    void PlayCompleted(int levelNumber);
    void PlayFailed(int levelNumber);

private:
    void SetPulsing(bool isPulsing);
    void Pop(const Ref<Entity>& part, float seconds);

    Ref<Entity> m_pulseRoot, m_completed, m_active, m_failed, m_upcoming, m_checkmark;
    Ref<RichText> m_levelNumber;
    Color m_activeNumberColor, m_upcomingNumberColor{0.15f, 0.15f, 0.25f, 1};
    float m_pulseScale = 1.08f, m_pulseDuration = 0.6f;
    float m_checkmarkDuration = 0.45f, m_failedDuration = 0.5f;
    Ref<Tween> m_pulse, m_pop;
};

class ExpertModeLevelPath : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnLateUpdate() override;
    void OnDestroyed() override;

    int SpotCount() const { return static_cast<int>(m_levelSpots.size()); }

    // Lays the path out in the next frame. What was not played yet is still played after another call.
    void Build(const ExpertModeEventPopupModel& model);
    void Hide();

    Actions<> ChestReached, IntroCompleted, ProgressPlayed, FailurePlayed;

private:
    using Dashes = std::vector<Ref<Image>>;

    void Clear();
    void Layout();
    void PlaceChest();
    std::vector<Vec2> GetNodePositions() const;
    Dashes CreateSegment(Vec2 from, Vec2 to, float endInset, bool isPassed);
    void CreateNodes(const std::vector<Vec2>& positions);

    // Each adds its part to the timeline, and returns when that ends.
    float InsertIntro();
    float InsertPopIn(const Dashes& dashes, float time);
    float InsertChestDrop(float time);
    float InsertProgress(float time);
    void InsertFill(const Dashes& dashes, float time);
    void InsertChestReached(float time);
    void InsertFailure(float time);

    void PopIn(const Ref<Entity>& object, float time);
    void RememberChest();
    void ShowChestEffects(bool visible);
    void HideTemplates();

    Ref<Entity> m_area;
    Ref<ExpertModeLevelNode> m_nodeTemplate;
    Ref<Image> m_dashTemplate;
    std::vector<Ref<Entity>> m_levelSpots;
    float m_horizontalOffset = 200, m_nodeRadius = 85, m_dashSpacing = 36;
    bool m_rotateDashes = false;
    Color m_dashPassedColor{0.35f, 0.35f, 0.4f, 1}, m_dashUpcomingColor;
    float m_animationDelay = 0.5f, m_dashFillDuration = 0.45f;
    Ref<Entity> m_unlockBurstTemplate;
    Ref<Entity> m_chest, m_chestDashTarget, m_chestSpot, m_chestBurstTemplate;
    std::vector<Ref<Entity>> m_chestFollowFx;  // They move with the chest.
    float m_chestReachedDelay = 1;
    float m_introStartDelay = 0.3f, m_introPopDuration = 0.35f, m_introNodeInterval = 0.2f;
    float m_introDashesDuration = 0.3f, m_introActivateDuration = 0.5f;
    ExpertModeChestDrop::Poses m_chestPoses = ExpertModeChestDrop::CreateDefaultPoses();
    float m_chestStartDelay = 0.1f, m_chestAppearDuration = 0.2f;
    float m_chestPunchStrength = 0.2f, m_chestPunchDuration = 0.6f;

    std::vector<Ref<ExpertModeLevelNode>> m_nodes;
    std::vector<Dashes> m_segments;  // The one behind the last node leads to the chest.
    std::vector<Ref<Entity>> m_built;
    std::optional<Vec2> m_chestRestScale, m_chestRestPosition;
    Ref<TweenSequence> m_sequence;
    int m_totalLevels = 0, m_levelsCompleted = 0, m_shownProgress = 0;
    bool m_hasFailed = false, m_layoutPending = false, m_introPending = false, m_skipChestDrop = false;
    bool m_failurePending = false;
};

}  // namespace game::events::expert
