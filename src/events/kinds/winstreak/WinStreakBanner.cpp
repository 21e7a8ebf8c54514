#include "events/kinds/winstreak/WinStreakBanner.h"

#include "engine/puppet/Puppet.h"
#include "engine/render/Material.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "foundation/records/Presentation.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IBoosters.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/sound/sessions/WinstreakRadioSession.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::winstreak {

using sound::WinstreakRadioSession;

// --- The emblem.

void WinStreakAnimatedIcon::Describe(Fields& f) {
    STORED(m_iconAnimation, m_iconAnimator, m_controlImageScale, m_streakStateIconScaleMultiplier);
}

Task<> WinStreakAnimatedIcon::Setup(int streak) {
    m_requestedStreak = streak;
    co_await WaitUntil([this] { return m_iconAnimator->HasInitialized(); }, DestroyToken());
    SetIconAnimation(m_requestedStreak);
}

void WinStreakAnimatedIcon::SetIconAnimation(int streak) {
    auto state = static_cast<std::size_t>(std::clamp(streak, 0, 3));
    SetIconSkin("Streak" + std::to_string(state));
    if (m_controlImageScale) m_iconAnimation->Owner()->SetLocalScale(m_streakStateIconScaleMultiplier.at(state));
    m_iconAnimator->ClearStack();
    m_iconAnimator->SetAnimation({streak < 1 ? "Streak0" : "Streak", /*loop=*/true});
}

void WinStreakAnimatedIcon::SetIconSkin(const std::string& skinName) {
    m_iconAnimation->SetSkin(skinName);
    m_iconAnimation->Step(0);
}

void WinStreakAnimatedIcon::LightUpAnimation() {
    if (!m_iconAnimator || !m_iconAnimator->HasInitialized()) return;
    m_iconAnimator->ClearStack();
    m_iconAnimator->PushAnimation({"Streak", /*loop=*/true});
    m_iconAnimator->SetAnimation({"LightOn"});
}

void WinStreakAnimatedIcon::SetupAnimator(const Ref<records::SkeletalData>& skin) {
    if (skin && skin->SkeletonData) m_iconAnimation->SetData(skin->SkeletonData);
    if (skin && skin->Material) m_iconAnimation->SetMaterial(skin->Material);
}

// --- The number of wins.

void WinStreakCounter::Describe(Fields& f) {
    STORED(m_numberOfWinsText, m_timeBeforeTextAnim, m_winStreakTextAnimTime, m_winStreakTextAnimMaxSize);
}

void WinStreakCounter::PlayStreakTextAnimation(int streak, Action<int, bool> callback) {
    auto label = m_numberOfWinsText->Owner();
    auto pop = GetSequence();
    pop->AppendWait(m_timeBeforeTextAnim + (streak < 4 ? 1 : 0));  // A short streak first moves the bar.
    pop->Append(ScaleTo(label, m_winStreakTextAnimMaxSize, m_winStreakTextAnimTime / 2));
    pop->Append(ScaleTo(label, 1, m_winStreakTextAnimTime / 2));
    pop->AppendCall([this, streak, callback] {
        callback(streak, true);
        m_numberOfWinsText->SetText(std::to_string(streak));
    });
    pop->SetEase(Ease::InQuad)->Tie(label);
}

// --- WinStreakBannerBase

void WinStreakBannerBase::WinStreakBannerData::Describe(Fields& f) { STORED(m_startAtWinStreak, m_bannerMaterial); }

void WinStreakBannerBase::Describe(Fields& f) {
    EventBanner::Describe(f);
    STORED(m_extraParticleDelay, m_winStreakParticles, m_winStreakBannerData);
}

void WinStreakBannerBase::OnInfoButtonClicked() {
    m_winStreakEventManager->ShowInfoPopup(
        {}, analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "p2"));
}

const WinStreakBannerBase::WinStreakBannerData* WinStreakBannerBase::GetBannerData(int currentStreak) const {
    const WinStreakBannerData* best = nullptr;
    for (auto& look : m_winStreakBannerData)
        if (look.m_startAtWinStreak <= currentStreak && (!best || look.m_startAtWinStreak > best->m_startAtWinStreak))
            best = &look;
    return best;
}

void WinStreakBannerBase::HandleBannerParticles(int currentStreak, bool playAnims, const WinStreakBannerData& data) {
    int shown = m_winStreakEventManager->LastShownStreak();
    if (playAnims && currentStreak == data.m_startAtWinStreak && currentStreak != shown && shown != 0)
        CallAfter(m_extraParticleDelay, [this] { m_winStreakParticles->SetActive(true); }, Owner());
}

// --- WinStreakRefreshedBanner: setting it up.

void WinStreakRefreshedBanner::Describe(Fields& f) {
    WinStreakBannerBase::Describe(f);
    STORED(m_winStreakBarControl, m_winStreakIcon, m_timerAsync, m_consecutiveWinsStateSwitcher, m_numberOfWinsText,
           m_winStreakCounter, m_winStreakBannerImage, m_winStreakBannerStateSwitcher, m_winStreakStatusStateSwitcher);
    STORED(m_fillParticlesIncrease, m_fillParticlesDecrease, m_backgroundFillImage, m_backGroundFillAdditionalGap,
           m_infoButton, m_title, m_currentStreakNumberOnBar, m_openPopupButton);
}

void WinStreakRefreshedBanner::OnAwake() {
    for (auto& button : {m_infoButton, m_openPopupButton})
        if (button) button->OnClick().Add(this, &WinStreakRefreshedBanner::OpenInfoPopup);
}

void WinStreakRefreshedBanner::OnEnabled() {
    WinStreakBannerBase::OnEnabled();
    if (m_ev && m_bannerLocation == Location::LevelComplete) StartRoutine(ScrollToReachedStep());
}

Routine WinStreakRefreshedBanner::ScrollToReachedStep() {
    co_await Frames(2);
    m_winStreakBarControl->ScrollToLevelGroup(std::max(ProgressTo() - 1, 0));
}

bool WinStreakRefreshedBanner::CanShow(const Ref<events::Event>& ev, EventManager&, Location bannerLocation) {
    return ev.As<WinStreakEventRefreshed>() && bannerLocation != Location::LevelGoals &&
           bannerLocation != Location::LossAversion;
}

void WinStreakRefreshedBanner::SetupCore(const Ref<contracts::IEvent>& ev, Location location) {
    Setup(ev.As<events::Event>(), location);
}

void WinStreakRefreshedBanner::Setup(const Ref<events::Event>& ev, Location bannerLocation) {
    constexpr float SECONDS_BEFORE_FILL = 1;
    constexpr double SCROLLING_DELAY_MS = 100;
    if (m_winStreakEventManager->GetWinStreakType() == contracts::WinStreakType::WinStreakRefreshed) SetupSuperBomb();
    m_bannerLocation = bannerLocation;
    m_ev = ev.As<WinStreakEventRefreshed>();
    m_milestoneProgressionData = m_winStreakEventManager->GetMilestoneProgressionData(bannerLocation);
    SetupTimer();
    m_winStreakBannerStateSwitcher->ChangeState(bannerLocation == Location::LossAversion ? "lossAversion" : "default");
    if (m_title) m_title->SetActive(true);

    bool animated = m_winStreakEventManager->NeedToShowAnimation(bannerLocation);
    SetupVisuals(animated ? ProgressFrom() : ProgressTo());
    if (bannerLocation != Location::LevelComplete)
        return ShowProgress(animated, SECONDS_BEFORE_FILL, SCROLLING_DELAY_MS);

    // A won level hides the banner for seconds, so the bar keeps the old streak until Advance is run.
    auto before = m_milestoneProgressionData;
    before.ProgressTo = before.InitialProgress;
    SetWinStreakBarModel(MakeFillModel(before, /*animated=*/false, 0), SCROLLING_DELAY_MS);
    if (m_winStreakEventManager->UseNewWinStreakBanner()) SetBannerData(ProgressFrom(), ProgressFrom());
}

// The handler has already waited for the banner to land.
Routine WinStreakRefreshedBanner::Advance(int tier) {
    if (m_bannerLocation == Location::LevelComplete && m_winStreakEventManager->WinStreakEventRefreshed()) {
        m_milestoneProgressionData.ProgressTo = static_cast<float>(tier);
        ShowProgress(m_winStreakEventManager->NeedToShowAnimation(Location::LevelComplete, tier), 0, 0);
        SetupTimer();
        // The popup of the won level waits for this routine, which leaves a moment to see the new step.
        if (m_shownStreak == tier) co_return;
        co_await Until([this, tier] { return m_shownStreak == tier; });
        co_await Seconds(0.7f);
    }
}

void WinStreakRefreshedBanner::SetupSuperBomb() {
    auto bomb = m_eventManager->GetActiveEvent(records::EventType::SuperBomb);
    auto charge = bomb.As<contracts::ISuperBombEvent>();
    auto skin = charge && charge->SuperBombActive() ? m_eventManager->GetEventSkin(bomb) : nullptr;
    if (skin && skin->SuperBombConfigs && m_winStreakIcon)
        m_winStreakIcon->SetupAnimator(skin->SuperBombConfigs->WinStreakAnimation());
}

void WinStreakRefreshedBanner::SetupTimer() {
    if (!m_timerAsync) return;
    m_timerSubscription.Clear();
    m_timerAsync->Owner()->SetActive(m_ev->ShowTimer);
    if (m_ev->ShowTimer)
        m_timerSubscription.Add(
            m_timerAsync->UpdateTimerSubscription(m_eventManager->GetTimeLeft(m_ev), /*showFinished=*/false));
}

void WinStreakRefreshedBanner::OnDestroyed() {
    m_timerSubscription.Dispose();
    m_fillSubscriptions.Dispose();
}

// --- Showing the streak.

void WinStreakRefreshedBanner::SetupVisuals(int finalProgress) {
    auto before = std::exchange(m_shownStreak, finalProgress);
    UpdateStreakCounterOnBar(finalProgress);
    if (before == finalProgress) return;
    if (m_winStreakStatusStateSwitcher)
        m_winStreakStatusStateSwitcher->ChangeState(finalProgress > 0 ? "WinStreak" : "NoWinStreak");
    if (m_winStreakIcon) {
        m_winStreakIcon->Setup(finalProgress).Forget();
        if (before && finalProgress > *before) m_winStreakIcon->LightUpAnimation();
    }
    if (before && m_currentStreakNumberOnBar) PunchScale(m_currentStreakNumberOnBar->Owner(), {0.5f, 0.5f}, 0.4f, 3, 0);
    if (!m_backgroundFillImage) return;
    float share = static_cast<float>(finalProgress) / static_cast<float>(std::max(m_ev->TiersCount(), 1));
    m_backgroundFillImage->SetFillAmount(finalProgress < 1 ? 0 : Lerp(m_backGroundFillAdditionalGap, 1.0f, share));
}

void WinStreakRefreshedBanner::UpdateStreakCounterOnBar(int streakValue) {
    if (!m_currentStreakNumberOnBar) return;
    m_currentStreakNumberOnBar->Owner()->SetActive(true);
    m_currentStreakNumberOnBar->SetText(std::to_string(streakValue) + "/" + std::to_string(m_ev->TiersCount()));
}

void WinStreakRefreshedBanner::ShowProgress(bool animated, float delaySeconds, double scrollingDelayMs) {
    auto fill = MakeFillModel(m_milestoneProgressionData, animated && ProgressFrom() != ProgressTo(), delaySeconds);
    m_fillSubscriptions.Clear();
    m_fillSubscriptions.Add(fill->OnAnimationStartedEvent.Subscribe(this, &WinStreakRefreshedBanner::OnFillStarted));
    m_fillSubscriptions.Add(fill->OnAnimationFinishedEvent.Subscribe(Action<bool>([self = Ref(this)](bool) {
        if (self) self->OnFillFinished();
    })));
    SetWinStreakBarModel(fill, scrollingDelayMs);
    if (m_winStreakEventManager->UseNewWinStreakBanner()) SetBannerData(ProgressTo(), ProgressFrom());
}

Ref<MilestoneProgressionBarModel> WinStreakRefreshedBanner::MakeFillModel(const ProgressionBarAnimatorData& data,
                                                                          bool animated, float delay) {
    return New<WinStreakRefreshedProgressionBarModel>(data, animated, m_winStreakEventManager, delay);
}

void WinStreakRefreshedBanner::SetWinStreakBarModel(const Ref<MilestoneProgressionBarModel>& fill,
                                                    double scrollingDelayMs) {
    constexpr int MIN_TIERS_TO_SHOW = 2;
    m_winStreakBarControl->SetModel(
        New<WinStreakRefreshedBarModel>(WinStreakRefreshedBarModel{m_ev, fill, scrollingDelayMs, MIN_TIERS_TO_SHOW}));
}

void WinStreakRefreshedBanner::OnFillStarted() {
    SetupParticles(/*animate=*/true);
    if (ProgressTo() != 0)
        audio::RadioChannel<WinstreakRadioSession::OnMeterIncrease>::Send();
    else
        audio::RadioChannel<WinstreakRadioSession::OnMeterReset>::Send();
}

// A warning shows the loss without recording it.
void WinStreakRefreshedBanner::OnFillFinished() {
    int streak = m_winStreakEventManager->CurrentStep();
    if (m_bannerLocation != Location::LossAversion && streak != m_winStreakEventManager->LastShownStreak())
        m_winStreakEventManager->SetLastShownStreak(streak);
    SetupParticles(/*animate=*/false);
    SetupVisuals(ProgressTo());
}

void WinStreakRefreshedBanner::SetupParticles(bool animate) {
    if (!m_fillParticlesIncrease || !m_fillParticlesDecrease) return;
    bool isRising = ProgressTo() > ProgressFrom();
    m_fillParticlesIncrease->SetActive(animate && isRising);
    m_fillParticlesDecrease->SetActive(animate && !isRising);
}

// --- The edition of the banner that counts the wins.

void WinStreakRefreshedBanner::SetBannerData(int current, int previous) {
    HandleBannerVisuals(previous, /*playAnims=*/false);
    if (m_consecutiveWinsStateSwitcher) m_consecutiveWinsStateSwitcher->ChangeState("ShowWinCount");
    m_numberOfWinsText->SetText(std::to_string(previous));
    UpdateStreakCounterOnBar(previous);
    if (current == previous) return HandleBannerVisuals(current, /*playAnims=*/true);
    m_winStreakCounter->PlayStreakTextAnimation(current, {this, &WinStreakRefreshedBanner::HandleBannerVisuals});
}

void WinStreakRefreshedBanner::HandleBannerVisuals(int currentStreak, bool playAnims) {
    auto* look = GetBannerData(currentStreak);
    if (!look) return;
    HandleBannerParticles(currentStreak, playAnims, *look);
    if (look->m_bannerMaterial && m_winStreakBannerImage) m_winStreakBannerImage->SetMaterial(look->m_bannerMaterial);
}

// --- What the handler asks.

void WinStreakRefreshedBanner::OpenInfoPopup() { m_winStreakEventManager->ShowInfoPopup(); }

Routine WinStreakRefreshedBanner::ShowEventInfo() {
    OpenInfoPopup();
    co_await Frames();
}

std::optional<int> WinStreakRefreshedBanner::TierToAdvanceTo() { return m_winStreakEventManager->CurrentStep(); }

bool WinStreakRefreshedBanner::NeedsTutorial() {
    return !m_winStreakEventManager->HasEventTutorialBeenShown(m_ev) && m_winStreakEventManager->CurrentStep() > 0;
}

void WinStreakRefreshedBanner::SetTutorialShown() {
    m_winStreakEventManager->SetEventTutorialShown(m_ev, /*shown=*/true);
}

// A loss is shown once, even if the player retries before the bar has fallen.
void WinStreakRefreshedBanner::OnPopupGone() {
    if (m_bannerLocation == Location::LevelFail && m_winStreakEventManager)
        m_winStreakEventManager->SetLastShownStreak(m_winStreakEventManager->CurrentStep());
    m_timerSubscription.Clear();
}

COMPONENT(WinStreakAnimatedIcon);
COMPONENT(WinStreakCounter);
COMPONENT(WinStreakRefreshedBanner);

}  // namespace game::events::winstreak
