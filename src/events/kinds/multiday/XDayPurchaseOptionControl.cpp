#include "events/kinds/multiday/XDayPurchaseOptionControl.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/Localizer.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/controls/MetaNavigationState.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::multiday {

using records::ItemType;
using runtime::Show;
using ui::Localizer;
using enum XDayEventStates;

bool IsInView(const Ref<Entity>& object) {
    using Navigation = ui::MetaNavigationState;
    auto popups = ui::PopupHost::GetVisiblePopups();
    if (auto own = object->FindInParents<ui::Popup>()) return !popups.empty() && popups.back() == own;
    // Pages beside the shown one stay active. The shop is still the settled one while another page scrolls in.
    auto settled = Navigation::CurrentActiveScreen().Value();
    return popups.empty() && Navigation::IsOnShopScreen() && settled == Navigation::ScreenType::Shop;
}

// --- The plant

void PlantView::Describe(Fields& f) { STORED(m_plantStateSwitcher, m_plantTypeStateSwitcher); }

void PlantView::Show(const std::string& style, PlantStates state) {
    m_plantTypeStateSwitcher->ChangeState(style);
    m_plantStateSwitcher->ChangeState(ToString(state));
}

void PlantWateringAnimator::Describe(Fields& f) {
    STORED(m_plant, m_skeletonGraphic, m_regularReveal, m_daySkippedReveal, m_targetEventName);
}

void PlantWateringAnimator::Prepare(PlantStates stateBefore, const std::string& plantStyle) {
    for (auto& shown : {m_regularReveal, m_daySkippedReveal, m_skeletonGraphic->Owner()}) shown->SetActive(false);
    m_plant->Show(plantStyle, stateBefore);
}

Task<> PlantWateringAnimator::ChangeStateAnimated(PlantStates stateBefore, std::string plantStyle, CancelToken ct) {
    constexpr float REVEAL_SECONDS = 0.8f;
    m_daySkippedReveal->SetActive(stateBefore == PlantStates::Shriveled);
    m_skeletonGraphic->Owner()->SetActive(true);
    auto grows = New<bool>(false);
    auto watering = m_skeletonGraphic->Set("Animation_01");
    watering->OnEvent(m_targetEventName, [grows] { *grows = true; });
    audio::Core::PostEvent("ui/ui_event_xday_watering");
    while (!*grows) co_await NextFrame(ct);
    m_plant->Show(plantStyle, PlantStates::IdleWithRewards);
    ScaleTo(m_plant->Owner(), 1, 0.6f)->SetFrom({0.7f, 0.7f})->SetEase(Ease::OutElastic);
    m_regularReveal->SetActive(true);
    co_await Delay(REVEAL_SECONDS, ct);
    for (auto& shown : {m_regularReveal, m_daySkippedReveal, m_skeletonGraphic->Owner()}) shown->SetActive(false);
}

// --- Its rewards

void XDayRewardItemsHolder::Describe(Fields& f) { STORED(m_rewardIconControls, m_text, m_statusText); }

void XDayRewardItemsHolder::OnModelUpdate(const Ref<XDayRewardHolderModel>& model) {
    std::string amounts;
    for (auto& item : model->Items)
        if (item->ItemType() == ItemType::Currency)
            amounts += (amounts.empty() ? "" : "\n") + std::to_string(item->Amount());
    m_text->SetText(amounts);
    m_text->Owner()->SetActive(!amounts.empty());
    bool areInLevels = amounts.empty() && !m_dataProvider->GetAvailableFreePowerUps().empty();
    m_statusText->SetText(areInLevels ? Localizer::Localize("SHOP/X_DAY_OFFER/AvailableInLevel") : "");
    m_statusText->Owner()->SetActive(areInLevels);

    for (auto& [icons] : m_rewardIconControls) {
        bool fits = icons.size() == model->Items.size();
        for (std::size_t i = 0; i < icons.size(); ++i) {
            icons[i]->SetActive(fits);
            if (!fits) continue;
            auto& item = model->Items[i];
            icons[i]->FindInChildren<Image>()->SetSprite(m_spriteMapping->GetItemSprite(item));
            icons[i]->Find<ui::CompositeStateSwitcher>()->ChangeState(GetIconClaimedState(*item));
        }
    }
}

// A power-up counts as taken once it was used in a level.
std::string XDayRewardItemsHolder::GetIconClaimedState(const records::IRewardItem& item) {
    auto state = Model()->State;
    bool isOpen = state == Available || state == ReadyToClaim || state == CompleteReadyToClaim || state == Purchase;
    if (!isOpen && item.ItemType() == ItemType::PowerUp)
        isOpen = std::ranges::any_of(m_dataProvider->GetAvailableFreePowerUps(),
                                     [&](auto powerUp) { return ToString(powerUp) == item.ItemID(); });
    return isOpen ? "Available" : "Claimed";
}

void XDayCentralContainerRewardControl::OnModelUpdate(const Ref<XDayCentralRewardModel>& model) {
    for (auto& holder : std::exchange(m_rewardItemsHolders, {})) Destroy(holder);
    for (auto& group : model->RewardItems) {
        if (group.empty()) continue;
        bool isCoins = group.front()->ItemType() == ItemType::Currency;
        auto holder = (isCoins && !model->HasNarrowCoins ? m_oldHolders : m_newHolders)->Create();
        holder->Owner()->SetParent(Owner(), Keep::Local);
        holder->SetModel(New<XDayRewardHolderModel>(group, model->State));
        m_rewardItemsHolders.push_back(holder->Owner());
    }
}

// --- One state

int XDayPurchaseControlModel::GetFinalRewardCount() const {
    int daily = 0;
    for (auto& item : Option->dailyRewards)
        if (item.ItemType() == ToString(ItemType::Currency)) daily += item.count;
    return Option->initialRewards.front().count + PayoutDays * daily;
}

void PurchaseOptionStateControl::Describe(Fields& f) {
    STORED(m_states, m_claimButtons, m_centralRewardControl, m_text, m_daysLeftText, m_eventTimer, m_wateringAnimator,
           m_plant);
}

void PurchaseOptionStateControl::OnModelUpdate(const Ref<XDayPurchaseControlModel>& model) {
    constexpr std::size_t MOST_POWER_UPS_BESIDE_WIDE_COINS = 2;
    auto& state = *model->ControlState;
    auto& option = *model->Option;
    if (m_claimButtons)
        OnModelDisposables.Add(
            m_claimButtons->OnClick().Add([shown = model->ControlState] { shown->OnButtonClick(); }));
    if (auto rewards = state.GetRewardsToShow(option); m_centralRewardControl && !rewards.empty())
        m_centralRewardControl->SetModel(New<XDayCentralRewardModel>(
            rewards, m_states,
            m_states != Purchase && option.specialDailyFeature.size() > MOST_POWER_UPS_BESIDE_WIDE_COINS));
    if (m_text) m_text->SetText(state.GetText(option));
    if (m_daysLeftText) m_daysLeftText->SetText(state.GetDaysLeftText());
    if (m_eventTimer)
        OnModelDisposables.Add(m_eventTimer->UpdateTimerSubscription(state.GetTimer(), /*showFinished=*/false));

    auto style = XDayOfferEventDataProvider::GetPlantStyle(option.optionId);
    if (m_wateringAnimator && !m_transitionIsShowing)
        WaterAsync(style, OnDisableTokenSource.Token()).Forget();
    else if (m_plant)
        m_plant->Show(style, m_dataProvider->GetPlantState(m_states));
}

// If the player leaves the shop meanwhile, the plant is watered again next time.
Task<> PurchaseOptionStateControl::WaterAsync(std::string plantStyle, CancelToken ct) {
    struct Running {
        explicit Running(bool& flag) : flag(flag) { flag = true; }

        ~Running() { flag = false; }

        bool& flag;
    } running(m_transitionIsShowing);

    auto before = m_dataProvider->GetCurrentPlantState();
    m_wateringAnimator->Prepare(before, plantStyle);
    while (!IsInView(Owner())) co_await NextFrame(ct);
    co_await m_wateringAnimator->ChangeStateAnimated(before, plantStyle, ct);
    m_dataProvider->PrefsStateDataContainer().MarkTransitionShown();
    m_dataProvider->UpdateState();
}

// --- The whole control

void XDayPurchaseOptionControl::Describe(Fields& f) {
    STORED(m_purchaseOptionStateControls, m_leftContainerInitialReward, m_rightContainerInitialReward, m_offerName,
           m_priceFromText, m_offerNameKeyOverride, m_compositeStateSwitcher);
}

Ref<Button> XDayPurchaseOptionControl::ActiveButton() const {
    for (auto& control : m_purchaseOptionStateControls)
        if (control->Owner()->IsActiveSelf()) return control->ClaimButton();
    return nullptr;
}

void XDayPurchaseOptionControl::OnModelUpdate(const Ref<XDayPurchaseControlModel>& model) {
    for (auto& control : m_purchaseOptionStateControls) {
        bool isShown = control->ControlStates() == model->CurrentState;
        control->Owner()->SetActive(isShown);
        if (isShown) control->SetModel(model);
    }
    if (m_leftContainerInitialReward)
        m_leftContainerInitialReward->SetText(std::to_string(model->Option->initialRewards.front().count));
    if (m_rightContainerInitialReward)
        m_rightContainerInitialReward->SetText(std::to_string(model->GetFinalRewardCount()));
    if (m_compositeStateSwitcher)
        m_compositeStateSwitcher->ChangeState(XDayOfferEventDataProvider::GetPlantStyle(model->Option->optionId));
    if (m_priceFromText) {
        auto product = m_payments->GetProduct(model->Option->productId);
        m_priceFromText->SetText(
            product ? Localizer::Localize("SHOP/X_DAY_OFFER/PriceFrom", {{"price", product->GetPriceString()}}) : "");
        m_priceFromText->Owner()->SetActive(model->CurrentState == Available);
    }
    m_offerName->SetText(model->CurrentState == Purchase
                             ? m_dataProvider->GetOfferNameLocalized(model->Option)
                             : Localizer::Localize(m_offerNameKeyOverride, {{"days", model->PayoutDays}}));
}

COMPONENT(PlantView);
COMPONENT(PlantWateringAnimator);
COMPONENT(XDayRewardItemsHolder);
COMPONENT(XDayCentralContainerRewardControl);
COMPONENT(PurchaseOptionStateControl);
COMPONENT(XDayPurchaseOptionControl);

}  // namespace game::events::multiday
