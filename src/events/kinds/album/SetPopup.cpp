#include "events/kinds/album/SetPopup.h"

#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/AlbumAnalytics.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "events/kinds/album/RewardTip.h"
#include "events/kinds/album/SnapCards.h"
#include "events/kinds/album/SnapDetail.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "meta/shell/screen/LandingScreen.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/controls/ProgressBar.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::events::album {
namespace {

using records::AlbumAction;
using records::AlbumLocation;
using VisibilityEvent = shell::LandingScreen::LandingScreenVisibilityEvent;

constexpr float SLIDE_SECONDS = 0.25f, SLIDE_WAY = 2000, TOOLTIP_SECONDS = 3;

void VibrateLightly() { Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Light}); }

void InstallSetPopups(Container& c) { c.Single<NimbraAlbumSetPopupController>(); }

INSTALLER("App", InstallSetPopups);
COMPONENT(NimbraAlbumSetPopup);
COMPONENT(NimbraAlbumSetContentView);

}  // namespace

// --- NimbraAlbumSetPopupController

void NimbraAlbumSetPopupController::ShowSetPopup(int startSetIndex) {
    if (startSetIndex < 0 || startSetIndex >= m_models->GetSetCount()) return;  // The album may just have ended.
    auto original = m_contentProvider->GetSetPopup(m_contentProvider->GetContent(m_dataProvider->CurrentEvent()));
    m_popup = original ? m_popupService->ShowFromBundle<NimbraAlbumSetPopup>(original) : nullptr;
    if (!m_popup) return LogError("The album has no popup for its sets.");
    ShowSet(startSetIndex);
}

// The page still marks the cards that were new. The next time they are not new any more.
void NimbraAlbumSetPopupController::ShowSet(int setIndex) {
    auto album = m_dataProvider->CurrentEvent();
    auto page = m_popup ? m_models->BuildPage(setIndex) : nullptr;
    if (!page) return;
    m_albums->ClearSetUnseenContent(*album, setIndex);
    page->OnPrev = [this, setIndex] { ShowSet(m_models->PrevSetIndex(setIndex)); };
    page->OnNext = [this, setIndex] { ShowSet(m_models->NextSetIndex(setIndex)); };
    m_popup->SetModel(page);
    m_albums->ClearNewSnapIds(*album, m_models->GetSnapKeysForSet(setIndex));
    m_setShown(setIndex);
    m_analytics->SendAction(*album, {.Kind = AlbumAction::OpenSet,
                                     .Location = AlbumLocation::InSetName,
                                     .Additional = {{"album_set_id", std::to_string(setIndex)}}});
}

// --- NimbraAlbumSetContentView

void NimbraAlbumSetContentView::Describe(Fields& f) {
    STORED(m_titleText, m_setNumberText, m_snapContent, m_backgroundColorImage, m_titleBannerImage, m_progressBar,
           m_progressBarButton, m_rewardButton, m_rewardCompletedObject);
}

void NimbraAlbumSetContentView::OnModelUpdate(const Ref<NimbraAlbumSetPopupModel>& model) {
    ReleaseCards();
    m_titleText->SetText(model->SetTitle);
    m_setNumberText->SetArguments({{"currentSet", model->SetNumber}, {"totalSet", model->SetCount}});
    if (model->SetColor) {
        m_backgroundColorImage->SetTint(*model->SetColor);
        m_titleBannerImage->SetTint(*model->SetColor);
    }
    for (auto& snap : model->Snaps) {
        auto card = m_snapCards->Spawn(snap, m_snapContent);
        if (!card) break;
        snap->OnTap = [this, control = card->Root()->Find<NimbraAlbumSnapControl>()] { OnSnapTapped(control); };
        m_cards.push_back(card);
    }
    m_progressBar->Owner()->SetActive(!model->IsComplete());
    m_progressBar->ShowCount(model->CollectedCount, model->SnapsPerSet);
    m_rewardButton->Owner()->SetActive(!model->SetReward.empty());
    m_rewardCompletedObject->SetActive(!model->SetReward.empty() && model->IsComplete());
}

void NimbraAlbumSetContentView::OnDisabled() {
    ModelControlBase::OnDisabled();
    ReleaseCards();
}

void NimbraAlbumSetContentView::ReleaseCards() {
    for (auto& card : std::exchange(m_cards, {}))
        if (card) card->Release();
}

// --- NimbraAlbumSetPopup

void NimbraAlbumSetPopup::Describe(Fields& f) {
    PopupModelControlBase::Describe(f);
    STORED(m_contentViewA, m_contentViewB, m_tooltipKey, m_snapNotOwnedDescriptionTemplate);
    f.Operation("ShowPrevious", this, &NimbraAlbumSetPopup::ShowPrevious);
    f.Operation("ShowNext", this, &NimbraAlbumSetPopup::ShowNext);
}

void NimbraAlbumSetPopup::OnAwake() {
    for (auto& view : {m_contentViewA, m_contentViewB}) {
        view->OnSnapTapped = {this, &NimbraAlbumSetPopup::OnSnapTapped};
        view->RewardButton()->OnClick().Add(this, &NimbraAlbumSetPopup::ShowReward);
        view->ProgressBarButton()->OnClick().Add(this, &NimbraAlbumSetPopup::ShowProgressHelp);
    }
}

void NimbraAlbumSetPopup::OnModelUpdate(const Ref<NimbraAlbumSetPopupModel>& model) {
    m_snapDetail->CloseSnapDetail();
    if (m_activeView) return SlideToContentAsync(model).Forget();
    m_activeView = m_contentViewA;
    m_inactiveView = m_contentViewB;
    m_inactiveView->Owner()->SetActive(false);
    m_activeView->SetModel(model);
}

void NimbraAlbumSetPopup::ShowPrevious() {
    if (Model()) Turn(Model()->OnPrev, /*forward=*/false);
}

void NimbraAlbumSetPopup::ShowNext() {
    if (Model()) Turn(Model()->OnNext, /*forward=*/true);
}

void NimbraAlbumSetPopup::Turn(const Action<>& showPage, bool forward) {
    if (m_isSliding || !showPage) return;
    VibrateLightly();
    m_slidesForward = forward;
    auto show = showPage;  // The next page replaces the model that holds it.
    show();
}

Task<> NimbraAlbumSetPopup::SlideToContentAsync(Ref<NimbraAlbumSetPopupModel> model) {
    m_isSliding = true;
    std::swap(m_activeView, m_inactiveView);
    auto incoming = m_activeView->Owner(), outgoing = m_inactiveView->Owner();
    incoming->SetActive(true);
    m_activeView->SetModel(model);
    float rest = outgoing->Rect().AnchoredPosition().x, way = m_slidesForward ? SLIDE_WAY : -SLIDE_WAY;
    AnchoredXTo(outgoing, rest - way, SLIDE_SECONDS)->SetEase(Ease::OutCubic)->SetUnscaled();
    auto entering = AnchoredXTo(incoming, rest, SLIDE_SECONDS);
    entering->SetFrom(rest + way)->SetEase(Ease::OutCubic)->SetUnscaled();
    co_await entering->Done();
    if (!outgoing || outgoing->IsDestroying()) co_return;
    outgoing->SetActive(false);
    outgoing->Rect().SetAnchoredPosition({rest, outgoing->Rect().AnchoredPosition().y});
    m_isSliding = false;
}

void NimbraAlbumSetPopup::OnDragBegin(Pointer&) { m_swipe.Begin(); }

void NimbraAlbumSetPopup::OnDrag(Pointer& pointer) { m_swipe.Update(pointer); }

void NimbraAlbumSetPopup::OnDragEnd(Pointer& pointer) {
    if (!m_swipe.Update(pointer) || m_snapDetail->IsOpen()) return;
    if (m_swipe.Direction() < 0)
        ShowNext();
    else
        ShowPrevious();
}

void NimbraAlbumSetPopup::BackButtonPress() {
    if (m_snapDetail->IsOpen())
        m_snapDetail->CloseSnapDetail();
    else
        PopupModelControlBase::BackButtonPress();
}

void NimbraAlbumSetPopup::OnSnapTapped(const Ref<NimbraAlbumSnapControl>& card) {
    if (m_isSliding || m_swipe.IsSwiping()) return;
    VibrateLightly();
    card->ClearNewBadge();
    m_snapDetail->OpenSnapDetail(card->Owner(), Owner(), card->Model()->Owned, m_snapNotOwnedDescriptionTemplate);
    if (auto album = m_dataProvider->CurrentEvent())
        m_analytics->SendAction(*album, {.Kind = AlbumAction::OpenSnap,
                                         .Location = AlbumLocation::InSetName,
                                         .Additional = {{"album_set_id", std::to_string(Model()->SetNumber - 1)},
                                                        {"album_snap_id", card->Model()->SnapId}}});
}

void NimbraAlbumSetPopup::ShowReward() {
    if (!m_isSliding) CloseLater(ShowRewardTip(m_activeView->RewardButton()->Owner(), Model()->SetReward));
}

void NimbraAlbumSetPopup::ShowProgressHelp() {
    if (m_isSliding) return;
    auto tooltip = ui::PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>(Owner()->Name());
    if (!tooltip) return;
    tooltip->SetText(ui::Localizer::Localize(m_tooltipKey.Value));
    tooltip->Owner()->SetPosition(m_activeView->ProgressBarButton()->Owner()->Position());
    CloseLater(tooltip);
}

void NimbraAlbumSetPopup::CloseLater(const Ref<ui::ToolTip>& tooltip) {
    if (tooltip) CallAfter(TOOLTIP_SECONDS, Action<>(tooltip, &ui::ToolTip::Close), tooltip->Owner());
}

// The home screen shows through the popup while that fades, so it is hidden only in between.
void NimbraAlbumSetPopup::OnAppeared() {
    PopupModelControlBase::OnAppeared();
    Signals::Send(VisibilityEvent{.Visible = false});
}

void NimbraAlbumSetPopup::OnDisappearing() {
    PopupModelControlBase::OnDisappearing();
    Signals::Send(VisibilityEvent{.Visible = true});
}

void NimbraAlbumSetPopup::OnDisappeared() {
    m_snapDetail->DestroyOverlay();
    PopupModelControlBase::OnDisappeared();
}

}  // namespace game::events::album
