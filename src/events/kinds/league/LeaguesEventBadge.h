// The league's badge on the bottom button of its page. The points of won levels fly into it.
#pragma once
#include "events/badges/EventBadge.h"

namespace game::ui {
class LeaguesTokenFloater;
}

namespace game::events::league {

class LeaguesDataProvider;

class LeaguesEventBadge : public EventBadge {
public:
    void Describe(Fields& f) override;

    void OnAwake() override {}  // It has neither a timer nor a button of its own.

    void OnEventUpdate() override;
    void UpdateTrophies(Action<> callback) override;

    bool IsInColumn() const override { return false; }

    bool Remove() override { return false; }  // It is part of the button.

protected:
    bool ShouldSpawnFliers(const Ref<Event>& ev) override;
    bool ShowFlyingTrophy(const Ref<Event>& ev) override;
    Routine SpawnFliers(Ref<Event> ev, ScoreAndPosition shown) override;

private:
    struct Landing {  // What counts as shown when a flier arrives.
        std::string eventId;
        int score, position;
    };

    void Launch(const Landing& landing, int countAfterThis);
    Task<> WaitForFliersAsync(Action<> callback);

    Ref<Entity> m_midPointOverride;  // The fliers' path bends towards it.
    Ref<ui::LeaguesTokenFloater> m_flier;
    int m_inFlight = 0;
    Inject<LeaguesDataProvider> m_leaguesDataProvider;
};

}  // namespace game::events::league
