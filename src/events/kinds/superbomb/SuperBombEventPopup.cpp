/*
 * Shows how far the bomb is charged or, once after it has filled, hands over to a celebration
 * popup. Setup turns away ineligible players and ended events, then picks one of the two paths by
 * the activation flag and the time left. On the charge path ShowCharge must run before StartBomb,
 * which reads the m_isFull it sets. The celebration flies a bomb in from the event badge and, on
 * closing, another one out to the play button. A small infogram popup takes its number from the
 * running event.
 */
#include "events/kinds/superbomb/SuperBombEventPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "events/badges/EventBadge.h"
#include "events/hub/EventManager.h"
#include "events/kinds/superbomb/SuperBombEvent.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/landing/LandingScreenManager.h"
#include "meta/shell/screen/PlayButton.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IPopupService.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/popups/TutorialButtonHighlightPopup.h"

namespace game::events::superbomb {

using Animation = ui::SkeletalGraphicAnimator::Animation;

// --- the charge

void SuperBombEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_superBombPopupContent, m_activatedPopup, m_levelSplitter, m_descriptionText, m_playButtonText,
           m_progressBar, m_bombAnimator, m_textNormal, m_textOneMore, m_textFull, m_playButtonNormal,
           m_playButtonFull);
    f.Operation("Play", this, &SuperBombEventPopup::Play);
}

void SuperBombEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    constexpr double SHORTEST_TIME_TO_CELEBRATE = 15 * 60;
    EventPopup::Setup(ev, std::move(onCloseCallback));
    auto bomb = ev.As<SuperBombEvent>();
    if (!bomb || !bomb->IsPlayerEligible()) return CloseImmediate();
    if (m_eventManager->HasEventEnded(ev)) {
        m_eventManager->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
        return CloseImmediate();
    }
    // The flag alone is not enough, as the points may have changed since it was raised.
    bool isNews = bomb->TriggerActivated() && bomb->IsFull();
    bool isWorthIt = m_eventManager->GetTimeLeft(ev) >= SHORTEST_TIME_TO_CELEBRATE;
    // The flag goes down before the celebration opens, so the same filling is not celebrated
    // again. With less than 15 minutes left it goes down as well, and the player sees the plain
    // charge instead.
    if (isNews || !isWorthIt) m_manager->ClearActivatedState(bomb->Id()).Forget();
    if (isNews && isWorthIt) return ShowActivation();
    ShowCharge(*bomb);
    UpdateTimer(/*animateClock=*/true);
    RaiseFinishedEvent.Add(this, &SuperBombEventPopup::Close);
    RegisterUpdate();
    StartBomb().Forget();
}

// This popup stays open with its content hidden while the celebration is on top, and leaves
// together with it. If the celebration cannot be opened, it must close at once, or an empty popup
// would remain.
void SuperBombEventPopup::ShowActivation() {
    m_superBombPopupContent->SetActive(false);
    auto popup = m_popupService->ShowFromBundle<ui::Popup>(m_activatedPopup);
    if (!popup) return CloseImmediate();
    popup->OnCloseActions().push_back([self = Ref(this)] {
        if (self) self->CloseImmediate();
    });
}

void SuperBombEventPopup::ShowCharge(const SuperBombEvent& bomb) {
    constexpr float LEAST_FILL = 0.04f;  // A bomb that is neither empty nor full must not look so.
    m_isFull = bomb.IsFull();
    m_playButtonText->SetKey((m_isFull ? m_playButtonFull : m_playButtonNormal).Value);
    // Negative when the streak has gone past the mark, but then the bomb is full and the text for
    // a full one is chosen before the number matters.
    int missing = bomb.fullBombScore - bomb.Score();
    m_descriptionText->SetArgument("amount", missing);
    m_descriptionText->SetKey((m_isFull ? m_textFull : missing == 1 ? m_textOneMore : m_textNormal).Value);
    float fill = Clamp01(bomb.GetProgressToNextReward(bomb.Score()));
    // With 30 points needed, 1 point gives 0.033 and is raised to 0.04, and 29 points give 0.967
    // and are lowered to 0.95. Exactly 0 and 1 pass through unchanged.
    m_progressBar->SetFillAmount(fill > 0 && fill < 1 ? std::clamp(fill, LEAST_FILL, 0.95f) : fill);
    ShowDividers(bomb.fullBombScore);
}

// Places one divider between each two neighbouring segments, so n segments need n - 1 of them. The
// splitter from the layout serves as the first, and the others are copies of it. It is switched on
// or off before the loop, so the copies start out active.
void SuperBombEventPopup::ShowDividers(int segments) {
    if (!m_levelSplitter) return;
    auto bar = m_levelSplitter->Parent();
    float width = bar->Rect().Size().x;
    m_levelSplitter->SetActive(segments > 1);
    for (int i = 1; i < segments; ++i) {
        auto divider = i == 1 ? m_levelSplitter : Instantiate(m_levelSplitter, bar);
        float part = static_cast<float>(i) / static_cast<float>(segments);
        // Counted from the middle of the bar. For a width of 200 and 4 segments the dividers stand
        // at -50, 0 and 50.
        divider->Rect().SetAnchoredPosition({width * (part - 0.5f), 0});
    }
}

// It appears once, and then idles.
Task<> SuperBombEventPopup::StartBomb() {
    static const Animation IN_EMPTY{"Created"}, IN_FULL{"ChargedBooster"};
    static const Animation IDLE_EMPTY{"Activity5", /*loop=*/true}, IDLE_FULL{"Activity1", /*loop=*/true};
    co_await Delay(0.1f, DestroyToken());
    // OnInfoButtonClicked stops the track by setting its time scale to 0, so a restart has to set
    // it back to 1.
    m_bombAnimator->SetTrackTimeScale(0, 1);
    m_bombAnimator->ClearStack();
    m_bombAnimator->SetToSetupPose();
    // The idle loop is put on the stack before the entrance is set, so that it is there to follow
    // when the entrance ends.
    m_bombAnimator->PushAnimation(m_isFull ? IDLE_FULL : IDLE_EMPTY);
    m_bombAnimator->SetAnimation(m_isFull ? IN_FULL : IN_EMPTY);
}

// The bomb waits while its explanation is shown.
void SuperBombEventPopup::OnInfoButtonClicked() {
    auto info = ShowCustomInfoPopup();
    if (!info) return;
    m_bombAnimator->SetTrackTimeScale(0, 0);
    info->OnCloseActions().push_back([self = Ref(this)] {
        if (self) self->StartBomb().Forget();
    });
}

void SuperBombEventPopup::Close() {
    // The highlight is a popup of its own and would otherwise stay on the screen after this one
    // has gone.
    m_popupService->CloseIfVisible<ui::TutorialButtonHighlightPopup>(/*immediate=*/true);
    EventPopup::Close();
}

void SuperBombEventPopup::CloseImmediate() {
    m_popupService->CloseIfVisible<ui::TutorialButtonHighlightPopup>(/*immediate=*/true);
    EventPopup::CloseImmediate();
}

void SuperBombEventPopup::Play() {
    // A second tap while the popup is on its way out must not open the play popup again.
    if (IsDissappearing()) return;
    // Read before Close, so that it does not depend on what closing does to the event reference.
    auto trigger = m_eventReference ? m_eventReference->configuration : "";
    Close();
    m_landingScreenManager->AutoOpenPlayPopup(/*fromLandingScreen=*/false, trigger);
}

// --- the celebration

void SuperBombEventActivatePopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_bombAnimator, m_flyer, m_superBombEventActivateContent, m_tapToContinue, m_particles);
}

void SuperBombEventActivatePopup::OnAwake() {
    Popup::OnAwake();
    for (auto& part : {m_particles, m_superBombEventActivateContent, m_tapToContinue, m_bombAnimator->Owner()})
        part->SetActive(false);
}

void SuperBombEventActivatePopup::OnAppeared() {
    Popup::OnAppeared();
    // Where the flyer starts if there is no badge for the super bomb. If several match, the last
    // one found is used.
    Vec2 start = Owner()->Position();
    for (auto& badge : Scenes::FindAll<EventBadge>())
        if (badge->Owner()->Name().find("SuperBomb") != std::string::npos) start = badge->Owner()->Position();
    SpawnFlyer(start, m_bombAnimator->Owner()->Position(), [self = Ref(this)] {
        // The flyer may land after the player has closed the popup. The bomb must then stay
        // hidden, because Close has already sent it on.
        if (!self || self->m_closing) return;
        self->m_particles->SetActive(true);
        self->m_bombAnimator->Owner()->SetActive(true);
        self->m_bombAnimator->PushAnimation({"Activity1", /*loop=*/true});
        self->m_bombAnimator->SetAnimation({"ChargedBooster"});
        audio::Core::PostEvent("event/2024/superbomb/sfx_popup_score_full");
    });
    ShowContent().Forget();
}

// Runs on its own clock beside the flyer and does not wait for it to land. The text comes after
// 0.8 seconds and the hint to tap 1.5 seconds later, 2.3 in all. The token ends the waits if the
// popup is destroyed.
Task<> SuperBombEventActivatePopup::ShowContent() {
    auto ct = DestroyToken();
    co_await Delay(0.8f, ct);
    m_superBombEventActivateContent->SetActive(true);
    co_await Delay(1.5f, ct);
    m_tapToContinue->SetActive(true);
}

void SuperBombEventActivatePopup::SpawnFlyer(Vec2 start, Vec2 target, Action<> onArrival) {
    // The flyer is placed in the host's container and not in this popup, because the one sent by
    // Close has to travel while the popup goes away.
    auto flyer = Instantiate(m_flyer, Host()->RewardContainer());
    flyer->SetPosition(start);
    flyer->Find<ui::RewardObjectFloater>()->Init(target, std::move(onArrival), /*useRealtime=*/true);
}

void SuperBombEventActivatePopup::Close() {
    // Close can be called again while the popup is leaving, and a repeat would send a second
    // flyer.
    if (std::exchange(m_closing, true)) return;
    // Without a play button in the scene there is nowhere to fly to, and the popup just closes.
    if (auto play = Scenes::Find<shell::PlayButtonBase>()) {
        m_bombAnimator->Owner()->SetActive(false);
        SpawnFlyer(m_bombAnimator->Owner()->Position(), play->Owner()->Position(), {});
    }
    Popup::Close();
}

namespace {

// Says how many levels the running event's bomb needs.
class SuperBombEventInfogramPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_descriptionText, m_amountText);
    }

    void OnStart() override {
        Popup::OnStart();
        auto bomb = m_eventQuery->GetCurrentEvent<SuperBombEvent>();
        // With no running event, or no amount text in the layout, both texts stay as the layout
        // has them.
        if (!bomb || !m_amountText) return;
        m_descriptionText->SetArgument("amount", bomb->fullBombScore);
        m_amountText->SetText("x" + std::to_string(bomb->fullBombScore));
    }

private:
    Ref<ui::LocalizedRichText> m_descriptionText;
    Ref<RichText> m_amountText;
    Inject<contracts::IEventQuery> m_eventQuery;
};

COMPONENT(SuperBombEventPopup);
COMPONENT(SuperBombEventActivatePopup);
COMPONENT(SuperBombEventInfogramPopup);

}  // namespace
}  // namespace game::events::superbomb
