// Writes down what happens in the levels of an expert-mode run, and says by which rules they are played.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "foundation/records/GameModes.h"
#include "shared/Forward.h"
#include "shared/events/EventEnums.h"

namespace game::events::expert {

class ExpertModeDataProvider;
class ExpertModeEvent;
class ExpertModeEventManager;

class ExpertModeRunRecorder : public Object, public IInitialize {
public:
    void Initialize() override;

    // Ends when the server has answered to the last won level.
    const Task<EventRequestResponse>& LevelCompletedWrite() const { return m_levelCompletedWrite; }

    static records::GameModeRules RulesFor(const ExpertModeEvent& ev);

private:
    void OnLevelAttemptCounted();
    void OnLevelCompleted(contracts::LevelCompleted& level);
    void OnLevelFailed(contracts::LevelFailed& level);
    Ref<ExpertModeEvent> JoinedEvent();  // Null if the player has not joined the current event.
    bool IsPlayingExpertMode();

    Task<EventRequestResponse> m_levelCompletedWrite = FromResult(EventRequestResponse::NoError);
    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

}  // namespace game::events::expert
