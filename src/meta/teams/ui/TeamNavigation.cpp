#include "meta/teams/ui/TeamNavigation.h"

#include "audio/Core.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/ui/TeamPopups.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::teams {

using sdk::FeatureEligibilityHelper;
using ui::MetaNavigationState;

void TeamNavigation::Describe(Fields& f) {
    STORED(m_tabSystem, m_topTeamsTab, m_unavailable, m_available, m_teamJoinView, m_spinner, m_teamUnavailableTabs,
           m_teamAvailableTabs);
    f.Operation("ShowTeamJoinView", this, &TeamNavigation::ShowTeamJoinView);
    f.Operation("OpenTeamInfo", this, &TeamNavigation::OpenTeamInfo);
}

void TeamNavigation::OnEnabled() {
    m_subscriptions.Add(m_teamManager->RaiseTeamUpdated().Add(this, &TeamNavigation::Refresh));
    m_subscriptions.Add(MetaNavigationState::OnScreenChanged().Add(this, &TeamNavigation::OnScreenScrollEvent));
    m_subscriptions.Add(Signals::Connect<ui::Tab::Pressed>(this, &TeamNavigation::OnTeamTabPresses));
    StartRoutine(RefreshAtEndOfFrame());
    // Whoever comes from the home page has left it before this page was enabled.
    OnScreenScrollEvent(MetaNavigationState::CurrentScreenIndex());
}

void TeamNavigation::OnDisabled() { m_subscriptions.Clear(); }

Routine TeamNavigation::RefreshAtEndOfFrame() {
    co_await EndOfFrame();
    Refresh();
}

void TeamNavigation::OnScreenScrollEvent(int screenIndex) {
    if (screenIndex != static_cast<int>(MetaNavigationState::ScreenType::Teams)) return;
    m_teamManager->Refresh();
    if (!m_teamManager->HasTeam()) ShowTeamJoinView(true);
}

void TeamNavigation::OnTeamTabPresses(ui::Tab::Pressed& pressed) {
    if (pressed.Tab == m_topTeamsTab) m_teamManager->SendAnalytics("view_leaderboard");
}

void TeamNavigation::Refresh() {
    bool teamsAvailable = m_coreProgress->CurrentSagaLevel() >= m_gameParameters->Data()->TeamRequiredSagaLevel;
    m_topTeamsTab->Owner()->SetActive(m_teamManager->IsTopTeamsAvailable());
    m_showTeamJoinView = !m_teamManager->HasTeam();
    std::string tag = m_teamManager->HasTeam() ? m_teamManager->OwnTeam->tag : "";
    if (tag == m_lastTeamTag && teamsAvailable == m_teamsEnabled) return;
    m_teamsEnabled = teamsAvailable;
    m_lastTeamTag = tag;
    ShowTeamJoinView(m_showTeamJoinView);
}

void TeamNavigation::ShowTeamJoinView(bool showTeamJoinView) {
    m_showTeamJoinView = showTeamJoinView;
    SetVisibility(m_teamsEnabled, m_teamManager->HasTeam());
    SetSpinnerVisibility(false);
}

void TeamNavigation::SetVisibility(bool teamsAvailable, bool inTeam) {
    bool isUsable = teamsAvailable && (inTeam || FeatureEligibilityHelper::IsEligibleText());
    bool showsJoinView = isUsable && m_showTeamJoinView && !inTeam, showsTabs = isUsable && !showsJoinView;
    m_unavailable->SetActive(!isUsable);
    if (m_teamJoinView) m_teamJoinView->SetActive(showsJoinView);
    if (showsTabs) {
        for (auto& tab : m_teamUnavailableTabs) tab->SetActive(!inTeam);
        for (auto& tab : m_teamAvailableTabs) tab->SetActive(inTeam);
        m_tabSystem->SelectFirstActiveTab();
    }
    // This comes last, so that the tab of the previous layout does not wake up and send its request.
    m_available->SetActive(showsTabs);
}

void TeamNavigation::SetSpinnerVisibility(bool visible) { m_spinner->SetActive(visible); }

void TeamNavigation::OpenTeamInfo() {
    if (!m_teamManager->HasTeam()) return;
    ui::PopupHost::Show<TeamInfoPopup>()->ShowTeamBanner(m_teamManager->OwnTeam, /*enableOverlay=*/false,
                                                         /*disableJoin=*/false);
    audio::Core::PostEvent("ui/ui_select");
}

// --- The small parts

void TeamNavigationButton::Describe(Fields& f) { STORED(m_button, m_divisory); }

void TeamNavigationButton::OnAwake() {
    if (!m_button) m_button = Find<Button>();
}

void TeamNavigationButton::SetDivisoryImageParent(const Ref<Entity>& parent) {
    if (m_divisory) m_divisory->SetParent(parent, Keep::World);
}

Token TeamNavigationButton::AddClickListener(Action<> listener) {
    return m_button ? m_button->OnClick().Add(std::move(listener)) : Token();
}

void TeamNavigationButton::SetInteractable(bool interactable) {
    if (m_button) m_button->SetInteractable(interactable);
}

void TeamsUnavailable::Describe(Fields& f) { STORED(m_levelNumber, m_container, m_containerNotEligible); }

void TeamsUnavailable::OnStart() {
    constexpr int USUAL_LEVEL = 22;
    int level = m_gameParameters->Data()->TeamRequiredSagaLevel;
    m_levelNumber->SetArgument("LevelNumber", level < 1 ? USUAL_LEVEL : level);
    bool isEligible = FeatureEligibilityHelper::IsEligibleText();
    m_container->SetActive(isEligible);
    m_containerNotEligible->SetActive(!isEligible);
}

void TeamButton::Describe(Fields& f) { f.Operation("OpenTeamPopup", this, &TeamButton::OpenTeamPopup); }

void TeamButton::OpenTeamPopup() { ui::PopupHost::GetOpenedPopup<TeamPopup>(/*showIfNotOpen=*/true); }

COMPONENT(TeamNavigation);
COMPONENT(TeamNavigationButton);
COMPONENT(TeamsUnavailable);
COMPONENT(TeamButton);

}  // namespace game::teams
