// Tells the player why the server refused a request about a team.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "meta/teams/TeamRequest.h"
#include "shared/Forward.h"

namespace game::teams {

class TeamErrorPopup : public ui::Popup {
public:
    static void ShowError(const TeamRequest::Response& response);  // A failed connection has its own popup.

    void Describe(Fields& f) override;
    void SetErrorStatus(TeamRequest::Status status);

private:
    Ref<ui::LocalizedRichText> m_errorMessage, m_title;
};

}  // namespace game::teams
