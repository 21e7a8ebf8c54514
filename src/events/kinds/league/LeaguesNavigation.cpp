// The league's half of the home screen's last page: its tab replaces the top lists, and its badge the trophy on the
// bottom button. It sits on that button.
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "events/kinds/league/LeaguesLeaderboardTab.h"
#include "events/kinds/league/LeaguesTutorialController.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/shell/navigation/MainNavigationButtons.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/controls/TemplateHolders.h"

namespace game::events::league {
namespace {

using runtime::Show;
using State = LeaguesController::State;

class LeaguesNavigation : public ui::ControlBase {
public:
    void Describe(Fields& f) override { STORED(m_rankIcon, m_stateSwitcher); }

    void OnStart() override {
        // The button belongs to another feature's template, so its picture and its title are found by name.
        auto button = Owner()->FindInParents<shell::MainNavigationButton>();
        if (auto icon = button ? button->Owner()->FindChild("Holder/Icon") : nullptr) m_trophy = icon->Find<Image>();
        if (auto title = button ? button->Owner()->FindChild("Title") : nullptr)
            m_title = title->Find<ui::LocalizedRichText>();
        m_pages = Scenes::Find<shell::ScrollNavigationHandler>();
        if (m_pages) m_pages->OnLeaderboardScroll().Add(this, &LeaguesNavigation::PrepareTab);
        m_controller->OnRankChanged.Add(this, &LeaguesNavigation::OnRankChanged);
        Signals::Connect<contracts::MetaScreenChangedSignal>(this, &LeaguesNavigation::ShowLock);
        m_rankIcon->ForceUpdateRankIcon(/*rankUp=*/false);
        m_controller->FollowState([this](State state) { ShowState(state); }, OnDestroyTokenSource.Token()).Forget();
    }

private:
    static bool ShowsTab(State state) {
        return state != State::OldLeaderboardState && state != State::MaintenanceWithoutTimer &&
               state != State::EventForceJoinState;
    }

    void OnRankChanged(int rankId, bool isPromotion) { m_rankIcon->ForceUpdateRankIcon(isPromotion, rankId); }

    void ShowState(State state) {
        m_state = state;
        bool isClassic = state == State::OldLeaderboardState;
        Show(m_rankIcon, !isClassic);
        if (m_trophy) m_trophy->SetEnabled(isClassic);
        if (m_title) m_title->SetKey(isClassic ? "HOME/tabLeaderboard" : "EVENTS/LEAGUES_EVENT/Tab");
        m_rankIcon->ForceUpdateRankIcon(/*rankUp=*/false);
        ShowLock();
        // The page follows the state while the player looks at it.
        if (m_pages && ui::MetaNavigationState::CurrentScreenIndex() == LEADERBOARD) PrepareTab();
    }

    void ShowLock() {
        bool isLocked = m_controller->GetLeaguesEventState() == State::LockedState;
        bool isSelected = ui::MetaNavigationState::CurrentScreenIndex() == LEADERBOARD;
        m_stateSwitcher->ChangeState(!isLocked ? "Open" : isSelected ? "LockedSelected" : "LockedUnselected");
    }

    // It is called in each frame in which the last page is in view.
    void PrepareTab() {
        // The top lists come back when a league goes that was locked for the player.
        if (m_tab && (m_state != State::OldLeaderboardState || m_tutorial->TutorialIsRunning())) return;
        auto state = m_state = m_controller->GetLeaguesEventState();
        if (ShowsTab(state)) {
            auto templates = m_provider->GetTemplates();
            if (templates) SetTab(templates->m_leaguesLeaderboardTabTemplate);
            m_tab = m_page;
            // A player may open the page before the way home has led through the tutorial.
            if (state == State::TutorialState && !m_tutorial->TutorialIsRunning()) m_tutorial->ForceTutorial();
        } else if (state == State::MaintenanceWithoutTimer) {
            if (!m_page) SetTab(m_templatesConfig->LeaguesMaintenanceOfflineTab);
            if (auto reason = m_page ? m_page->FindInChildren<ui::LocalizedRichText>() : nullptr)
                reason->SetKey(m_controller->MaintenanceKey());
        } else if (state == State::OldLeaderboardState && m_page) {
            SetTab(nullptr);
            m_tab = nullptr;
        }
    }

    void SetTab(const Ref<Entity>& original) {
        if (auto earlier = std::exchange(m_page, nullptr)) Destroy(earlier);
        if (original) m_page = Instantiate(original, m_pages->LeaderboardTabHolder(), m_diContainer);
        Show(m_pages->OldLeaderboardTab(), !m_page);
    }

    static constexpr int LEADERBOARD = static_cast<int>(ui::MetaNavigationState::ScreenType::Leaderboard);

    State m_state = State::OldLeaderboardState;
    Ref<LeaguesRankLevelGroup> m_rankIcon;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<Image> m_trophy;
    Ref<ui::LocalizedRichText> m_title;
    Ref<shell::ScrollNavigationHandler> m_pages;
    Ref<Entity> m_page;  // It replaces the top lists.
    Ref<Entity> m_tab;   // The same page if it is the league's own tab, otherwise null.
    Inject<LeaguesController> m_controller;
    Inject<LeaguesTutorialController> m_tutorial;
    Inject<LeaguesDataProvider> m_provider;
    Inject<ui::TemplatesConfig> m_templatesConfig;
    Inject<Container> m_diContainer;
};

COMPONENT(LeaguesNavigation);

}  // namespace
}  // namespace game::events::league
