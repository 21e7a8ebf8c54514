// The two popups of a team's leader: one edits the team, and the other answers the requests to join it.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "meta/teams/TeamRequest.h"
#include "shared/Forward.h"

namespace game::teams {

class TeamManager;

class EditTeamPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void Save();

private:
    void OnSaved(const TeamRequest::Response& response);

    Ref<Entity> m_spinner;
    Inject<TeamManager> m_teamManager;
};

class TeamJoinRequest : public runtime::SceneBehaviour {  // One row of the requests to join.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<records::TeamJoinRequest>& request, Action<> acceptAction, Action<> denyAction);
    void ToggleButtons(bool active);

    Ref<records::TeamJoinRequest> Request;

private:
    Ref<ui::LocalizedRichText> m_message;
    Ref<Button> m_acceptButton, m_denyButton;
};

class JoinRequestPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Setup(const std::vector<Ref<records::TeamJoinRequest>>& requests);

private:
    void Decide(const Ref<TeamJoinRequest>& row, bool accepts);

    Ref<Entity> m_requestRoot;
    Ref<TeamJoinRequest> m_requestTemplate;
    Inject<TeamManager> m_teamManager;
};

}  // namespace game::teams
