// The popups of the team screens: a team's banner, the menu of a member, and the announcement that teams are open.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "framework/ui/widgets/ToolTip.h"
#include "meta/teams/TeamRequest.h"
#include "shared/Forward.h"
#include "shared/contracts/ITeamInfoPopup.h"
#include "shared/contracts/ITeamsUnlockedPopup.h"

namespace game {
class HorizontalLayout;
}  // namespace game

namespace game::choices {
class TeamCountryMapping;
}

namespace game::shell {
class FrameBadge;
}

namespace game::teams {

class TeamJoinHandler;
class TeamManager;
class TeamMemberBlock;
class TeamNavigationButton;

// Shows the facts of a team, and the buttons that apply to it. Every part may be absent.
class TeamInfo : public Component {
public:
    void Describe(Fields& f) override;
    void ShowTeamBanner(const Team& team);
    void InfoButton();  // Opens the popup of the player's own team.
    bool IsOwnTeam(const Team& team) const;

    const Ref<Entity>& JoinButton() const { return m_joinButton; }

private:
    Ref<choices::TeamCountryMapping> m_countryMapping;
    Ref<RichText> m_teamName, m_teamDescription, m_teamTag, m_memberCount, m_requiredLevel, m_weeklyHelps, m_teamScore;
    Ref<ui::LocalizedRichText> m_teamType, m_teamRegion;
    Ref<shell::FrameBadge> m_badge;
    Ref<Entity> m_leaveButton, m_joinButton, m_editButton;
    Inject<TeamManager> m_teamManager;
};

// It shows the player's own team unless it is given another one. It needs a TeamInfo on its object.
class TeamInfoPopup : public ui::Popup, public contracts::ITeamInfoPopup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void ShowTeamBanner(const Ref<Team>& team, bool enableOverlay, bool disableJoin) override;

    void JoinTeam();
    void LeaveTeam();
    void EditTeam();

private:
    void UpdateMemberList();
    void ShowProfile(const Ref<records::Member>& member);
    void OnJoined(const TeamRequest::Response& response);
    void OnLeft(const TeamRequest::Response& response);

    Ref<Entity> m_backgroundOverlay, m_spinner, m_memberList;
    Ref<TeamMemberBlock> m_memberTemplate;
    Ref<TeamJoinHandler> m_joinHandler;
    Inject<TeamManager> m_teamManager;
    Inject<bases::PlayerProfileBase> m_playerProfile;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Ref<Team> m_team;
};

// The menu beside a member's row or chat message. Any update of the own team closes it.
class TeamMiniPopup : public ui::ToolTip {
public:
    enum class TeamContext { MemberList, Chat };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    // Kicking and promoting go straight to the team service, so their two callbacks are never called.
    void Setup(const Ref<records::Member>& member, TeamContext context, Action<> reportCallback = {},
               Action<> kickCallback = {}, Action<> promoteCallback = {}, Action<> blockAction = {},
               Action<> unBlockAction = {});
    void SetBlockButtons(const records::Member& member);

    void Kick();
    void Promote();
    void Report();
    void Block();
    void UnBlock();

private:
    void Confirm(const char* title, const char* message,
                 void (TeamManager::*request)(const records::Member&, TeamRequest::Callback));
    void Announce(const Action<>& callback, const char* messageKey);

    Ref<Entity> ButtonKick, ButtonPromote, ButtonReport, ButtonBlock, ButtonUnBlock;
    Inject<TeamManager> m_teamManager;
    Ref<records::Member> m_member;
    Action<> m_reportCallback, m_blockCallback, m_unBlockCallback;
    Token m_subscription;
};

// Announces teams, and then lifts the team tab above the shade and points at it. Only a tap on that tab ends it.
class TeamsUnlockedPopup : public ui::Popup, public contracts::ITeamsUnlockedPopup {
public:
    void Describe(Fields& f) override;
    void Setup(Action<> sequenceCompletedCallback) override;

    void Close() override {}

    void BackButtonPress() override {}

    void StartSequence();

protected:
    void OnDisappeared() override;

private:
    enum class SequencePhase { Popup, TeamButton, Done };

    void OnTeamButtonPressed();
    void AdvanceFTUE();
    void ReturnTeamButton();

    Ref<Entity> m_overlay, m_finger, m_teamButtonParent;
    Ref<TeamNavigationButton> m_teamButton;
    Ref<HorizontalLayout> m_teamParentLayout;
    std::size_t m_teamButtonSiblingIndex = 0;
    Action<> m_sequenceCompletedCallback;
    Token m_advanceTeam;
    SequencePhase m_navigationState = SequencePhase::Popup;
};

class TeamPopup : public ui::Popup {};  // It holds the same screens as the team page.

}  // namespace game::teams
