#include "events/kinds/album/AlbumTab.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "events/hub/EventManager.h"
#include "events/kinds/album/AlbumAnalytics.h"
#include "events/kinds/album/AlbumSignals.h"
#include "events/kinds/album/BigRewardChest.h"
#include "events/kinds/album/GrandPrizeView.h"
#include "events/kinds/album/NimbraAlbumTimerAsync.h"
#include "events/kinds/album/RewardTip.h"
#include "events/kinds/album/SetPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/controls/NotificationBadgeControl.h"
#include "shared/ui/controls/ProgressBar.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"

namespace game::events::album {
namespace {

using ui::MetaNavigationState;

void InstallAlbumTab(Container& c) { c.Single<NimbraAlbumNavigationTabController, INimbraAlbumTab>().AtStart(); }

INSTALLER("App", InstallAlbumTab);
COMPONENT(NimbraAlbumNavigationTabView);
COMPONENT(NimbraAlbumNavigationTabMain);
COMPONENT(NimbraAlbumSetTabItem);
COMPONENT(NimbraAlbumTotalProgressBar);

}  // namespace

// --- what the page shows

void NimbraAlbumNavigationTabController::Initialize() {
    m_eventManager->OnEventAdded(records::EventType::NimbraAlbum, [this](const Ref<Event>&) { UpdateTab(); });
    MetaNavigationState::OnScreenChanged().Add(this, &NimbraAlbumNavigationTabController::OnMetaScreenChanged);
}

void NimbraAlbumNavigationTabController::SetView(const Ref<NimbraAlbumNavigationTabView>& view) {
    m_view = view;
    if (m_view) UpdateTab();
}

void NimbraAlbumNavigationTabController::UpdateTab() {
    if (!m_view) return;
    auto album = m_dataProvider->CurrentEvent();
    if (ShouldShowPreview(album)) return m_view->ShowPreview();
    if (m_view->IsMainShown()) return;
    m_view->ShowMain(m_contentProvider->GetNavigationTabMainTemplate(m_contentProvider->GetContent(album)));
    if (MetaNavigationState::IsOnAlbumScreen()) SendOpenAlbumAnalytics();
}

bool NimbraAlbumNavigationTabController::ShouldShowPreview(const Ref<NimbraAlbumEvent>& evt) {
    if (!evt) return true;
    if (m_eventManager->HasEventEnded(evt) && !m_gracePeriod->IsActive() && m_endPopupSeen->HasBeenSeen(evt->Id()))
        return true;
    auto content = m_contentProvider->GetContent(evt);
    return !evt->IsPlayerEligible() || !content || !m_contentProvider->GetNavigationTabMainTemplate(content);
}

void NimbraAlbumNavigationTabController::OnMetaScreenChanged(int screenIndex) {
    bool isAlbum = screenIndex == static_cast<int>(MetaNavigationState::ScreenType::Album);
    if (isAlbum && m_view && m_view->IsMainShown()) SendOpenAlbumAnalytics();
}

void NimbraAlbumNavigationTabController::SendOpenAlbumAnalytics() {
    if (auto album = m_dataProvider->CurrentEvent())
        m_analytics->SendAction(*album, {.Kind = records::AlbumAction::OpenAlbum});
}

// --- NimbraAlbumNavigationTabView

void NimbraAlbumNavigationTabView::Describe(Fields& f) { STORED(m_previewTemplate); }

void NimbraAlbumNavigationTabView::OnEnabled() { m_controller->SetView(this); }

void NimbraAlbumNavigationTabView::OnDisabled() { m_controller->SetView(nullptr); }

void NimbraAlbumNavigationTabView::ShowPreview() {
    if (m_preview) return;
    if (auto main = std::exchange(m_main, nullptr)) Destroy(main);
    auto preview = m_assets->GetTemplate("AlbumPreview");
    m_preview = Create(preview ? preview : m_previewTemplate);
}

void NimbraAlbumNavigationTabView::ShowMain(const Ref<Entity>& original) {
    if (m_main) return;
    if (auto preview = std::exchange(m_preview, nullptr)) Destroy(preview);
    m_main = Create(original);
}

Ref<Entity> NimbraAlbumNavigationTabView::Create(const Ref<Entity>& original) {
    return original ? Instantiate(original, Owner(), m_container) : nullptr;
}

// --- NimbraAlbumNavigationTabMain

void NimbraAlbumNavigationTabMain::Describe(Fields& f) {
    STORED(m_titleText, m_totalProgressBar, m_timer, m_setsContainer, m_setItemTemplate, m_setsContentBackground,
           m_bigRewardChest, m_grandPrize, m_heroArtImage);
}

void NimbraAlbumNavigationTabMain::OnEnabled() {
    OnDisableDisposables.Add(m_setPopups->SetShown().Add(this, &NimbraAlbumNavigationTabMain::OnSetShown));
    OnDisableDisposables.Add(Signals::Connect<RefreshNimbraAlbumViewSignal>([this] { Refresh(); }));
    Refresh();
}

void NimbraAlbumNavigationTabMain::OnDisabled() {
    ModelControlBase::OnDisabled();
    ClearModelSubscriptions();
}

void NimbraAlbumNavigationTabMain::Refresh() {
    if (auto model = m_models->BuildTab())
        SetModel(model);
    else
        m_tab->UpdateTab();
}

void NimbraAlbumNavigationTabMain::OnModelUpdate(const Ref<NimbraAlbumNavigationTabModel>& model) {
    auto total = New<NimbraAlbumTotalProgressBarModel>(model->TotalCollected, model->TotalSnaps,
                                                       model->GrandPrize->SecondaryRewards, model->SpecialChestSprite,
                                                       model->GrandPrize->EmblemSprite);
    m_totalProgressBar->SetModel(total);
    OnModelDisposables.Add(m_timer->UpdateTimerSubscription(model->TimeLeft, /*showFinished=*/true));
    m_bigRewardChest->SetModel(model->BigRewardChest);
    if (m_grandPrize) m_grandPrize->SetModel(model->GrandPrize);
    if (model->HeroArt) m_heroArtImage->SetSprite(model->HeroArt);
    if (!model->AlbumTitleKey.empty()) m_titleText->SetKey(model->AlbumTitleKey);
    if (model->TabBackgroundSprite) m_setsContentBackground->SetSprite(model->TabBackgroundSprite);
    ShowSets(*model);
}

void NimbraAlbumNavigationTabMain::ShowSets(const NimbraAlbumNavigationTabModel& model) {
    while (m_setItems.size() < model.Sets.size()) {
        m_setItems.push_back(Instantiate(m_setItemTemplate, m_setsContainer));
        m_setItems.back()->EnableCompletedState();
    }
    for (std::size_t i = 0; i < m_setItems.size(); ++i) {
        m_setItems[i]->Owner()->SetActive(i < model.Sets.size());
        if (i >= model.Sets.size()) continue;
        model.Sets[i]->OnClick = [this, i] { m_setPopups->ShowSetPopup(static_cast<int>(i)); };
        m_setItems[i]->SetModel(model.Sets[i]);
    }
    SpreadSets();
}

// On a tall phone the sets need less than the page, so their rows move apart.
void NimbraAlbumNavigationTabMain::SpreadSets() {
    constexpr float MOST = 110, TAB_HEIGHT = 90;  // The chosen tab covers the lower end of the page.
    auto grid = m_setsContainer->Find<GridLayout>();
    auto sets = std::ranges::count_if(m_setItems, [](auto& item) { return item->Owner()->IsActiveSelf(); });
    if (!grid || sets == 0) return;
    auto settings = grid->Get();
    auto padding = grid->Padding();
    settings.spacing.y -= m_gapAdded;
    padding.max.y -= m_gapAdded;
    auto rows = std::ceil(static_cast<float>(sets) / static_cast<float>(settings.count));
    float needed = padding.min.y + padding.max.y + rows * (settings.cell.y + settings.spacing.y);
    float room = m_setsContainer->Parent()->Rect().Size().y - TAB_HEIGHT - needed;
    m_gapAdded = std::clamp(room / (rows + 1), 0.0f, MOST);
    settings.spacing.y += m_gapAdded;
    padding.max.y += m_gapAdded;
    grid->Set(settings);
    grid->SetPadding(padding);
}

void NimbraAlbumNavigationTabMain::OnSetShown(int setIndex) {
    if (setIndex >= 0 && setIndex < std::ssize(m_setItems))
        m_setItems[static_cast<std::size_t>(setIndex)]->SetNotification(false);
}

Ref<NimbraAlbumSetTabItem> NimbraAlbumNavigationTabMain::GetFirstUnseenSetItem() const {
    for (auto& item : m_setItems)
        if (item->Owner()->IsActive() && item->Model() && item->Model()->HasUnseenContent) return item;
    return nullptr;
}

// --- NimbraAlbumSetTabItem

void NimbraAlbumSetTabItem::Describe(Fields& f) {
    STORED(m_setNameText, m_coverImage, m_titleNameplateImage, m_coverBackgroundColorImage, m_progressBar,
           m_completedCheckmark, m_button, m_notificationBadge);
}

void NimbraAlbumSetTabItem::OnModelUpdate(const Ref<NimbraAlbumNavigationSetModel>& model) {
    if (!model->SetTitleKey.empty()) m_setNameText->SetKey(model->SetTitleKey);
    if (model->CoverSprite) m_coverImage->SetSprite(model->CoverSprite);
    if (model->SetColor) {
        m_titleNameplateImage->SetTint(*model->SetColor);
        m_coverBackgroundColorImage->SetTint(*model->SetColor);
    }
    m_progressBar->ShowCount(model->CollectedCount, model->SnapsPerSet);
    if (m_completedStateEnabled) {
        m_completedCheckmark->SetActive(model->IsComplete());
        m_progressBar->Owner()->SetActive(!model->IsComplete());
    }
    SetNotification(model->HasUnseenContent);
    OnModelDisposables.Add(m_button->OnClick().Add([model] {
        Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Light});
        if (model->OnClick) model->OnClick();
    }));
}

void NimbraAlbumSetTabItem::SetNotification(bool hasUnseenContent) {
    m_notificationBadge->SetModel(New<ui::NotificationBadgeModel>(hasUnseenContent ? 1 : 0));
}

// --- NimbraAlbumTotalProgressBar

void NimbraAlbumTotalProgressBar::Describe(Fields& f) {
    STORED(m_progressBar, m_infoButton, m_infoTooltipKey, m_chestButton, m_chestImage);
}

void NimbraAlbumTotalProgressBar::OnModelUpdate(const Ref<NimbraAlbumTotalProgressBarModel>& model) {
    m_progressBar->ShowCount(model->Collected, model->Total);
    if (model->ChestSprite) m_chestImage->SetSprite(model->ChestSprite);
    OnModelDisposables.Add(m_infoButton->OnClick().Add(this, &NimbraAlbumTotalProgressBar::ShowInfoTooltip));
    m_chestButton->Owner()->SetActive(!model->CompletionReward.empty());
    OnModelDisposables.Add(m_chestButton->OnClick().Add([this] { ShowCompletionRewardTooltip(); }));
}

void NimbraAlbumTotalProgressBar::ShowInfoTooltip() {
    auto tooltip = ui::PopupHost::ShowToolTip<ui::CenteredTextInfoTooltip>(Owner()->Name());
    if (!tooltip) return;
    tooltip->SetTipFollowsPointer(true);
    tooltip->SetText(ui::Localizer::Localize(m_infoTooltipKey.Value), /*animated=*/true);
}

Ref<popups::RewardPreviewToolTip> NimbraAlbumTotalProgressBar::ShowCompletionRewardTooltip() {
    if (!Model() || Model()->CompletionReward.empty()) return nullptr;
    return ShowRewardTip(m_chestButton->Owner(), Model()->CompletionReward, TipSide::Below, Model()->EmblemSprite);
}

}  // namespace game::events::album
