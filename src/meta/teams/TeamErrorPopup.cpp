#include "meta/teams/TeamErrorPopup.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/errors/NetworkErrorPopup.h"

namespace game::teams {

using Status = TeamRequest::Status;

void TeamErrorPopup::ShowError(const TeamRequest::Response& response) {
    if (response.result == Status::Failed)
        ui::PopupHost::Show<errors::NetworkErrorPopup>();
    else if (response.result != Status::JoinFailedKickCooldownActive)  // The join flow has its own message for it.
        ui::PopupHost::Show<TeamErrorPopup>()->SetErrorStatus(response.result);
}

void TeamErrorPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_errorMessage, m_title);
}

void TeamErrorPopup::SetErrorStatus(Status status) {
    static const OrderedMap<Status, std::string> MESSAGES{
        {Status::JoinRequestPending, "TEAMS/joinRequestPending"},
        {Status::JoinFailedTeamFull, "TEAMS/teamFull"},
        {Status::InvalidTeamName, "TEAMS/invalidName"},
        {Status::InvalidTeamDescription, "TEAMS/invalidDescription"},
    };
    if (status == Status::Success) return Close();
    m_title->SetText(status == Status::JoinRequestPending ? "TEAMS/successTitle" : "TEAMS/failureTitle");
    m_errorMessage->SetText(MESSAGES.Get(status, "TEAMS/somethingWentWrong"));
}

COMPONENT(TeamErrorPopup);

}  // namespace game::teams
