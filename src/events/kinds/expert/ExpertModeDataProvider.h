// Chooses the challenge that the expert mode is about at the moment, and keeps what its screens have shown.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsSources.h"

namespace game::contracts {
class ICoreSceneLifecycle;
}  // namespace game::contracts

namespace game::skins {
class ExpertModeContent;
}  // namespace game::skins

namespace game::events {
class EventManager;
}

namespace game::events::expert {

class ExpertModeEvent;
class ExpertModeEventManager;
struct ExpertModeEventState;

class ExpertModeDataProvider : public Object, public contracts::IExpertModeAnalytics {
public:
    using Challenge = Ref<ExpertModeEvent>;

    // The played challenge stays until it is concluded. Otherwise one whose chest waits comes first, then the running
    // one, then one that has ended. It is null if there is none.
    Challenge CurrentEvent();
    Challenge CurrentEvent(const std::string& eventId);  // Null if another one has become the current one.
    Challenge NextEvent();                               // The first that has not started yet, or null.
    Ref<skins::EventSkin> CurrentEventSkin();
    Ref<skins::ExpertModeContent> ContentOf(const Challenge& ev);  // The templates of its popups, or null.

    // While the player is in one of its levels, no other challenge takes its place.
    void PinPlayedEvent(const std::string& eventId) { m_playedEventId = eventId; }

    ExpertModeRun GetExpertModeRun() override;

    // --- what was shown. Without a current event, these read as 0 or false, and cannot be changed.
    int LastShownScore();
    bool IsFailureShown();
    bool IsIntroShown();
    void SetProgressShown(int score, bool isFailureShown);
    void SetIntroShown();
    bool IsInfogramShown();  // It is shown once to each player, not once for each challenge.
    void SetInfogramShown();

private:
    std::vector<Challenge> All();
    Ref<ExpertModeEventState> StateOfCurrent();
    bool IsInExpertModeLevel();

    std::string m_playedEventId;  // The event whose level was started last.
    Inject<EventManager> m_eventManager;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::ICoreSceneLifecycle> m_coreSceneLifecycle;
};

}  // namespace game::events::expert
