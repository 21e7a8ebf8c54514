// Popups that ask the player for something and report the answer: a rating, a visit, a look at other games, a sign-up.
#pragma once
#include "foundation/records/Items.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/ui/popups/ConfirmationPopup.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::prompts {

class RatingPromptPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void Close() override;
    void RateNow();

    Actions<bool> RateAction;  // Gets exactly one answer: whether the player wants to rate the game.

private:
    void Answer(bool rates);
};

class PortfolioPromoPopup : public ui::Popup, public contracts::IPortfolioPromoPopup {
public:
    void Describe(Fields& f) override;
    void Close() override;
    void ShowPromo();

private:
    void OnAppeared() override;
    void SendAnalytics(bool isSkipped);

    bool m_hasAnswered = false;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

class FacebookConnectPopup : public ui::TwoButtonCallbackPopup {};

class FacebookPagePopup : public ui::Popup {  // Offers a reward for a visit to the game's page.
public:
    void Describe(Fields& f) override;

    // The page button leaves the popup open. The close callback runs only when the player declines.
    void Setup(const std::vector<records::InventoryItemStacked>& items, Action<> callbackOnPress,
               Action<> callbackOnClose);
    void OpenFacebookPage();
    void ClosePress();

    void BackButtonPress() override { ClosePress(); }

private:
    Ref<Entity> m_container;  // Its first child is the template of an item.
    Action<> m_onPress, m_onCloseCall;
    Inject<economy::ShopSpriteMapping> m_spriteMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

// Waits for the maker's account to be linked, which happens outside the game, and then opens the club.
Routine OpenClubWhenLinked(Ref<ui::Popup> popupToClose, std::string landingScreen, std::string buttonAction);

class HalvexPopup : public ui::ConfirmationPopup {  // Invites the player to the maker's club.
public:
    void Describe(Fields& f) override;
    void Setup(Action<> yesCallback, Action<> noCallback) override;

    void BackButtonPress() override { OnClose(/*accepted=*/false); }

private:
    void WaitForAccount();

    Ref<RichText> m_singleRewardText;
    RoutineHandle m_waiting;
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
};

}  // namespace game::prompts
