/*
 * Runs the adverts in the whole game against a scripted SDK and checks callbacks, visibility,
 * readiness and analytics. The callbacks add words to one string, which therefore shows which of
 * them ran, in what order and how often. The last test needs no running game and checks the
 * geometry of the news feed alone.
 */
#include "platform/ads/OsprinAds.h"

#include "platform/PhoneJourney.h"

namespace game::ads {
namespace {

const std::string VIDEO = "RewardVideo.ExtraTurns", INTERSTITIAL = "LevelStartInterstitial.default";

class OsprinAdsTest : public PhoneJourney {
protected:
    Ref<OsprinAds> Ads() const { return Service<OsprinAds>(); }

    void ShowVideo() {
        Ads()->ShowVideoForReward(VIDEO, [this] { m_outcome += "rewarded"; }, [this] { m_outcome += "failed"; });
    }

    std::string m_outcome;
};

TEST_F(OsprinAdsTest, AnAdvertThatCannotBeShownFailsAndDoesNotStayVisible) {
    BeginAtHome();
    Sdk().advert = osprin::Script::Advert::FailsToShow;
    ShowVideo();
    Ads()->ShowInterstitial(INTERSTITIAL, [this] { m_outcome += " closed"; });
    // There is no wait before this line, so both failures have to be answered by now. An
    // interstitial that cannot be shown still runs its closing callback, which lets the game go
    // on.
    EXPECT_EQ(m_outcome, "failed closed");
    EXPECT_FALSE(Ads()->IsAnyAdVisible());
    EXPECT_TRUE(Ads()->IsAdsReady(VIDEO));
    EXPECT_EQ(Events("videoad_completed", {"action", "action_sub1"}), Lines{"RewardFailed 0.0"});
    // The start is reported for an advert that fails too, with the same type as its end.
    EXPECT_EQ(Events("videoad_started", {"ad_type"}), Events("videoad_completed", {"ad_type"}));
}

TEST_F(OsprinAdsTest, AnInterstitialEndsWithItsCardAndHidingItClosesTheCard) {
    BeginAtHome();
    Ads()->ShowInterstitial(INTERSTITIAL, [this] { m_outcome += "closed"; });
    WaitForPopup("TestAdCard");
    EXPECT_TRUE(Ads()->IsAnyAdVisible());
    EXPECT_EQ(m_outcome, "");
    Ads()->HideAds(INTERSTITIAL);
    Wait(0.8);
    EXPECT_EQ(m_outcome, "closed");
    EXPECT_FALSE(IsOpen("TestAdCard"));
}

TEST_F(OsprinAdsTest, ANewLoginFailsARunningVideoOnceAndLoadsThePlacementsAgain) {
    BeginAtHome();
    ShowVideo();
    WaitForPopup("TestAdCard");
    Service<contracts::IOsprinServices>()->RetryLogin(/*force=*/true);
    // Checked directly after the login, before the placements have had time to load again.
    EXPECT_TRUE(Ads()->IsAdsFailed(VIDEO));
    Wait(4);
    // A second callback during the four seconds would make this "failedfailed".
    EXPECT_EQ(m_outcome, "failed");
    EXPECT_TRUE(Ads()->IsAdsReady(VIDEO));
}

TEST_F(GameTest, TheNewsFeedKeepsItsShapeOnEveryScreen) {
    // Each corner is the area's minimum, and its maximum mirrors it. On 1080 x 2400 the area is
    // 0.8 * 1080 = 864 wide and 0.64 * 2400 = 1536 high. On 900 x 900 it is 455.625 by 810. Both
    // are 9:16.
    std::pair<Vec2, Vec2> cornerOf[] = {
        {{1080, 1920}, {0.1f, 0.1f}}, {{1080, 2400}, {0.1f, 0.18f}}, {{900, 900}, {0.246875f, 0.05f}}};
    for (auto [screen, corner] : cornerOf) {
        auto area = New<OsprinAds>()->GetNewsFeedSize(screen.x, screen.y);
        EXPECT_LT(Distance(area.min, corner) + Distance(area.max, Vec2{1, 1} - corner), 1e-5f) << screen.y;
    }
}

}  // namespace
}  // namespace game::ads
