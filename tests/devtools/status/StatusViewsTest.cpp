/*
 * Checks two debug views by building them from their assets and reading their texts and positions.
 * The safeguard log is fed by signals, while the offer status reads a service that the test
 * replaces.
 */
#include "devtools/status/StatusViews.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/scene/RectTransform.h"
#include "engine/text/RichText.h"
#include "shared/contracts/ITriggeredOffers.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/OfferConfig.h"

namespace game::status {
namespace {

using StatusViewsTest = GameTest;

TEST_F(StatusViewsTest, SafeguardMessagesCloseUpAndGoWithTheLevel) {
    auto view = Instantiate(Assets::Get<Entity>("ui/debug/SafeguardDebugLog"));
    for (auto* message : {"first", "second", "third"})
        Signals::Send(contracts::LevelSafeguardIssueLoggedEvent{message});
    auto third = view->FindChild("List/third");
    // Rows lie 50 apart, so the third is at -100 and moves up to -50 when the second is cleared.
    EXPECT_EQ(third->Rect().AnchoredPosition().y, -100);
    view->Find<SafeguardDebugLog>()->ClearSingleLog(view->FindChild("List/second"));
    EXPECT_EQ(third->Rect().AnchoredPosition().y, -50);
    Signals::Send<contracts::LevelFailed>();
    RunFrames(1);
    EXPECT_FALSE(view->FindInChildren<RichText>());
}

TEST_F(StatusViewsTest, TheOfferStatusFollowsTheTriggeredOffers) {
    struct Offers : Object, contracts::ITriggeredOffers {
        std::vector<Ref<parameters::Offer>> all;

        std::vector<Ref<parameters::Offer>> TriggeredOffers() override { return all; }
    };

    auto offers = New<Offers>();
    // The service is bound before the view is made, because the view is given this container when
    // it is instantiated.
    Scenes::Services()->Instance<contracts::ITriggeredOffers>(offers);
    auto view = Instantiate(Assets::Get<Entity>("ui/debug/OfferDebugStatus"), nullptr, Scenes::Services());
    RunFrames(1);
    EXPECT_EQ(view->FindInChildren<RichText>()->Text(), "No offer");
    offers->all = {New<parameters::Offer>(parameters::Offer{.OfferID = "starter", .IapID = "pack", .OfferGroup = "A"})};
    // The view need not refresh in every frame, so it gets a good number of them before its text
    // is read.
    RunFrames(55);
    EXPECT_EQ(view->FindInChildren<RichText>()->Text(), "Offer: starter,A, pack, no bundle  ");
}

}  // namespace
}  // namespace game::status
