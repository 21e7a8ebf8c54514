// Where the player finds a partner for one flower: invitations to accept, team mates to invite, and those who cannot
// take part.
#pragma once
#include "events/kinds/flowercoop/FlowerCoopInvites.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "events/ui/EventLeaderboardRow.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::bases {
class TeamManagerBase;
}

namespace game::contracts {
class IFlowerCoopCoreEvent;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::events {
class FlowerCoopEvent;
}

namespace game::events::flowercoop {

class FlowerCoopEventManager;
class IFlowerCoopPopup;
class IFlowerCoopTutorial;

class FlowerCoopLeaderboardRow : public EventLeaderboardRow {
public:
    ENUM_MEMBER(State, AcceptInvite, InvitePlayer, AlreadyInvited, Unavailable, Spinner)

    using OnPressed = Action<const Ref<FlowerCoopLeaderboardRow>&>;

    void Describe(Fields& f) override;

    // The peak's trophies take the place of the level. Values below 1 are not shown.
    void Setup(const FlowerCoopInvite& invite, State state, int nimbraPeakScore, OnPressed onPressed);
    void SetState(State state);

    void ShowSpinner() { Show(State::Spinner); }

    void HideSpinner() { Show(m_state); }

    bool CanInvite() const { return m_state == State::InvitePlayer; }

    const FlowerCoopInvite& Invite() const { return m_invite; }

private:
    using EventLeaderboardRow::Setup;
    void Show(State state);
    void OnButton();

    Ref<ui::CompositeStateSwitcher> m_buttonState;
    Ref<RichText> m_playerLevel, m_playerNimbraPeakTrophies;
    Ref<Entity> m_nimbraPeakTrophies, m_playerLevelTitle;

    FlowerCoopInvite m_invite;
    State m_state = State::InvitePlayer;
    OnPressed m_onPressed;
};

class FlowerCoopInvitesPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;

    void Setup(const Ref<IFlowerCoopPopup>& garden, int flowerIndex);
    // The player can only accept the offered partner. The tutorial learns how the popup was closed.
    void SetupWithTutorial(const Ref<IFlowerCoopPopup>& garden, int flowerIndex,
                           const Ref<IFlowerCoopTutorial>& tutorial);

protected:
    void OnDisappearing() override;

private:
    using Row = Ref<FlowerCoopLeaderboardRow>;

    Ref<FlowerCoopEvent> CurrentEvent() const;
    bool IsOffline();  // If so, the player also gets a message.

    Task<> FetchInvitesAsync();
    Routine ShowLists();
    void AddRow(const FlowerCoopInvite& invite, const Ref<Entity>& container, FlowerCoopLeaderboardRow::State state);
    void SetInvited(const Row& row);
    bool HasInvites(InviteStatus status) const;
    void RefreshInviteAllButton();
    void Report(const char* action);

    void OnRowPressed(const Row& row);
    Task<> AcceptAsync(Row row);
    Task<> PlantAsync(FlowerCoopInvite partner);  // The flower belongs to this partner from now on.
    Task<> InviteAsync(Row row);
    Task<> InviteAllAsync();
    void OnInviteAll();
    void ToggleShowingUnavailableMembers();
    void LeaveTutorialMode();

    Ref<Entity> m_invitesContainer, m_availableToInviteContainer, m_unavailableContainer, m_unavailableBlock;
    Ref<Entity> m_inviteRowTemplate, m_waitingForDataSpinner, m_networkError;
    Ref<Button> m_inviteAllButton;
    Ref<ui::LocalizedRichText> m_inviteAllText;
    std::string m_inviteAllTextKey, m_inviteAllDisabledTextKey, m_offlineNotificationKey;
    float m_fetchDelay = 2, m_offlineNotificationCooldown = 3;  // In seconds.
    Ref<Entity> m_closeButton, m_tutorialFingerAnimation, m_unavailableArrow;
    Ref<ScrollView> m_invitesScrollRect;

    Ref<IFlowerCoopPopup> m_garden;
    Ref<IFlowerCoopTutorial> m_tutorial;  // It is null in the ordinary mode.
    int m_flowerIndex = 0;
    FlowerCoopInviteManager::Invites m_invitations;
    bool m_isAccepted = false, m_isAccepting = false, m_isShowingUnavailableMembers = false;
    OfflineNotice m_offlineNotice;

    Inject<FlowerCoopEventManager> m_flowerCoopEventManager;
    Inject<FlowerCoopInviteManager> m_invites;
    Inject<EventManager> m_eventManager;
    Inject<bases::TeamManagerBase> m_teamManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IFlowerCoopCoreEvent> m_flowerCoopCoreEvent;
};

}  // namespace game::events::flowercoop
