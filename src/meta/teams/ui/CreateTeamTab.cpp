// The tab on which a player founds a team. It needs a TeamDetails on its object and a TeamNavigation above it.
#include "foundation/records/Items.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/TeamErrorPopup.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/TeamDetails.h"
#include "meta/teams/ui/TeamNavigation.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::teams {

class CreateTeamTab : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f.Operation("Create", this, &CreateTeamTab::Create); }

    void OnStart() override { ResetTeam(); }

private:
    using Response = TeamRequest::Response;

    static void Say(const char* messageKey) { Signals::Send(ui::FloatingTextEvent{.messageKey = messageKey}); }

    Ref<TeamNavigation> Navigation() const { return Owner()->FindInParents<TeamNavigation>(); }

    int Cost() const { return m_gameParameters->Data()->TeamCreateCost; }

    void ResetTeam() {
        auto form = Find<TeamDetails>();
        Team team;
        team.emblem = form->Badge()->GetRandomTeamBadge()->id;
        form->SetTeam(team);
    }

    void SetBusy(bool busy) {
        m_isBusy = busy;
        Navigation()->SetSpinnerVisibility(busy);
    }

    void Create() {
        if (m_isBusy) return;
        m_team = Find<TeamDetails>()->Team();
        m_team.Validate();
        if (!Navigation()) return;
        if (!TeamDetails::IsLongEnough(m_team.name)) return Say("TEAMS/nameTooShort");
        if (m_inventory->GetCoins() < Cost()) return OutOfCoins();
        SetBusy(true);
        if (m_teamManager->HasTeam()) return CreateTeamRequest();
        // A leader may have accepted the player's request since the team was last fetched.
        m_teamManager->Refresh({this, &CreateTeamTab::OnRefreshed});
    }

    void OnRefreshed(const Response& response) {
        if (response.Success() && !m_teamManager->HasTeam()) return CreateTeamRequest();
        SetBusy(false);
        response.Success() ? Say("TEAMS/joinRequestAccepted") : TeamErrorPopup::ShowError(response);
    }

    void CreateTeamRequest() { m_teamManager->CreateTeam(m_team, {this, &CreateTeamTab::OnCreated}); }

    void OnCreated(const Response& response) {
        SetBusy(false);
        if (!response.Success()) return;
        // The server takes the coins, and the balance changes with its next player state.
        m_inventory->SendCurrencyUseAnalytics(Cost(), 1, records::InventoryStrings::CurrencyHardCoin, "team_created",
                                              "", "", "");
        Navigation()->Refresh();
        ui::PopupHost::Show<ui::MessagePopup>("TEAMS/createdTitle", "TEAMS/created");
        ResetTeam();
    }

    void OutOfCoins() {
        auto openShop = [] { bases::ShopPopupBase::Open("team_creation", {}); };
        if (m_gameParameters->Data()->disableOutOfCoinsPopup) return openShop();
        auto popup = ui::PopupHost::Show<contracts::IOutOfCoinsPopup>();
        popup->Callback1().Add(openShop);
        for (auto* answer : {&popup->Callback1(), &popup->Callback2()}) answer->Add([popup] { popup->Close(); });
    }

    Inject<TeamManager> m_teamManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Team m_team;  // The team that is being sent.
    bool m_isBusy = false;
};

COMPONENT(CreateTeamTab);

}  // namespace game::teams
