// Invites the player to a challenge of the expert mode, and shows its chest.
#pragma once
#include "events/kinds/expert/ExpertModeChest.h"
#include "events/ui/EventPopup.h"
#include "shared/Forward.h"

namespace game::events::expert {

class ExpertModeEvent;
class ExpertModeEventManager;
class ExpertModeDataProvider;
class ExpertModeLevelSource;
class ExpertModeOfflineButton;

// A close action that opens the event's present popup. Whatever waited for the closed one then waits for that.
Action<> OpenAfterwards(const Ref<contracts::IEventPopupService>& service, const Ref<EventManager>& events,
                        const std::string& eventId, Action<> onClosed);

class ExpertModeStartPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Init(const Ref<ui::PopupHost>& host, const Content& content) override;
    void OnAwake() override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void OnEventTimerExpired() override;

private:
    void RefreshButton();
    Task<> JoinAsync();

    Ref<Button> m_enterButton;
    Ref<ui::LocalizedRichText> m_infoLabel;
    Ref<ExpertModeOfflineButton> m_enterOffline;
    Ref<Entity> m_dailyAttemptLabel;  // It says that there is one attempt a day.
    Ref<ExpertModeChestIntro> m_chestIntro;
    Ref<ExpertModeChestButton> m_chestButton;

    std::string m_challengeId;
    bool m_isJoining = false, m_isEventOver = false;
    Inject<ExpertModeEventManager> m_expertModeEventManager;
    Inject<ExpertModeDataProvider> m_dataProvider;
    Inject<ExpertModeLevelSource> m_levelSource;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
};

}  // namespace game::events::expert
