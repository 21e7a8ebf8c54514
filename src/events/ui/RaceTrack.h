// The track of a race: racers climb in proportion to their scores, each from the bottom, while their scores count up.
// A kind derives a RacerController that knows which racer is the player's own.
//   m_track->InitRacers({.racers = racers, .sound = "ui/ui_race_climb", .seconds = 1.5f, .curve = m_curve});
#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"
#include "foundation/records/Players.h"
#include "shared/Forward.h"

namespace game::shell {
class FrameBadge;
}

namespace game::events {

enum class RaceType { Player, Team };

struct RacerData {
    std::string id, name;  // The id is a player's tag, or that of a team.
    int emblem = 0, score = 0, previousScore = 0;
    RaceType type = RaceType::Player;
    std::optional<records::NimbraPeakPlayerData> nimbraPeakData;
    int avatarFrameType = 0, rankId = 0;

    bool IsShown() const { return !id.empty() && id != "0" && !name.empty(); }
};

using RacerList = std::vector<RacerData>;

class Racer : public Component {
public:
    using BadgePressed = Action<const std::string&, const Ref<Racer>&>;

    struct Climb {
        int lowScore = 0, topScore = 0;  // The lowest and the highest score on the track.
        float seconds = 1;
        Curve curve;
        Action<const RacerData&> onComplete;
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;

    void Init(const RacerData& racer, const BadgePressed& badgeCallback, int scoreMargin, bool showTargetScore);
    void InitMovement(Climb climb);  // It replaces a climb that still runs.
    void SetFinal();                 // The racer has reached the target, and comes to rest.

    // Returns the height from 0 to 1. The track holds the margin until somebody passes it, and then all scores.
    static float HeightOf(int score, int lowScore, int topScore, int scoreMargin);

    const RacerData& Data() const { return m_racerItem; }

private:
    void InitBadgeButton(const BadgePressed& badgeCallback);
    Routine MoveToPosition(Climb climb);
    void MoveTo(float height);
    void ShowScore(int score);

    Ref<Entity> m_racer;
    Ref<ClipPlayer> m_animation;  // It loops from a random point, so that the racers do not move in step.
    Ref<RichText> m_score;
    Ref<shell::FrameBadge> m_badge;
    std::vector<Ref<Entity>> m_disableOnFinal;
    RacerData m_racerItem;
    int m_scoreMargin = 10;
    bool m_showTargetScore = false;
    RoutineHandle m_climb;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

struct LeaderItem {  // A row for one of the leaders. Its object is the parent of the badge.
    Ref<shell::FrameBadge> m_frameBadge;
    Ref<RichText> m_teamName, m_score;
    Ref<Image> m_image;

    void Describe(Fields& f);
    void SetActive(bool isShown) const;
    // A target below 2 is not shown.
    void SetLeaderItem(const RacerData& leader, assets::BadgeSpriteMapping& badges, int targetScore,
                       Color background) const;
};

struct RaceSetup {
    std::optional<RacerList> racers;  // The best comes first. Without a list, the track waits.
    std::string sound;
    float seconds = 1;  // The length of a climb.
    Curve curve;
    Racer::BadgePressed badgeCallback;
    int scoreMargin = 10;
};

class RacerController : public Component {
public:
    void Describe(Fields& f) override;

    // The previous scores are those that this device showed last.
    void InitRacers(RaceSetup setup);
    virtual void SetWaiting(bool isWaiting);

    int MaxRacers() const { return static_cast<int>(m_racers.size()); }

    // The own racer comes first and the others go by their ids, so that each keeps its lane.
    RacerList ReorderRacers(RacerList racers) const;
    static void ForgetScores(contracts::IUserPrefs& prefs, RaceType type);

protected:
    virtual bool OwnRacerPredicate(const RacerData& racer) const = 0;

    // Shows the leaders and puts the racers in order. Returns false if the track waits for racers.
    bool Prepare(RaceSetup setup, int targetScore);
    void SetRacers(bool showTargetScore);
    Racer::Climb MakeClimb() const;  // The same one serves all racers.
    void InitRacerMovements();       // All climb at once.

    std::vector<Ref<Racer>> m_racers;
    RacerList m_racerCollection;
    RaceSetup m_setup;

private:
    void SetLeaderItems(int targetScore);
    void PopulateCurrentWithPrevious();
    void SaveCurrentData();

    Ref<Entity> m_serverProcess, m_raceContainer;
    std::vector<LeaderItem> m_items;
    Color m_ownLeaderColor{0.15555556f, 0.89411765f, 0.67058825f, 0.78431374f};
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::events
