#include "events/kinds/teamrace/TeamRaceTrack.h"

#include "engine/core/Game.h"
#include "engine/core/Random.h"
#include "engine/scene/Entity.h"
#include "framework/data/StoredFields.h"

namespace game::events::teamrace {

RacerList TeamRacerController::RacersOf(const TeamRaceLevelCollectionEvent& race) {
    RacerList racers;
    for (auto& team : race.leaderboard.teams)
        racers.push_back({.id = team.teamId,
                          .name = team.name,
                          .emblem = team.emblem,
                          .score = team.score,
                          .previousScore = team.previousScore,
                          .type = RaceType::Team});
    return racers;
}

bool TeamRacerController::OwnRacerPredicate(const RacerData& racer) const {
    auto team = m_teamManager->EventTeam();
    return team && team->TeamId() == racer.id;
}

namespace {

// A cloud drifts to the left. Once it has left the view, it comes back from the right at another speed.
struct ParalaxItem {
    Ref<Entity> m_transform;
    float m_minRange = 0, m_maxRange = 0;  // Units per second.
    float m_speed = 0;

    void Describe(Fields& f) { STORED(m_transform, m_minRange, m_maxRange); }

    void SetSpeed() { m_speed = Random::Shared().Range(m_minRange, m_maxRange); }

    void MoveItem(float seconds, float width) {
        auto& rect = m_transform->Rect();
        Vec2 place = rect.AnchoredPosition();
        place.x -= m_speed * seconds;
        if (place.x < -rect.Size().x) {
            place.x = width;
            SetSpeed();
        }
        rect.SetAnchoredPosition(place);
    }
};

class ParallaxControl : public Component {
public:
    void Describe(Fields& f) override { STORED(m_container, m_items); }

    void OnAwake() override {
        for (auto& item : m_items) item.SetSpeed();
    }

    void OnLateFrame() override {
        for (auto& item : m_items) item.MoveItem(Time::Delta(), m_container->Rect().Size().x);
    }

private:
    Ref<Entity> m_container;
    std::vector<ParalaxItem> m_items;
};

COMPONENT(TeamRacerController);
COMPONENT(ParallaxControl);

}  // namespace
}  // namespace game::events::teamrace
