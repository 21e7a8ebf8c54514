#include "meta/prompts/PromptPopups.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/inventory/InventoryHelper.h"

namespace game::prompts {

using namespace contracts;

// --- The rating

void RatingPromptPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f.Operation("RateNow", this, &RatingPromptPopup::RateNow);
}

void RatingPromptPopup::OnAwake() {
    Popup::OnAwake();
    Signals::Send(TutorialStepEvent{"Other", "RateUs", 0});
}

void RatingPromptPopup::RateNow() { Answer(/*rates=*/true); }

void RatingPromptPopup::Close() { Answer(/*rates=*/false); }

void RatingPromptPopup::Answer(bool rates) {
    if (IsDissappearing() || IsClosed()) return;
    RateAction(rates);
    Popup::Close();
}

// --- The maker's other games

void PortfolioPromoPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f.Operation("ShowPromo", this, &PortfolioPromoPopup::ShowPromo);
}

void PortfolioPromoPopup::OnAppeared() {
    Popup::OnAppeared();
    Signals::Send(TutorialStepEvent{"Other", "X-promo", 0});
}

void PortfolioPromoPopup::ShowPromo() {
    SendAnalytics(/*isSkipped=*/false);
    CloseImmediate();
    if (auto ads = m_osprinServices->OsprinAds()) ads->ShowAds("PortfolioPromo.default");
}

void PortfolioPromoPopup::Close() {
    SendAnalytics(/*isSkipped=*/true);
    Popup::Close();
}

void PortfolioPromoPopup::SendAnalytics(bool isSkipped) {
    if (std::exchange(m_hasAnswered, true)) return;
    m_analyticsManager->SendAnalyticsEvent("portfolio_new_player_flow", {{"action", isSkipped ? "skipped" : "viewed"}});
}

// --- The game's page

void FacebookPagePopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("m_container", m_container);
    f.Operation("OpenFacebookPage", this, &FacebookPagePopup::OpenFacebookPage);
    f.Operation("ClosePress", this, &FacebookPagePopup::ClosePress);
}

void FacebookPagePopup::Setup(const std::vector<records::InventoryItemStacked>& items, Action<> callbackOnPress,
                              Action<> callbackOnClose) {
    Signals::Send(TutorialStepEvent{"Other", "FacebookLike", 0});
    Ref<Entity> original = m_container->Children().front();
    for (auto& item : m_rewardManager->GetConvertedItems(items)) {
        auto view = Instantiate(original, m_container);
        view->FindChild("Icon")->Find<Image>()->SetSprite(m_spriteMapping->GetItemSprite(item));
        view->FindInChildren<RichText>()->SetText(inventory::InventoryHelper::GetItemCountText(item));
    }
    original->SetActive(false);
    m_onPress = std::move(callbackOnPress);
    m_onCloseCall = std::move(callbackOnClose);
}

void FacebookPagePopup::OpenFacebookPage() {
    if (m_onPress && !IsDissappearing()) m_onPress();
}

void FacebookPagePopup::ClosePress() {
    if (IsDissappearing() || IsClosed()) return;
    Close();
    if (m_onCloseCall) m_onCloseCall();
}

// --- The club

Routine OpenClubWhenLinked(Ref<ui::Popup> popupToClose, std::string landingScreen, std::string buttonAction) {
    constexpr float CHECK_INTERVAL = 1;  // Seconds.
    auto services = Scenes::Services();
    do co_await Seconds(CHECK_INTERVAL);
    while (!services->Resolve<IOsprinServices>()->IsCorvaneAccountConnected());
    popupToClose->Close();
    services->Resolve<ICorvaneAccountController>()->OpenHalvex(landingScreen, buttonAction);
}

void HalvexPopup::Describe(Fields& f) {
    ConfirmationPopup::Describe(f);
    f("m_singleRewardText", m_singleRewardText);
    f.Operation("Decline", this, &HalvexPopup::BackButtonPress);
}

void HalvexPopup::Setup(Action<> yesCallback, Action<> noCallback) {
    if (m_singleRewardText) m_singleRewardText->SetText(std::to_string(m_corvaneAccountController->GetRewardAmount()));
    auto onYes = [this, yesCallback] {
        if (yesCallback) yesCallback();
        WaitForAccount();
    };
    ConfirmationPopup::Setup(onYes, std::move(noCallback));
}

void HalvexPopup::WaitForAccount() {
    m_waiting.Stop();
    m_waiting = StartRoutine(OpenClubWhenLinked(this, "main_screen", "join_tap"));
}

COMPONENT(RatingPromptPopup);
COMPONENT(PortfolioPromoPopup);
COMPONENT(FacebookConnectPopup);
COMPONENT(FacebookPagePopup);
COMPONENT(HalvexPopup);

}  // namespace game::prompts
