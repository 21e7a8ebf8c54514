// Where the super bomb shows itself outside its popup: the step on the way home, its badge on the play popup, and the
// warning before a full bomb is lost.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/superbomb/SuperBombEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayPopupEvents.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events::superbomb {
namespace {

using analytics::AnalyticsUtils;
using records::LossAversionState;

// --- the way home

class SuperBombEventController : public Object, public contracts::ILandingScreenEventSource {
public:
    // The real choice is made in StartLandingScreenEvent, where a step with nothing to show
    // completes at once.
    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    // Completes the step on one of two paths: right away with false if there is no news, or later
    // from the callback of the popup service, with its answer. The callback holds evt for that
    // time. The activation flag is not lowered here but in SuperBombEventPopup::Setup, which also
    // decides between the celebration and the plain charge.
    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override {
        auto bomb = m_eventQuery->GetEndedOrCurrentEvent<SuperBombEvent>().As<SuperBombEvent>();
        bool handled = false;
        if (!bomb || !bomb->RequiresToShowPopup(handled)) return evt->Complete(/*popupOpened=*/false);
        m_eventPopupService->ShowEventPopup(
            bomb, [evt](bool wasShown) { evt->Complete(wasShown); },
            AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "p2", /*autoTriggered=*/true,
                                                   "event_requires_visualization"));
    }

private:
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

// --- the badge on the play popup

class PlayPopupSuperBombIndicator : public runtime::SceneBehaviour, public contracts::IPlayPopupSuperBombIndicator {
public:
    void Describe(Fields& f) override {
        STORED(m_eventButton, m_progressText, m_progressionFillIndicator, m_emptyProgressFillValue,
               m_fullProgressFillValue, m_animator, m_idleAnimation, m_fullAnimation, m_tooltipAnchor,
               m_promotionParticles, m_contentUnlocked, m_contentLocked);
    }

    // Can run again on the same badge, so it puts back all that an earlier run may have changed:
    // the contents, the particles and the click handler. A locked badge keeps its button, as a
    // click then explains when the event unlocks, but it gets no progress or animation.
    void Setup(const Ref<contracts::IEvent>& ev, bool isCurrentEvent) override {
        m_currentEvent = ev.As<SuperBombEvent>();
        m_eventActiveForPlayer = isCurrentEvent;
        for (auto& content : m_contentUnlocked) content->SetActive(isCurrentEvent);
        for (auto& content : m_contentLocked) content->SetActive(!isCurrentEvent);
        // The score is not asked for unless the event is current.
        bool isCharged = isCurrentEvent && m_currentEvent->IsFull();
        // Forgets the celebration once the bomb is no longer full. If it is lost and filled again
        // in the same session, the particles may play a second time.
        if (!isCharged) DeviceSettings::SetInt(PROMOTION_SEEN, -1);
        m_promotionParticles->SetActive(false);
        // Without this, each further Setup would add another handler, and one click would open
        // several popups.
        m_eventButton->OnClick().Clear();
        m_eventButton->OnClick().Add(this, &PlayPopupSuperBombIndicator::EventButtonClicked);
        if (!isCurrentEvent) return;
        ShowProgress();
        Animate(isCharged).Forget();
        if (isCharged) CelebrateOncePerSession();
    }

    void EventButtonClicked() override {
        if (m_eventActiveForPlayer)
            return m_eventPopupService->ShowEventPopup(m_currentEvent, {},
                                                       AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event"));
        auto tooltip = ui::PopupHost::ShowToolTip<ui::EventInfoTooltip>("superbomb_foreshadow");
        if (!tooltip) return;
        // A layout without an anchor gets the tooltip at the badge itself.
        tooltip->Owner()->SetPosition((m_tooltipAnchor ? m_tooltipAnchor : Owner())->Position());
        tooltip->SetLocalizationKey("EVENTS/SUPER_BOMB/UnlockSuperBomb");
        tooltip->SetLocalizationArguments({{"level", m_currentEvent->requiredSagaLevel}});
    }

private:
    static constexpr const char* PROMOTION_SEEN = "ActivationPromotionHasBeenSeenOnSession";

    void ShowProgress() {
        int most = m_currentEvent->GetMaxScore(), score = m_currentEvent->Score();
        // The score goes on growing while the bomb is full, so 7 points of 5 are shown as 5/5.
        m_progressText->SetText(std::to_string(std::min(score, most)) + "/" + std::to_string(most));
        // The two fill values are where the picture of the ring looks empty and full. With 0.1 and
        // 0.9, a score of 2 out of 5 gives 0.1 + 0.8 * 0.4 = 0.42.
        m_progressionFillIndicator->SetFillAmount(std::lerp(m_emptyProgressFillValue, m_fullProgressFillValue,
                                                            m_currentEvent->GetProgressToNextReward(score)));
    }

    // Sets the animation one frame after Setup. The token ends the wait if the badge is destroyed
    // before that. A layout may do without an animator.
    Task<> Animate(bool isCharged) {
        co_await NextFrame(DestroyToken());
        if (m_animator) m_animator->SetAnimation(isCharged ? m_fullAnimation : m_idleAnimation);
    }

    // Compares the number of this session with the one kept on the device. If -1 is stored and the
    // session is 12, the particles play and 12 is stored. The next Setup in that session finds 12
    // and leaves them off, and session 13 plays them again.
    void CelebrateOncePerSession() {
        int session = m_osprinServices->SessionCount();
        if (session == DeviceSettings::GetInt(PROMOTION_SEEN, -1)) return;
        m_promotionParticles->SetActive(true);
        // Stored on the device and not in a field, so that a newly created badge knows of it too.
        DeviceSettings::SetInt(PROMOTION_SEEN, session);
    }

    Ref<Button> m_eventButton;
    Ref<RichText> m_progressText;
    Ref<Image> m_progressionFillIndicator;
    float m_emptyProgressFillValue = 0, m_fullProgressFillValue = 1;
    Ref<ui::SkeletalGraphicAnimator> m_animator;
    ui::SkeletalGraphicAnimator::Animation m_idleAnimation, m_fullAnimation;
    Ref<Entity> m_tooltipAnchor, m_promotionParticles;
    std::vector<Ref<Entity>> m_contentUnlocked, m_contentLocked;

    Ref<SuperBombEvent> m_currentEvent;
    bool m_eventActiveForPlayer = false;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

// --- the warning

class LossAversionStateSuperBomb : public hud::LossAversionStateBase {
public:
    LossAversionStateSuperBomb() : LossAversionStateBase(LossAversionState::SuperBomb, "events/superbomb/LossPanel") {}

    // Both must hold: the bomb is active in the level being played, and the event still has points
    // to lose.
    bool CanBeShown() override { return m_coreManager->IsSuperBombActive && Score() > 0; }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return ScoreAnalytics(Score()); }

private:
    // Also finds an event that ended during the level, whose charge can still be shown. With no
    // event the score is 0, which keeps the warning away.
    int Score() {
        auto bomb = m_eventQuery->GetEndedOrCurrentEvent<SuperBombEvent>();
        return bomb ? bomb->Score() : 0;
    }

    Inject<contracts::IEventQuery> m_eventQuery;
};

class SuperBombLoss : public Component, public contracts::ILossAversionPanel {
public:
    // The panel takes nothing from the flow, as its content does not depend on it.
    void Setup(const Flow&) override {}

    // The same text that the constructor of SuperBombEvent puts in configuration. The two have to
    // change together.
    std::string ShownEventConfiguration() const override { return "SuperBomb"; }
};

// Ties the controller to the progress step of the landing screen, and the warning to its loss
// aversion state. The badge and the loss panel are components and are registered separately below.
void InstallSuperBombScreens(Container& c) {
    c.Single<SuperBombEventController>();
    landing::BindDirectRule<SuperBombEventController>(c, contracts::LandingScreenEventTypes::SuperBombEventProgress);
    hud::BindLossAversionState<LossAversionStateSuperBomb>(c, LossAversionState::SuperBomb);
}

INSTALLER("App", InstallSuperBombScreens);
COMPONENT(PlayPopupSuperBombIndicator);
COMPONENT(SuperBombLoss);

}  // namespace
}  // namespace game::events::superbomb
