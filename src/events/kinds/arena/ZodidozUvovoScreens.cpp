// The arena's smaller screens: the join popup, the rules in three pictures, and the leaderboard.
#include "audio/Core.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/arena/ZodidozUvovoEvent.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/LeaderboardControl.h"
#include "events/ui/MultiplierBar.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/IPopupService.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::arena {
namespace {

class ZodidozUvovoEventJoinPopup : public EventInfoPopup {
public:
    void Describe(Fields& f) override {
        EventInfoPopup::Describe(f);
        STORED(m_customInfoPopup, m_timerAsync, m_ruskSkeletal, m_quilloSkeletal, m_guskSkeletal);
        f.Operation("OnInfoButtonClicked", this, &ZodidozUvovoEventJoinPopup::OnInfoButtonClicked);
        f.Operation("OnJoinButtonClicked", this, &ZodidozUvovoEventJoinPopup::OnJoinButtonClicked);
    }

    void Setup(const Ref<Event>& ev) override {
        EventInfoPopup::Setup(ev);
        if (!ev.As<ZodidozUvovoEvent>()) {
            LogError("ZodidozUvovoEvent is null");
            return Close();
        }
        m_timerSubscription =
            m_timerAsync->UpdateTimerSubscription(m_eventManager->GetTimeLeft(ev), /*showFinished=*/false);
        SetupAnimations();
    }

    void OnDestroyed() override {
        EventInfoPopup::OnDestroyed();
        if (m_timerSubscription) m_timerSubscription->Dispose();
    }

private:
    void SetupAnimations() {
        m_quilloSkeletal->Set("1 Idle");
        m_quilloSkeletal->Queue("2 Laughing");
        m_quilloSkeletal->Queue("1 Idle", /*loop=*/true);
        m_ruskSkeletal->Set("1 Idle")->OnComplete(
            [] { audio::Core::PostEvent("event/2024/zodidozuvovo/sfx_welcome_arrow_shoot"); });
        m_ruskSkeletal->Queue("2 Aim");
        m_ruskSkeletal->Queue("3 Shoot");
        m_ruskSkeletal->Queue("Idle_relax", /*loop=*/true);
        m_guskSkeletal->Set("1 Idle", /*loop=*/true);
    }

    void OnInfoButtonClicked() {
        if (!m_eventRef) return;
        m_eventManager->SetInfoSeen(*m_eventRef);
        m_popupService->ShowFromBundle<ui::Popup>(m_customInfoPopup);
    }

    void OnJoinButtonClicked() {
        OnCloseActions().push_back([landing = Ref<landing::LandingScreenManager>(m_landing), name = Owner()->Name()] {
            if (landing) landing->AutoOpenPlayPopup(/*fromLandingScreen=*/false, name);
        });
        Close();
    }

    Ref<Entity> m_customInfoPopup;
    Ref<ui::TimerAsync> m_timerAsync;
    Ref<Puppet> m_ruskSkeletal, m_quilloSkeletal, m_guskSkeletal;
    Ref<IDisposable> m_timerSubscription;
    Inject<landing::LandingScreenManager> m_landing;
    Inject<contracts::IPopupService> m_popupService;
};

class ZodidozUvovoInfogram : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_zodidozUvovoMultiplierBar, m_stepThreeText, m_selectedMultiplier);
    }

    void OnAwake() override {
        Popup::OnAwake();
        auto arena = m_arenaManager->GetEvent();
        if (!arena) return;
        m_zodidozUvovoMultiplierBar->Setup(m_selectedMultiplier, arena->winStreakMultipliers);
        m_stepThreeText->SetKey(arena->HasMilestoneRewards() ? "EVENTS/ARCHERY_ARENA/InfoTutorial3"
                                                             : "EVENTS/ARCHERY_ARENA/InfoTutorial3_without_milestones");
    }

private:
    Ref<MultiplierBar> m_zodidozUvovoMultiplierBar;
    Ref<ui::LocalizedRichText> m_stepThreeText;
    int m_selectedMultiplier = 3;  // The streak that the bar shows.
    Inject<ZodidozUvovoEventManager> m_arenaManager;
};

class ZodidozUvovoLeaderboard : public LeaderboardControlBase {
protected:
    void OnModelUpdate(const Ref<LeaderboardControlModel>& model) override {
        LeaderboardControlBase::OnModelUpdate(model);
        if (auto arena = m_eventManager->GetFirstEventOfType<ZodidozUvovoEvent>())
            SetupRowIcons(m_eventManager->GetTokenIconSprite(arena, /*isFirstAttempt=*/false));
    }
};

COMPONENT(ZodidozUvovoEventJoinPopup);
COMPONENT(ZodidozUvovoInfogram);
COMPONENT(ZodidozUvovoLeaderboard);

}  // namespace
}  // namespace game::events::arena
