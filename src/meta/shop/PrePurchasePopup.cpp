/*
 * Asks the player to confirm a purchase and passes the yes or no to the model's callback. Setting
 * a model runs OnModelUpdate, which picks the layout, fills in content, timer and consent link,
 * and then reports the popup to analytics. ShowContent finds out what is being bought by casting
 * the model, and each cast that succeeds fills its own widgets. The price for the report is left
 * in m_analyticsPrice on the way, so content has to come before the report. Both buttons and the
 * back key end in Answer. The factory at the bottom builds the popup for callers that know just
 * its contract.
 */
#include "meta/shop/PrePurchasePopup.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/records/RewardItem.h"
#include "foundation/records/ShopConfig.h"
#include "framework/ui/layout/GridLayouts.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/shell/rewards/RewardItemContainer.h"
#include "platform/osprin/Consents.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseCoreModel.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::shop {

using bases::PrePurchasePopupModelBase;
using records::ItemType;
using ui::PopupHost;

// The header becomes final text here. An absent header falls back to the default one, while a
// header that is present but empty is kept and shows as empty.
PrePurchaseShopProductModel::PrePurchaseShopProductModel(std::string shopProductId, Action<bool> onConfirmationAction,
                                                         std::string triggerPlace,
                                                         const std::optional<std::string>& headerText, double timeLeft,
                                                         int coins)
    : PrePurchasePopupModelBase(std::move(onConfirmationAction), std::move(triggerPlace), timeLeft),
      ShopProductId(std::move(shopProductId)),
      Coins(coins),
      m_headerText(headerText ? *headerText : ui::Localizer::Localize("SERVICE_PAYMENT_ACT/PrePurchasePopupHeader")) {}

Func<contracts::StorePurchase::Confirmation, Action<bool>> ConfirmShopProduct(std::string productId,
                                                                              std::string triggerPlace,
                                                                              std::string headerKey, double timeLeft,
                                                                              int coins) {
    // Captures by copy, because the lambda runs after the parameters of this function are gone.
    // Each run makes a new model around the callback it is given.
    return [=](Action<bool> onAnswer) {
        // The key is translated when the confirmation is asked for, not when the function is
        // built. An empty key becomes nullopt, which makes the model choose its default header.
        auto header = headerKey.empty() ? std::nullopt : std::optional(ui::Localizer::Localize(headerKey));
        return New<PrePurchaseShopProductModel>(productId, onAnswer, triggerPlace, header, timeLeft, coins);
    };
}

void PrePurchasePopup::Describe(Fields& f) {
    ui::Popup::Describe(f);
    f("m_confirmButton", m_confirmButton)("m_closeButton", m_closeButton)("m_headerText", m_headerText);
    f("m_coinPriceText", m_coinPriceText)("m_realPriceText", m_realPriceText)("m_plusMovesCount", m_plusMovesCount);
    f("m_powerUpCount", m_powerUpCount)("m_powerUpImage", m_powerUpImage)("m_eventContent", m_eventContent);
    f("m_coinAmountText", m_coinAmountText)("m_coinImage", m_coinImage)("m_livesAmount", m_livesAmount);
    f("m_rewardItemContainerTemplate", m_rewardItemContainerTemplate)("m_rewardObjectFloater", m_rewardObjectFloater);
    f("m_dynamicGridLayout", m_dynamicGridLayout)("m_timerAsync", m_timerAsync);
    f("m_stateSwitcher", m_stateSwitcher)("m_rewardStateSwitcher", m_rewardStateSwitcher);
    f("m_rewardsSplitStateSwitcher", m_rewardsSplitStateSwitcher);
    f("m_consentLinkButton", m_consentLinkButton)("m_consentLinkText", m_consentLinkText);
}

void PrePurchasePopup::OnAwake() {
    ui::Popup::OnAwake();
    Ref<PrePurchasePopup> self(this);
    m_confirmButton->OnClick().Add([self] { self->Answer(/*isConfirmed=*/true); });
    m_closeButton->OnClick().Add([self] { self->Answer(/*isConfirmed=*/false); });
}

void PrePurchasePopup::Answer(bool isConfirmed) {
    // exchange sets the flag and returns its old value, so the first call goes on and a second
    // tap, or a back press after a tap, stops here. The flag is not reset, so one popup instance
    // gives one answer even if its model is replaced.
    if (std::exchange(m_isAnswered, true)) return;
    Close();
    if (Model()) Model()->OnConfirmation(isConfirmed);
}

void PrePurchasePopup::OnModelUpdate(const Ref<PrePurchasePopupModelBase>& model) {
    m_stateSwitcher->ChangeState(model->PriceUIState());
    // A model that draws its own content overrides its RewardUIState with "Event", the state that
    // goes with m_eventContent.
    m_rewardStateSwitcher->ChangeState(model.As<IPrePurchaseContent>() ? "Event" : model->RewardUIState());
    // Must stay ahead of SendPopupAnalytics, because the price in the report is set while the
    // content is filled in.
    ShowContent(model);
    SetupTimer(model->TimeLeft);
    SetupConsentLink();
    m_headerText->SetText(model->HeaderText());
    PopupHost::Instance()->SendPopupAnalytics(
        model->PopupName(), analytics::AnalyticsUtils::GeneratePopupAnalytics("", "Meta", "", /*autoTriggered=*/true,
                                                                              model->TriggerPlace, m_analyticsPrice));
    if (m_dynamicGridLayout) m_dynamicGridLayout->CalculateGridLayout();
}

// --- What is bought

void PrePurchasePopup::ShowContent(const Ref<PrePurchasePopupModelBase>& model) {
    // The casts are separate ifs with no else, so a model that fits several types fills the
    // widgets of each.
    if (auto product = model.As<PrePurchaseShopProductModel>()) ShowShopProduct(*product);
    if (auto content = model.As<IPrePurchaseContent>()) {
        // Without this, a second model would add its content beside that of the first.
        m_eventContent->ClearChildren();
        content->Show(m_eventContent);
        SetRealPrice(content->ProductWrapper());
    }
    if (auto forCoins = model.As<services::CoinPurchaseModel>()) {
        m_coinPriceText->SetText(forCoins->CoinPrice());
        // A pre-level booster shows its coin price but leaves the analytics price as it was.
        if (!model.As<services::PreLevelBoosterModel>()) m_analyticsPrice = forCoins->CoinPrice();
    }
    if (auto inLevel = model.As<contracts::IPrePurchaseCoreModel>()) {
        // Both texts are filled whatever the reward state is: a count of 5 gives "x5" here and an
        // amount of 5 below.
        m_powerUpCount->SetText(fmt::format("x{}", inLevel->Count()));
        m_plusMovesCount->SetArgument("amount", inLevel->Count());
        if (auto product = m_gameParameters->GetIngameProduct(inLevel->PowerUpProductId()))
            m_powerUpImage->SetSprite(m_shopSpriteMapping->GetPowerUpShopSprite(product->itemID));
    }
    if (auto booster = model.As<services::PreLevelBoosterModel>()) {
        auto product = m_gameParameters->GetIngameProduct(booster->ProductId);
        // Sprites are looked up by item ID, which can differ from the product ID. If the
        // parameters do not know the product, its own ID, say "Booster1", stands in for the item
        // ID.
        auto id = product ? product->itemID : booster->ProductId;
        ShowRewardForm(
            {m_shopSpriteMapping->GetPreLevelBoosterSprite(id), booster->Count, ItemType::PreLevelBooster, id});
    }
    if (auto reward = model.As<services::PrePurchaseRewardFormModel>()) ShowRewardForm(reward->RewardForm);
}

void PrePurchasePopup::ShowShopProduct(const PrePurchaseShopProductModel& model) {
    // The price comes from billing and the items from the shop config, both under the same ID, so
    // either can be missing without the other.
    SetRealPrice(m_billing->GetProduct(model.ShopProductId));
    auto product = m_shopConfig->GetProduct(model.ShopProductId, /*isFree=*/false);
    auto items = product ? product->bundleItems : std::vector<records::BundleItem>();
    // A coin amount replaces the whole list: 500 gives one currency entry of 500. The list is then
    // not empty even when the config lacks the product, so no error is logged below.
    if (model.Coins > 0)
        items = {
            {.type = ItemType::Currency, .itemID = records::InventoryStrings::CurrencyHardCoin, .amount = model.Coins}};
    if (items.empty()) LogError("Bundle items are null for " + model.ShopProductId);

    // Coins get their own area only beside something else. 500 coins alone are not mixed and go
    // into the reward list; 500 coins with a booster are mixed and go to the coin text and image.
    bool isMixed = std::ranges::any_of(items, [](auto& item) { return item.type != ItemType::Currency; });
    bool hasLives = false, hasCoins = false;
    auto reward = New<records::Reward>();
    for (auto& item : items) {
        // Matched by ID before the currency check. Lives and split-off coins are set, not summed,
        // so of two such entries the last one shows.
        if (item.itemID == records::InventoryStrings::UnlimitedLives) {
            hasLives = true;
            m_livesAmount->SetText(inventory::InventoryHelper::GetItemCountText(item.type, item.itemID, item.amount));
        } else if (item.type == ItemType::Currency && isMixed) {
            hasCoins = true;
            m_coinAmountText->SetText(std::to_string(item.amount));
            m_coinImage->SetSprite(m_shopSpriteMapping->GetCoinStackSprite(item.amount, /*forceOldStyle=*/true));
        } else {
            reward->items.push_back(New<records::RewardItem>(item.type, item.amount, item.itemID));
        }
    }
    // Lives take precedence, so "LivesCoinsSplit" is also chosen for lives without coins. That is
    // why the coin image is switched separately on the next line.
    m_rewardsSplitStateSwitcher->ChangeState(hasLives ? "LivesCoinsSplit" : hasCoins ? "CoinsSplit" : "RewardsOnly");
    m_coinImage->Owner()->SetActive(hasCoins);
    m_rewardItemContainerTemplate->Setup(reward);
}

void PrePurchasePopup::ShowRewardForm(const records::RewardForm& reward) {
    m_rewardObjectFloater->Setup(reward, /*showGoldenFrame=*/false, /*showAvatarText=*/false);
}

void PrePurchasePopup::SetRealPrice(const Ref<bases::OsprinProductWrapper>& product) {
    m_realPriceText->SetText(product ? product->GetPriceString() : "");
    // The player sees the store's price string, while analytics gets the reference price. Without
    // a product the text is cleared and the analytics price keeps its last value.
    if (product) m_analyticsPrice = fmt::format("{}", product->GetReferencePrice());
}

// --- The countdown and the notice

void PrePurchasePopup::SetupTimer(double timeLeft) {
    m_timerAsync->Owner()->SetActive(timeLeft > 0);
    // The subscription goes to OnModelDisposables, which ties the countdown to the current model.
    // At 0 or below the timer is hidden and nothing is subscribed.
    if (timeLeft > 0) OnModelDisposables.Add(m_timerAsync->UpdateTimerSubscription(timeLeft, /*showFinished=*/false));
}

void PrePurchasePopup::SetupConsentLink() {
    // Stays empty when there is no consent or it has no "notice-link" section, and the empty text
    // then hides the button.
    osprin::Consents::Section notice;
    if (auto consent = osprin::Consents::GetPaymentServicesActConsent())
        for (auto& section : consent->Sections)
            if (section.Id == "notice-link") notice = section;
    m_consentLinkButton->Owner()->SetActive(!notice.Text.empty());
    // The section's text may be a localisation key or ready text. A known key is translated, and
    // other text is shown as it stands.
    bool isKey = ui::Localizer::HasLocalization(notice.Text);
    m_consentLinkText->SetText(isKey ? ui::Localizer::Localize(notice.Text) : notice.Text);
    // This runs for each model, so without clearing, one tap would open the page once per model
    // set so far.
    m_consentLinkButton->OnClick().Clear();
    m_consentLinkButton->OnClick().Add([url = notice.Url] {
        osprin::Browser::Open(url, [](osprin::Browser::State state) {
            if (state == osprin::Browser::State::Hidden) Signals::Send<contracts::RequestConsentsUpdate>();
        });
    });
}

bool PrePurchasePopup::ShowPopupPreview(int state) {
    using services::PrePurchaseCoreModel;
    const Action<bool> ignore;
    // The state is an index from 0 to 5. All the samples are built on each call, but one at most
    // is shown; the first has an hour on its timer and the second has no limit.
    const Ref<PrePurchasePopupModelBase> models[] = {
        New<PrePurchaseShopProductModel>("bundle_3", ignore, "preview", std::nullopt, 3600),
        New<PrePurchaseShopProductModel>("coins_550", ignore, "preview", std::nullopt, 0),
        New<PrePurchaseCoreModel>(ignore, "12", 5, "preview"),
        New<PrePurchaseCoreModel>(ignore, "25", "PowerUpCherryBomb", 3, "preview"),
        New<services::PreLevelBoosterModel>(ignore, "preview", "Booster1", 3, "20", 0),
        New<services::PrePurchaseExpertModeRetryModel>(ignore, "30")};
    if (state < 0 || state >= std::ssize(models)) return false;
    SetModel(models[state]);
    return true;
}

COMPONENT(PrePurchasePopup);

static Ref<contracts::IPrePurchasePopupForCore> MakePopup(Ref<PrePurchasePopupModelBase> model) {
    auto original = PopupHost::GetTemplate<PrePurchasePopup>();
    auto popup = Instantiate(original, PopupHost::Instance()->PopupRoot(), Scenes::Services()).As<PrePurchasePopup>();
    // Comes after Instantiate, because OnModelUpdate needs the widgets and the injected services.
    popup->SetModel(model);
    return popup;
}

static void InstallPrePurchasePopup(Container& c) {
    c.Instance(Factory<contracts::IPrePurchasePopupForCore, Ref<PrePurchasePopupModelBase>>::Make(&MakePopup));
}

INSTALLER("App", InstallPrePurchasePopup);

}  // namespace game::shop
