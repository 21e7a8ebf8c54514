/*
 * Sells the golden side of the pass and, once it is bought, opens its locks on the track. Two
 * facts are kept apart: nimbraPassPurchased says that the pass is paid for, VipBundleProcessed
 * that the locks have been opened for the player. CheckForPurchase looks for the first without the
 * second and starts the celebration, which ends by setting the second. Setup has to run first, as
 * it supplies the event id, the track and the test for a busy track. At the end, the pass is also
 * linked to the general offers by a handler and a banner.
 */
#include "events/kinds/nimbrapass/NimbraPassVipPurchaseView.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassTrack.h"
#include "events/ui/PassOffer.h"
#include "events/ui/PassPurchase.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/LifeManager.h"
#include "meta/offers/OfferManager.h"
#include "shared/contracts/IPopupService.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/NimbraPassContent.h"

namespace game::events::nimbrapass {

using runtime::Show;

constexpr const char* OFFER_TYPE = "nimbra_pass";

void NimbraPassVipPurchaseView::Describe(Fields& f) {
    STORED(m_getPassBtn, m_vipHeaderButton, m_passActiveIndicator, m_vipParticles, m_purchaseCelebrationParticles,
           m_vipTicketOverlay, m_vipTicketAnimation);
}

void NimbraPassVipPurchaseView::Setup(const std::string& eventId, const Ref<NimbraPassTrack>& track,
                                      Func<bool> isTrackBusy) {
    m_eventId = eventId;
    m_track = track;
    m_isTrackBusy = std::move(isTrackBusy);
    for (auto& button : {m_getPassBtn, m_vipHeaderButton})
        button->OnClick().Add(this, &NimbraPassVipPurchaseView::OnClickBuyPass);
    Signals::Connect<PassBought>(this, &NimbraPassVipPurchaseView::CheckForPurchase);
    Refresh();
    // This comes after Refresh, so the celebration starts from the look of a closed pass.
    CheckForPurchase();  // The pass may have been bought elsewhere.
}

void NimbraPassVipPurchaseView::Refresh() {
    auto pass = m_dataProvider->Find(m_eventId);
    bool isOpen = m_dataProvider->Container.VipBundleProcessed();
    // Between payment and the opening of the locks the button stays visible, because the
    // celebration turns it into the indicator. CanBeSold keeps it from selling again meanwhile.
    Show(m_getPassBtn, !isOpen && pass && !m_eventManager->HasEventEnded(pass));
    Show(m_passActiveIndicator, isOpen);
    Show(m_vipParticles, isOpen);
}

// --- the offer

bool NimbraPassVipPurchaseView::CanBeSold() {
    auto pass = m_dataProvider->Find(m_eventId);
    return pass && !pass->nimbraPassPurchased && !m_eventManager->HasEventEnded(pass) && !m_isTrackBusy();
}

void NimbraPassVipPurchaseView::OnClickBuyPass() {
    if (CanBeSold()) ShowVipPurchasePopup(/*forcedOpen=*/false);
}

void NimbraPassVipPurchaseView::Promote() {
    // The flag is set before the wait, so further calls during the delay start no second
    // promotion.
    if (!std::exchange(m_vipPromotionShown, true)) PromoteAsync().Forget();
}

Task<> NimbraPassVipPurchaseView::PromoteAsync() {
    co_await Delay(0.5f, DestroyToken());
    // Asked again after the delay, since the pass may have been bought, the event ended or the
    // track become busy.
    if (CanBeSold()) ShowVipPurchasePopup(/*forcedOpen=*/true);
}

void NimbraPassVipPurchaseView::ShowVipPurchasePopup(bool forcedOpen) {
    // Also set when the player opens the offer by hand, so that a later Promote does not bring it
    // up again.
    m_vipPromotionShown = true;
    auto pass = m_dataProvider->Find(m_eventId);
    auto content = m_dataProvider->Content();
    auto popup =
        content ? m_popupService->ShowFromBundle<PassPurchasePopup>(content->NimbraPassPurchasePopup) : nullptr;
    // Without content or popup nothing was shown, so no opened offer is reported. The pass itself
    // is not tested here: callers must have asked CanBeSold just before.
    if (!popup) return;
    popup->Sell(pass,
                {.onPurchased = {this, &NimbraPassVipPurchaseView::CheckForPurchase}, .landingScreen = OFFER_TYPE});
    Signals::Send(offers::OfferOpenedEvent{.ProductId = pass->nimbraPassProduct,
                                           .LandingScreen = OFFER_TYPE,
                                           .OfferType = OFFER_TYPE,
                                           .AutoTriggered = forcedOpen,
                                           .TriggerType = "event",
                                           .TriggerValue = m_eventId});
}

// --- the purchase

void NimbraPassVipPurchaseView::CheckForPurchase() {
    auto pass = m_dataProvider->Find(m_eventId);
    if (!pass || !pass->nimbraPassPurchased || m_dataProvider->Container.VipBundleProcessed()) return;
    // Setup, the PassBought signal and the popup's callback can all report the same purchase; the
    // first one starts the celebration and the others find the flag set.
    if (!std::exchange(m_isUnlocking, true)) CelebrateAsync().Forget();
}

// If the game ends before the locks are open, the next opening of the track begins here again.
Task<> NimbraPassVipPurchaseView::CelebrateAsync() {
    auto ct = DestroyToken();
    auto unlocking = UnlockAsync(ct);
    // A failure in the show must not keep a paid pass locked, so it is held back until the state
    // has been saved and the track refreshed. Cancellation is the exception: it leaves before
    // VipBundleProcessed is set, so the celebration can be repeated.
    co_await Settled(unlocking);
    ct.ThrowIfCancelled();
    m_isUnlocking = false;
    m_dataProvider->Container.SetVipBundleProcessed(true);
    Refresh();
    // This makes the golden gifts claimable: the tiers read VipBundleProcessed, so it has to be
    // set by now.
    if (auto pass = m_dataProvider->Find(m_eventId)) m_track->Refresh(pass->score);
    unlocking.Result();  // Throws its failure, which is then logged.
}

Task<> NimbraPassVipPurchaseView::UnlockAsync(CancelToken ct) {
    m_lifeManager->SeasonPassActivated();
    // The purchase is usually reported while its popup still covers the track, so the show waits
    // for that to close and for the track to come to rest.
    co_await WaitUntil([this] { return !m_isTrackBusy() && !ui::PopupHost::IsPopupOpen<PassPurchasePopup>(); }, ct);
    co_await Delay(0.5f, ct);
    co_await PlayVipTicketAnimationAsync(ct);
    Show(m_purchaseCelebrationParticles, true);
    co_await Delay(0.2f, ct);
    co_await WhenAll(std::vector{TurnButtonIntoIndicatorAsync(ct), OpenLocksAsync(ct)});
}

Task<> NimbraPassVipPurchaseView::PlayVipTicketAnimationAsync(CancelToken ct) {
    m_vipTicketOverlay->SetActive(true);
    auto animation = m_vipTicketAnimation->Set("BigScale");
    // An animation that is stopped before its end also ends the wait; otherwise the overlay would
    // stay up.
    co_await WaitUntil([animation] { return animation->IsComplete() || !animation->IsPlaying(); }, ct);
    m_vipTicketOverlay->SetActive(false);
}

// Those in view open one after another, and the others together.
Task<> NimbraPassVipPurchaseView::OpenLocksAsync(CancelToken ct) {
    constexpr float BETWEEN_LOCKS = 0.35f, LAST_LOCK_SECONDS = 1.8f;
    std::vector<Ref<NimbraPassTierItem>> hidden;
    for (int i = 0; i < m_track->Count(); ++i) {
        auto tier = m_track->Tier(i);
        // Tested anew for each tier, after the delay of the one before, so a track that moves
        // meanwhile is judged by where it is now.
        if (!m_track->IsInView(tier->Owner())) {
            hidden.push_back(tier);
            continue;
        }
        // The routine runs on the tier and is not awaited, so one lock may still be opening when
        // the next begins.
        tier->StartRoutine(tier->OpenVipLock());
        co_await Delay(BETWEEN_LOCKS, ct);
    }
    for (auto& tier : hidden) tier->StartRoutine(tier->OpenVipLock());
    // Gives the locks started last time to open before the track is refreshed. With three tiers in
    // view the whole takes 3 * 0.35 + 1.8 = 2.85 seconds.
    co_await Delay(LAST_LOCK_SECONDS, ct);
}

Task<> NimbraPassVipPurchaseView::TurnButtonIntoIndicatorAsync(CancelToken ct) {
    constexpr float OUT_SECONDS = 0.2f, IN_SECONDS = 0.3f;
    auto button = m_getPassBtn->Owner();
    ScaleTo(button, 0, OUT_SECONDS)->SetEase(Ease::InBack);
    co_await Delay(OUT_SECONDS, ct);
    button->SetActive(false);
    // The scale is restored once the button is hidden, or it would be invisible if it were ever
    // shown again.
    button->SetLocalScale(1);
    m_passActiveIndicator->SetActive(true);
    // Grows from zero, slightly past full size and back.
    ScaleTo(m_passActiveIndicator, 1, IN_SECONDS)->SetFrom({})->SetEase(Ease::OutBack);
    co_await Delay(IN_SECONDS, ct);
}

COMPONENT(NimbraPassVipPurchaseView);

// --- among the offers

namespace {

class NimbraPassOfferHandler : public PassOfferHandler {
public:
    NimbraPassOfferHandler() : PassOfferHandler({"nimbra_pass", "nimbra-pass", "nimbrapass"}) {}

    Ref<Entity> BannerTemplate() override { return Assets::Get<Entity>("events/nimbrapass/OfferBanner"); }

protected:
    Ref<SinglePlayerTierEvent> CurrentPass() override { return m_eventManager->GetCurrentEvent<NimbraPassEvent>(); }
};

class NimbraPassOfferBanner : public PassOfferBanner {
protected:
    Ref<SinglePlayerTierEvent> CurrentPass() override { return m_eventManager->GetCurrentEvent<NimbraPassEvent>(); }

    Ref<Entity> PurchasePopupOf(const skins::EventSkin& skin) override {
        // A skin without content for this pass yields no popup.
        return skin.NimbraPassContent ? skin.NimbraPassContent->NimbraPassPurchasePopup : nullptr;
    }
};

COMPONENT(NimbraPassOfferBanner);

// Registers the handler under the interface, as this class cannot be named outside this file.
void InstallNimbraPassOffer(Container& c) { c.Single<NimbraPassOfferHandler, contracts::IEventOfferHandler>(); }

INSTALLER("App", InstallNimbraPassOffer);

}  // namespace
}  // namespace game::events::nimbrapass
