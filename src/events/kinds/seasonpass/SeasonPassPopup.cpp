#include "events/kinds/seasonpass/SeasonPassPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/seasonpass/SeasonPassAllClaimPopup.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/kinds/seasonpass/SeasonPassInfo.h"
#include "events/kinds/seasonpass/SeasonPassSignals.h"
#include "events/kinds/seasonpass/SeasonPassTrackViews.h"
#include "events/kinds/seasonpass/SeasonPassTutorial.h"
#include "events/ui/EventPopupWidgets.h"
#include "events/ui/PassPurchase.h"
#include "events/ui/PassSounds.h"
#include "events/ui/PassTierSide.h"
#include "events/ui/ProgressContainer.h"
#include "events/ui/RewardLayout.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/LifeManager.h"
#include "meta/offers/OfferManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events::seasonpass {

using runtime::Show;

void SeasonPassPopup::Describe(Fields& f) {
    SinglePlayerTierEventPopup::Describe(f);
    STORED(m_mainPopup, m_rewardContainer, m_vipParticles, m_purchaseCelebrationParticles, m_raycastTarget,
           m_rewardTemplate, m_scrollRect, m_rewardAnimation, m_getPassBtn, m_tutorial, m_endWithPurchase);
    STORED(m_popupSwapButton, m_doublerItem, m_doublerTimer, m_claimAllPopup, m_passPurchaseAnimationPopup,
           m_doublerInfoPopup, m_customFinaleInfoPopup);
    f.Operation("OnClickBuyPass", this, &SeasonPassPopup::OnClickBuyPass);
    f.Operation("OnDoublerClick", this, &SeasonPassPopup::OnDoublerClick);
}

Ref<SeasonPassEvent> SeasonPassPopup::Pass() { return TierEvent().As<SeasonPassEvent>(); }

// --- Opening

void SeasonPassPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    m_eventReference = ev;
    m_onCloseCallback = std::move(onCloseCallback);
    auto pass = Pass();
    if (!pass) return CloseImmediate();
    if (m_eventManager->HasEventEnded(pass)) {
        ShowEnd();
        return CloseImmediate();
    }
    BuildTrack();
    if (SeasonPassInfo::GetTutorial(*m_userData, pass->Id())) return Begin();
    StartRoutine(ShowNewPass());
}

// The explanation comes first. Then the whole track passes by once, and the tutorial points at the first gift. The back
// key leaves it for good.
Routine SeasonPassPopup::ShowNewPass() {
    m_isTutorialPlaying = true;
    Show(m_closeButton, false);
    if (auto info = ShowInfogram()) {
        Show(m_mainPopup, false);
        while (info && !info->IsDissappearing() && !info->IsClosed()) co_await Frames();
        Show(m_mainPopup, true);
        ReAppear();
    }
    SetBonusIcon(Pass());
    InitProgressVisualisation(GetProgress());
    UpdateTimer(/*animateClock=*/true);
    m_scrollRect->ScrollTo(m_rows.back()->Owner());
    co_await Seconds(0.5f);
    co_await ScrollTo(0, 2);
    bool isManual = Pass()->manualClaiming;
    if (!isManual && HasGift(0, Side::Free)) Row(0)->SetClaimable(Side::Free, true);
    if (m_tutorial) co_await m_tutorial->Explain(Row(0));
    if (!isManual && !Pass()->PassPurchased()) ShowPurchasePopup(/*forcedOpen=*/true);
    while (ui::PopupHost::IsPopupOpen<PassPurchasePopup>()) co_await Frames();
    Show(m_closeButton, true);
    m_isTutorialPlaying = false;
    if (auto pass = Pass()) SeasonPassInfo::SetInfoTutorial(*m_userData, pass->Id(), /*isShown=*/true);
    Begin();
}

void SeasonPassPopup::Begin() {
    m_scrollRect->ScrollTo(Row(std::max(Pass()->GetLastCompletedTier(LastShownScore()), 0))->Owner());
    RaiseSequenceEnd.Add(this, &SeasonPassPopup::OnSequenceEnd);
    RaiseFinishedEvent.Add(this, &SeasonPassPopup::SetEndedState);
    SinglePlayerTierEventPopup::Setup(m_eventReference, std::move(m_onCloseCallback));
    OnPassBought();
}

void SeasonPassPopup::BuildTrack() {
    auto pass = Pass();
    m_eventRewardService->GrantRewardsIfAvailable(pass);  // The first gift of a season that has begun offline.
    for (int i = 0; pass->HasTier(i); ++i) {
        auto row = Instantiate(m_rewardTemplate, m_rewardContainer, m_diContainer);
        row->Setup(*pass, i, {this, &SeasonPassPopup::Claim}, {this, &SeasonPassPopup::OnClickBuyPass});
        m_rows.push_back(row);
        m_tiers.push_back(row);
    }
    ShowAvatars(*Owner());
    AddChallenge();
    m_scrollRect->OnScrolled().Add([this](Vec2) { ShowRowsInView(); });
    ShowRowsInView();
    RefreshPassState();
    Show(m_raycastTarget, false);
    Signals::Connect<PassBought>(this, &SeasonPassPopup::OnPassBought);
}

Ref<skins::SeasonPassBundlesOverrides> SeasonPassPopup::Templates() {
    auto skin = m_eventManager->GetEventSkin(Pass());
    if (!skin || !skin->TemplatePaths)
        LogError("The season pass " + m_eventReference->Id() + " has no template paths.");
    return skin ? skin->TemplatePaths : nullptr;
}

Ref<Event> SeasonPassPopup::OpenChallenge() {
    auto challenge = m_eventManager->GetEventById(Pass()->challengeEventId);
    return challenge && !challenge->ChallengeLocked() ? challenge : nullptr;
}

// The home screen introduces the challenge first.
void SeasonPassPopup::SetupSwapButton() {
    auto challenge = OpenChallenge();
    bool isKnown = challenge && m_eventManager->HasEventInfoBeenShown(challenge);
    if (m_popupSwapButton)
        m_popupSwapButton->Setup(isKnown && !m_eventManager->HasEventEnded(Pass()) ? challenge : nullptr);
}

// The challenge waits below the last tier.
void SeasonPassPopup::AddChallenge() {
    auto pass = Pass();
    auto challenge = m_eventManager->GetEventById(pass->challengeEventId);
    SetupSwapButton();
    auto templates = challenge ? Templates() : nullptr;
    if (!templates) return;
    auto& original = m_dataProvider->BankEnabled() ? templates->SeasonPassRewardChallengeWithBank
                                                   : templates->SeasonPassRewardChallengeNoBank;
    if (!original) return;
    m_rewardChallengeBanner =
        Instantiate(original, m_rewardContainer, m_diContainer)->Find<SeasonPassRewardChallenge>();
    m_rewardChallengeBanner->Setup(pass, LastShownScore() >= pass->GetMaxScore());
    m_rewardChallengeBanner->SetUnlockedButtonAction([this] {
        SetupSwapButton();  // The server may have opened the challenge only now.
        if (m_popupSwapButton && m_popupSwapButton->Owner()->IsActiveSelf())
            m_popupSwapButton->SwitchPopup();
        else
            Close();
    });
    m_rewardChallengeBanner->SetLockedButtonAction([this] {
        if (m_dataProvider->BankEnabled()) m_rewardChallengeBanner->ShowInfogram(m_customFinaleInfoPopup);
    });
}

void SeasonPassPopup::OnInfoButtonClicked() { ShowInfogram(); }

Ref<ui::Popup> SeasonPassPopup::ShowInfogram() {
    auto info = ShowCustomInfoPopup();
    if (info) ShowAvatars(*info->Owner());
    return info;
}

void SeasonPassPopup::ShowAvatars(Entity& screen) {
    if (auto avatars = screen.FindInChildren<SeasonPassAvatarsContainer>(Include::Inactive))
        avatars->SetupAvatarsContainer(Pass()->Rewards(), Pass()->PaidRewards());
}

// --- Progress

void SeasonPassPopup::SetTierProgress(int index) {
    SinglePlayerTierEventPopup::SetTierProgress(index);
    for (int i = 0; i <= index && i < std::ssize(m_rows); ++i) RefreshGifts(i);
    if (index + 1 < std::ssize(m_rows)) Row(index + 1)->SetLockBar(true);
}

Routine SeasonPassPopup::Advance(int index) {
    auto& shown = m_dataProvider->Container;
    bool isSkipped = false;
    Show(m_raycastTarget, true);
    if (m_rewardAnimation && !shown.RewardAnimationShown()) {
        shown.SetRewardAnimationShown(true);
        PassSounds::StartAnim();
        co_await m_rewardAnimation->AnimateReward(/*spJustUnlocked=*/false);
        isSkipped = m_rewardAnimation->WasSkipped();
    }
    if (!isSkipped) {
        StartRoutine(ScrollTo(index, 0.4f));
        co_await SinglePlayerTierEventPopup::Advance(index);
        isSkipped = Row(index)->WasSkipped();
    }
    Show(m_raycastTarget, false);

    // A skip ends the replay, and then the pass is not offered either.
    auto pass = Pass();
    int last = isSkipped ? pass->GetCurrentTier() - 1 : index;
    if (isSkipped) m_sequenceInProgress = false;
    if (isSkipped && !pass->manualClaiming)
        for (int tier = index; tier <= last; ++tier) ClaimReward(tier, {});
    SetTierProgress(last);
    if (!pass->manualClaiming) co_await Row(last)->UntilTaken();
    if (isSkipped) m_scrollRect->ScrollTo(Row(last)->Owner());
    if (isSkipped && last + 1 == std::ssize(m_rows)) SetCompletedState();
    bool isPromoted = !pass->PassPurchased() && std::ranges::count(pass->promoteSeasonPassOnTiers, index + 1) > 0;
    m_triggerSeasonPassPromotion = !isSkipped && (m_triggerSeasonPassPromotion || isPromoted);
    if (m_rewardChallengeBanner && last + 1 == std::ssize(m_rows))
        m_rewardChallengeBanner->Setup(pass, /*challengeUnlocked=*/true);
}

void SeasonPassPopup::OnSequenceEnd() {
    auto pass = Pass();
    if (!pass) return;
    if (auto progress = GetProgress(); progress.NextReward) InitProgressVisualisation(progress);
    RefreshPassState();
    if (std::exchange(m_triggerSeasonPassPromotion, false) && !pass->PassPurchased() &&
        !m_eventManager->HasEventEnded(pass))
        ShowPurchasePopup(/*forcedOpen=*/true);
}

void SeasonPassPopup::SetCompletedState() {
    Show(m_completedContainer, true);
    Show(m_progressContainer, false);
    SetLastShownScore(Pass()->score);
}

void SeasonPassPopup::SetEndedState() {
    SinglePlayerTierEventPopup::SetEndedState();
    SetupSwapButton();
    Show(m_getPassBtn, false);
    m_popupService->CloseIfVisible<PassPurchasePopup>();
}

void SeasonPassPopup::UpdateTimer(bool animateClock) {
    SinglePlayerTierEventPopup::UpdateTimer(animateClock);
    double left = m_passDoublerService->GetDoublerTimeLeft();
    Show(m_doublerItem, left > 0);
    if (m_doublerTimer && left > 0) m_doublerTimer->UpdateTimer(left, animateClock, /*showFinished=*/false);
}

void SeasonPassPopup::OnDoublerClick() {
    if (m_doublerInfoPopup) m_popupService->ShowFromBundle<ui::Popup>(m_doublerInfoPopup);
}

// --- The gifts

// The bundle decides, because the record of a tier may be older than its claim.
bool SeasonPassPopup::HasGift(int index, Side side) {
    auto id = EventManager::GetEventRewardBundleId(*Pass(), index, /*premium=*/side == Side::Paid);
    return static_cast<bool>(m_rewardManager->GetExistingRewardBundle(id));
}

bool SeasonPassPopup::IsGoldenTrackOpen() {
    auto pass = Pass();
    return pass->PassPurchased() && SeasonPassInfo::GetPremiumCollected(*m_userData, pass->Id());
}

void SeasonPassPopup::RefreshGifts(int index) {
    auto& row = Row(index);
    for (auto side : {Side::Free, Side::Paid}) {
        if (side == Side::Paid && !IsGoldenTrackOpen()) continue;
        if (HasGift(index, side))
            row->SetClaimable(side, !m_isTutorialPlaying);
        else
            row->SetCollected(side);
    }
}

// A new avatar is what others will see.
void SeasonPassPopup::Claim(int index, Side side) {
    auto pass = Pass();
    m_eventRewardService->ClaimReward(pass, index, {}, /*premium=*/side == Side::Paid);
    if (side == Side::Free && pass->manualClaiming) PromotePass();
}

// Only without manual claiming. Nothing is shown here, because the tier itself has shown its gifts.
void SeasonPassPopup::ClaimReward(int rewardIndex, Action<> callback) {
    auto pass = Pass();
    if (rewardIndex == COMPLETION_REWARD) {
        if (m_rewardManager->GetExistingRewardBundle(m_eventManager->GetEventExtraBundleId(*pass))) Conclude();
    } else {
        m_eventRewardService->ClaimReward(pass, rewardIndex, {}, /*premium=*/false);
        if (IsGoldenTrackOpen()) m_eventRewardService->ClaimReward(pass, rewardIndex, {}, /*premium=*/true);
    }
    if (callback) callback();
}

void SeasonPassPopup::ClaimOnClose() {
    auto pass = Pass();
    auto bundles = m_eventRewardService->GetAllRewardsForEvent(pass, /*includeEmpty=*/false);
    if (!bundles.empty() && pass->HasTier(bundles.front()->Index()))
        Row(bundles.front()->Index())->Free()->FlyRewards();
    for (auto& bundle : bundles) m_eventRewardService->ClaimReward(pass, bundle, {});
}

// The golden track is offered once, after the first gift.
void SeasonPassPopup::PromotePass() {
    auto pass = Pass();
    bool isPromoted = pass->PassPurchased() || SeasonPassInfo::IsSeasonPassBeenPromoted(*m_userData, pass->Id());
    if (!isPromoted && !m_eventManager->HasEventEnded(pass)) ShowPurchasePopup(/*forcedOpen=*/true);
}

// --- The pass

void SeasonPassPopup::RefreshPassState() {
    auto pass = Pass();
    bool isOpen = IsGoldenTrackOpen();
    Show(m_getPassBtn, !pass->PassPurchased() && !m_eventManager->HasEventEnded(pass));
    Show(m_messageEnd, !pass->PassPurchased());
    Show(m_endWithPurchase, pass->PassPurchased());
    Show(m_vipParticles, isOpen);
    for (auto& row : m_rows) row->SetLock(!isOpen);
}

void SeasonPassPopup::OnClickBuyPass() {
    auto pass = Pass();
    if (m_sequenceInProgress || m_isTutorialPlaying || !pass || pass->PassPurchased()) return;
    if (!m_eventManager->HasEventEnded(pass)) ShowPurchasePopup(/*forcedOpen=*/false);
}

void SeasonPassPopup::ShowPurchasePopup(bool forcedOpen) {
    auto pass = Pass();
    SeasonPassInfo::SetSeasonPassBeenPromoted(*m_userData, pass->Id());
    auto templates = Templates();
    auto popup =
        templates ? m_popupService->ShowFromBundle<PassPurchasePopup>(templates->SeasonPassPurchasePopup) : nullptr;
    if (!popup) return;
    popup->Sell(pass, {.onPurchased = {this, &SeasonPassPopup::OnPassBought}});
    auto& discount = m_gameParameters->Data()->passDiscount;
    auto cheaper = discount ? pass->DiscountProduct(discount->eligibleForDiscountAfterStartTime) : "";
    Signals::Send(offers::OfferOpenedEvent{.ProductId = cheaper.empty() ? pass->PassProduct() : cheaper,
                                           .LandingScreen = "main_screen",
                                           .OfferType = "season_pass",
                                           .AutoTriggered = forcedOpen,
                                           .TriggerType = "event"});
}

// Several ways lead here, also the next opening after a purchase elsewhere. The locks open once.
void SeasonPassPopup::OnPassBought() {
    auto pass = Pass();
    if (!pass || !pass->PassPurchased() || m_isUnlocking || IsDissappearing() || IsClosed()) return;
    if (SeasonPassInfo::GetPremiumCollected(*m_userData, pass->Id())) return;
    m_isUnlocking = true;
    StartRoutine(UnlockGoldenTrack());
}

Routine SeasonPassPopup::UnlockGoldenTrack() {
    struct Release {  // Whatever happens, the popup can be closed afterwards.
        Ref<SeasonPassPopup> popup;

        ~Release() {
            if (!popup) return;
            popup->m_isUnlocking = false;
            popup->SetClosable(true);
        }
    } release{Ref(this)};

    while (m_isTutorialPlaying || m_sequenceInProgress || IsAppearing()) co_await Frames();
    SetClosable(false);
    Show(m_getPassBtn, false);
    m_lifeManager->SeasonPassActivated();
    while (ui::PopupHost::IsPopupOpen<PassPurchasePopup>()) co_await Frames();
    if (m_passPurchaseAnimationPopup) {
        auto celebration = m_popupService->ShowFromBundle<ui::Popup>(m_passPurchaseAnimationPopup);
        while (celebration && !celebration->IsClosed()) co_await Frames();
    }
    co_await Seconds(0.3f);
    Show(m_purchaseCelebrationParticles, true);
    if (m_rewardAnimation) co_await m_rewardAnimation->AnimateReward(/*spJustUnlocked=*/true);
    co_await OpenLocks();
    SeasonPassInfo::SetPremiumCollected(*m_userData, Pass()->Id());
    RefreshPassState();
    auto all =
        Pass()->manualClaiming ? nullptr : m_popupService->ShowFromBundle<SeasonPassAllClaimPopup>(m_claimAllPopup);
    if (all) all->Setup(Pass(), {}, {});
    while (all && !all->IsClosed()) co_await Frames();
    for (int i = 0, reached = Pass()->GetCurrentTier(); i < reached; ++i) RefreshGifts(i);
}

// Those in view open one after another.
Routine SeasonPassPopup::OpenLocks() {
    constexpr float BETWEEN_ROWS = 0.1f, LAST_LOCK_SECONDS = 2;
    for (auto& row : m_rows) {
        if (!row->IsShown()) {
            row->SetLock(false);
            continue;
        }
        StartRoutine(row->OpenLock());
        co_await Seconds(BETWEEN_ROWS);
    }
    co_await Seconds(LAST_LOCK_SECONDS);
}

// --- Closing

void SeasonPassPopup::Close() {
    if (m_isUnlocking || IsDissappearing() || IsClosed()) return;
    bool leavesTutorial = std::exchange(m_isTutorialPlaying, false);
    if (leavesTutorial) StopAllRoutines();
    if (auto pass = Pass()) {
        if (leavesTutorial) SeasonPassInfo::SetInfoTutorial(*m_userData, pass->Id(), /*isShown=*/true);
        if (!pass->manualClaiming) ClaimOnClose();
        SetLastShownScore(pass->score);
        SeasonPassInfo::SetTier(*m_userData, pass->Id(), pass->GetCurrentTier() - 1);
        auto challenge = OpenChallenge();
        bool hasFinale = challenge && !challenge->RewardsClaimed();  // Its end comes first, and the banner plays it.
        if (m_eventManager->HasEventEnded(pass) && !hasFinale)
            ShowEnd();
        else
            m_onCloseCallback = [callback = m_onCloseCallback] { StartReveal::Send(callback); };
    }
    EventPopup::Close();
}

// What waits is offered in one popup. Then the last pieces of the home screen wake up, and the pass is over.
void SeasonPassPopup::ShowEnd() {
    auto pass = Pass();
    auto finish = [id = pass->Id(), hub = Ref<EventManager>(m_eventManager),
                   callback = std::exchange(m_onCloseCallback, {})] {
        StartReveal::Send([=] {
            if (auto ended = hub->GetEventById(id); ended && !ended->RewardsClaimed())
                hub->ClaimAndEndEvent(ended, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
            if (callback && !callback.Dead()) callback();
        });
    };
    auto popup = m_popupService->ShowFromBundle<SeasonPassAllClaimPopup>(m_claimAllPopup);
    SeasonPassInfo::Delete(*m_userData, pass->Id());
    if (popup)
        popup->Setup(pass, {}, finish);
    else
        finish();
}

// --- Scrolling

// A touch ends the movement at once.
Routine SeasonPassPopup::ScrollTo(int index, float seconds) {
    auto& content = m_scrollRect->Content()->Rect();
    Vec2 from = content.AnchoredPosition();
    m_scrollRect->ScrollTo(Row(index)->Owner());
    Vec2 to = content.AnchoredPosition();
    for (float done = 0; done < 1 && !data::InputBridge::AnyKeyOrTouchHeld(); done += Time::Delta() / seconds) {
        content.SetAnchoredPosition(from + (to - from) * (done * done * (3 - 2 * done)));
        co_await Frames();
    }
    content.SetAnchoredPosition(to);
}

void SeasonPassPopup::ShowRowsInView() {
    float height = m_rewardTemplate->Owner()->Rect().SizeDelta().y;
    float top = m_scrollRect->Content()->Rect().AnchoredPosition().y, view = m_scrollRect->Viewport()->Rect().Size().y;
    auto first = static_cast<int>(top / height) - 1, last = static_cast<int>((top + view) / height) + 1;
    for (int i = 0; i < std::ssize(m_rows); ++i) Row(i)->SetShown(i >= first && i <= last);
}

// --- Previews

bool SeasonPassPopup::ShowPopupPreview(int state) { return state == 0; }

COMPONENT(SeasonPassPopup);

}  // namespace game::events::seasonpass
