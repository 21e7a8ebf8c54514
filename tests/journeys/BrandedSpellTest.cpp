// The campaign of a sponsored booster, from its first popup to its last.
#include "core/boosters/BoosterManager.h"
#include "core/boosters/spells/BrandedSpellManager.h"
#include "core/level/root/TevikLevel.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/PhoneJourney.h"
#include "platform/ads/BrandedSpellAd.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/skins/BrandedSpell.h"
#include "shared/ui/accessibility/AccessibilityViews.h"

namespace game {
namespace {

using contracts::LandingScreenEventTypes;

class BrandedSpell : public PhoneJourney {
protected:
    Ref<boosters::BrandedSpellManager> Manager() const { return Service<boosters::BrandedSpellManager>(); }

    // Returns the step's result, which tells whether a popup was shown.
    Task<bool> RunLandingStep() {
        EXPECT_TRUE(Manager()->WantsToRun(LandingScreenEventTypes::BrandedSpellCheck));
        m_step = New<contracts::LandingScreenEvent>(0, LandingScreenEventTypes::BrandedSpellCheck);
        Manager()->StartLandingScreenEvent(m_step);
        return m_step->WaitForCompletionObservableAsync();
    }

    void PassPopupsUntil(const std::string& popup) {
        for (int seconds = 0; seconds < 90 && !IsOpen(popup); ++seconds) {
            if (ui::PopupHost::AnyPopupVisible()) PressBack();
            Wait(1);
        }
        ASSERT_TRUE(IsOpen(popup));
    }

    static void UseMoves(int count) {
        for (int i = 0; i < count; ++i)
            Signals::Send(contracts::MoveCountEvent{.MovesLeft = 9, .Type = records::MoveEventType::Remove});
    }

    Ref<contracts::LandingScreenEvent> m_step;
};

TEST_F(BrandedSpell, TheFestivalBringsLanternsForItsLevelsAndThenEnds) {
    Begin({.level = 37, .atHome = true});
    PassPopupsUntil("JoinPopup");
    Tap("JoinPopup/Confirm");

    EnterLevel();
    Tap("TutorialPopup/Close");  // The lantern comes after the level's lesson.
    WaitUntil("the first lantern is there", [this] { return Manager()->GetSpawnedBoostersCount() == 1; });
    Tap("InfoPopup/Confirm");
    UseMoves(6);
    EXPECT_EQ(Manager()->GetSpawnedBoostersCount(), 1) << "Moves do not count while a lantern waits.";
    WaitForTurn();
    TapOver("Lamp");
    WaitUntil("the lantern has gone off", [this] { return Level()->Boosters()->Boosters().empty(); });
    UseMoves(3);
    EXPECT_EQ(Manager()->GetSpawnedBoostersCount(), 1);
    UseMoves(1);
    EXPECT_EQ(Manager()->GetSpawnedBoostersCount(), 2);

    Parameters().BrandedSpellData->levelsRange = {36, 37};
    WinLevel();
    PassPopupsUntil("CompletedPopup");
    Tap("CompletedPopup/Confirm");
    WaitUntil("the campaign is dropped", [this] { return !Manager()->GetActiveSpell(); });
}

TEST_F(BrandedSpell, TheFestivalGoesOnAfterARestartAndUntilItsLastLevel) {
    BeginAtHome(37);
    ASSERT_TRUE(Manager()->IsActive());
    Restart();
    WaitUntil("the festival is resumed", [this] { return Manager()->IsActive(); });
    EXPECT_FALSE(IsOpen("JoinPopup"));
    EnterLevel();
    Tap("TutorialPopup/Close");  // The lantern comes after the lesson about paint pots.
    Tap("InfoPopup/Confirm");
    WinLevel();
    EXPECT_TRUE(Manager()->IsActive()) << "Level 38 still belongs to it.";
}

TEST_F(BrandedSpell, APastCampaignIsNotLoaded) {
    BeginAtHome(39);
    EXPECT_FALSE(Manager()->GetActiveSpell());
}

TEST_F(BrandedSpell, ACampaignWithoutItsPopupsEndsItsStepsAtOnce) {
    BeginAtHome();
    auto campaign = FromJson<Ref<skins::BrandedSpellData>>(R"({"spell":{"campaignName":"Bare","levelsRange":[3,3]}})");
    Signals::Send(contracts::BrandedSpellDataUpdated{campaign});
    auto opened = ui::PopupHost::Show<ui::AccessibilityPopup>();
    EXPECT_FALSE(Finish(RunLandingStep()));
    EXPECT_FALSE(Manager()->IsActive()) << "It never begins over what the player has opened.";
    opened->Close();
    WaitUntil("nothing is open", [] { return !ui::PopupHost::AnyPopupVisible(); });
    EXPECT_FALSE(Finish(RunLandingStep()));
    EXPECT_TRUE(Manager()->IsActive());
    Signals::Send(contracts::LevelCompleted{});
    EXPECT_FALSE(Finish(RunLandingStep()));
    EXPECT_FALSE(Manager()->GetActiveSpell());
}

TEST_F(BrandedSpell, AnAdvertAnnouncesItsCampaignOnceAndOnlyIfItsBundleLoads) {
    BeginAtHome();
    int announced = 0;
    auto counting = Signals::Connect<contracts::BrandedSpellDataUpdated>([&] { ++announced; });
    std::pair<const char*, bool> cases[] = {
        {R"({"spell":{"campaignName":"A","assetBundle":"firefly-festival","brandUrl":"https://a.example"}})", true},
        {R"({"spell":{"campaignName":"A","assetBundle":""}})", false},
        {"{}", false},
        {"{broken", false}};
    for (auto [content, isUsable] : cases) {
        announced = 0;
        auto ad = Scenes::Services()->Create<ads::BrandedSpellAd>(Service<ads::OsprinAds>());
        ad->Placement()->OnRenderableReadyData("", "application/json", content);
        for (int repeat = 0; repeat < 2; ++repeat) {
            Signals::Send(ads::OsprinAds::AdStateChanged{skins::BRANDED_SPELL_PLACEMENT, osprin::Ads::State::Ready});
            Wait(0.5);
        }
        EXPECT_EQ(ad->HaveBrandedSpell(), isUsable) << content;
        EXPECT_EQ(announced, isUsable ? 1 : 0) << content;
        ad->Dispose();
    }
    ExpectFinding("Branded json data could not be deserialized.");
    counting.Dispose();
}

}  // namespace
}  // namespace game
