// What the operations that go to the game server need from the live events.
#pragma once
#include "engine/core/Fields.h"
#include "shared/Forward.h"
#include "shared/contracts/IEventConfiguration.h"

namespace game::contracts {

struct EventScore {  // What one level earned for one event.
    EventScoreType type = EventScoreType::None;
    std::string eventId;
    int score = 0;

    void Describe(Fields& f) { f("type", type)("eventId", eventId)("score", score); }
};

class IEventLevelResults {
public:
    virtual ~IEventLevelResults() = default;
    // Call it once for each won level, because some kinds of event change their state when they are asked.
    virtual std::vector<EventScore> GetEventScoresForLevel(const std::vector<Ref<events::Event>>& events,
                                                           const Ref<IPlayerStatistics>& statistics) = 0;
    virtual void LevelCompleted(const std::vector<EventScore>& scores, bool isReApply) = 0;
    virtual void RefreshWinStreak() = 0;  // The queue calls this after an answer or a failed request.
};

}  // namespace game::contracts
