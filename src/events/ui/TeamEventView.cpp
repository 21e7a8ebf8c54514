/*
 * Puts a team event's standing on screen, either from a template or in the banner above the chat.
 * The banner picks its event anew at each refresh, and hides itself if there is none. The holder
 * listens for team updates while it is enabled, refreshes the banner and then fits its own height
 * to the result.
 */
#include "events/ui/TeamEventView.h"

#include "engine/scene/Assets.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/controls/ControlBase.h"
#include "meta/teams/TeamManager.h"
#include "meta/teams/chat/ITeamEventInfoView.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events {

void ShowTeamEventView(const std::string& templatePath, const Ref<Event>& ev, const Ref<Entity>& parent) {
    parent->ClearChildren();
    Instantiate(Assets::Get<Entity>(templatePath), parent)->Find<ITeamEventView>()->Setup(ev);
}

namespace {

// The banner above the team chat. It shows the first team event in which the player takes part.
class TeamEventInfoView : public ui::ControlBase, public teams::ITeamEventInfoView {
public:
    void Describe(Fields& f) override {
        STORED(m_viewContainer, m_eventTimer, m_padding);
        f.Operation("OnClicked", this, &TeamEventInfoView::OnClicked);
    }

    void Refresh() override {
        auto events = m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true);
        auto shown =
            std::ranges::find_if(events, [this](auto& ev) { return m_eventManager->RulesOf(*ev).NeedsTeam(); });
        // A banner that gets hidden returns early and keeps its last event id and timer
        // subscription.
        Owner()->SetActive(shown != events.end());
        if (shown == events.end()) return;
        auto& ev = *shown;
        // Only the id is kept, so OnClicked looks the event up afresh at the time of the click.
        m_eventId = ev->Id();
        // The former subscription goes first; otherwise those of earlier refreshes would pile up
        // on the same timer.
        OnDestroyDisposables.Clear();
        OnDestroyDisposables.Add(
            m_eventTimer->UpdateTimerSubscription(m_eventManager->GetTimeLeft(ev), /*showFinished=*/false));
        m_eventManager->RulesOf(*ev).FillProgressBar(ev, m_viewContainer);
    }

    float GetHeight() override { return Owner()->Rect().Size().y + m_padding; }

private:
    void OnClicked() { m_eventPopupService->ShowEventPopup(m_eventManager->GetEventById(m_eventId), {}, {}); }

    Ref<Entity> m_viewContainer;
    Ref<ui::TimerAsync> m_eventTimer;
    float m_padding = 10;
    std::string m_eventId;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

// Keeps a banner up to date on a page that does not refresh it, and takes no room while the banner is hidden.
class TeamEventBannerHolder : public Component {
public:
    void Describe(Fields& f) override { STORED(m_banner); }

    void OnEnabled() override {
        m_teamManager->RaiseTeamUpdated().Add(this, &TeamEventBannerHolder::Refresh);
        // Updates sent while this was disabled were not heard, so it catches up here.
        Refresh();
    }

    void OnDisabled() override {
        if (m_teamManager) m_teamManager->RaiseTeamUpdated().Remove(this, &TeamEventBannerHolder::Refresh);
    }

private:
    // The banner must refresh first, since that decides whether it is active. With a banner 90
    // high and a padding of 10 the holder becomes 100 high, or 0 when the banner is hidden; its
    // width stays.
    void Refresh() {
        m_banner->Refresh();
        auto& rect = Owner()->Rect();
        rect.SetSize({rect.Size().x, m_banner->Owner()->IsActiveSelf() ? m_banner->GetHeight() : 0});
    }

    Ref<TeamEventInfoView> m_banner;
    Inject<teams::TeamManager> m_teamManager;
};

COMPONENT(TeamEventInfoView);
COMPONENT(TeamEventBannerHolder);

}  // namespace
}  // namespace game::events
