// The loyalty club, with a fake of the maker's account that signs in at once.
#include "meta/club/CorvaneAccountController.h"

#include "engine/app/Machine.h"
#include "engine/scene/Frame.h"
#include "meta/club/ClubViews.h"
#include "platform/PhoneJourney.h"
#include "shared/contracts/ICorvaneAccount.h"
#include "shared/contracts/IRewardManager.h"

namespace game::club {
namespace {

using namespace contracts;
using Source = records::InventoryItemBundleSourceType;

struct FakeAccount : Object, ICorvaneAccount, ICorvaneAccountRedirects {
    bool redirectFails = false;

    Task<CorvaneAccountResult> ShowAuthenticationViewAsync(Ref<osprin::Session>, StartingScreen, std::string,
                                                           CancelToken) override {
        return FromResult(CorvaneAccountResult{CorvaneAccountResult::ResultCode::Success, "account-token"});
    }

    Task<CorvaneAccountResult> ShowProfileAsync(const osprin::IdentitySessionParameters&, std::string,
                                                CancelToken) override {
        return FromResult(CorvaneAccountResult());
    }

    void ClearAccountTokens() override {}

    void EnableLogging(bool) override {}

    bool IsRedirectionWithLoginSupported(const std::string&) override { return true; }

    Task<std::string> GenerateRedirectionUrlWithLoginAsync(Ref<osprin::Session>, std::string target) override {
        if (redirectFails) throw Error("The redirect failed.");
        co_return target + "/signed-in";
    }
};

class Club : public PhoneJourney {
protected:
    Ref<CorvaneAccountController> Controller() const { return Service<CorvaneAccountController>(); }

    void ReturnFromThePage() {
        Frame::SetFocus(false);
        Frame::SetFocus(true);
        Wait(2);
    }

    void TakeRewards() {
        WaitForPopup("HalvexDirectRewardsPopup");
        while (IsOpen("HalvexDirectRewardsPopup")) {
            PressBack();
            Wait(1);
        }
    }
};

TEST_F(Club, JoiningPaysOnceWhenThePlayerReturnsFromThePage) {
    auto account = Give<FakeAccount, ICorvaneAccount, ICorvaneAccountRedirects>();
    BeginAtHome();
    Parameters().HalvexEnabled = true;
    EXPECT_FALSE(Controller()->IsHalvexEnabledInMeta()) << "The player's level is too low.";
    Parameters().HalvexEnabledSagaLevel = 3;
    Scenes::Find<HalvexBadge>()->UpdateBadge();
    int coins = ItemCount("HardCoin");

    Tap("HalvexBadge/Badge");
    Tap("HalvexPopup/Yes");
    WaitUntil("the club opens", [] { return !Machine::OpenedUrls().empty(); });
    EXPECT_EQ(Machine::OpenedUrls().back(), "https://club.example.com/signed-in");
    ReturnFromThePage();
    TakeRewards();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 100);

    account->redirectFails = true;
    Tap("HalvexBadge/Badge");
    ExpectFinding("The redirect failed.");
    EXPECT_EQ(Machine::OpenedUrls().back(), "https://club.example.com");
    ReturnFromThePage();
    EXPECT_FALSE(IsOpen("HalvexDirectRewardsPopup"));
    EXPECT_EQ(ItemCount("HardCoin"), coins + 100);
    EXPECT_EQ(Events("app_focus_change", {"type", "action"}),
              (Lines{"redirect join_tap", "recover join_tap", "redirect badge_tap", "recover badge_tap"}));
}

TEST_F(Club, PurchasesFromTheClubShowAsOneAndOtherBundlesStay) {
    BeginAtHome();
    auto rewards = Service<IRewardManager>();
    for (auto id : {"HALVEX_1", "OTHER_HALVEX_2", "HALVEX_3"})
        rewards->CreateItemBundle(Source::IAP, id, "", "", {{"Currency", "HardCoin", 50}});
    int coins = ItemCount("HardCoin");
    Controller()->CheckInventoryAndShowRewards();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 100);
    ASSERT_EQ(rewards->GetExistingRewardBundles(Source::IAP).size(), 1u);
    WaitForText("100");
}

}  // namespace
}  // namespace game::club
