#include "Support.h"
#include "engine/files/FileWriter.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/contracts/IXDayOffer.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/prefs/UserPreferences.h"

namespace game::contracts {
namespace {

class StandInsTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        services = Scenes::Services();
        Installer::Run("App", *services);
        services->Start();
    }

    // A missing one throws with its name.
    template <class... T> void ExpectAll() { EXPECT_TRUE((services->Resolve<T>() && ...)); }

    Ref<Container> services;
};

TEST_F(StandInsTest, WhatThePuzzleNeedsIsBound) {
    ExpectAll<IEventQuery, ICoreEventHooks, IEventStateStore, IEventTokenRewardHandler, IEventTokenInfoProvider,
              IEventConfigurationProvider, IEventPopupService, IPassDoublerService, ILeaguesDataProvider,
              IWinStreakForCore, IWinStreakEventManager, INimbraPeakManager, IXDayOfferDataProvider,
              IPowerUpFreeProvider>();
    ExpectAll<IInventory, ICoreProgress, ILifeManager, IRewardManager, IGameModeService, IPlayerStatistics,
              ILevelCompletionStatistics, IPlayerProfile, IUserData, IClientOperationManager, ITrustedTimeProvider,
              IAccessibilityManager, IHardwareEventsObservable, IOsprinServices, IBrandedSpellManager,
              IKiteFestivalCoreEvent, IWagerCoreEvent, IPhotoshootCoreEvent, IMilestoneCoreEvent, IFlowerCoopCoreEvent,
              ITeamManager, IBoosterSkinHandler, ILevelDifficultySkinHandlerBase>();
}

TEST_F(StandInsTest, CallbacksAreAnsweredInsideTheCall) {
    std::string log;
    auto platform = services->Resolve<IOsprinServices>();
    platform->OsprinAds()->ShowVideoForReward("ExtraMoves", [&] { log += "reward "; }, [&] { log += "none "; });
    EXPECT_EQ(log, "none ");
}

TEST_F(StandInsTest, ABindingOfTheRealServiceWins) {
    struct Profile : Object, IUserData {
        std::string GetString(const std::string&) override { return "real"; }

        void Delete(const std::string&) override {}

        void Set(const std::string&, const std::string&) override {}
    };

    services->Single<Profile, IUserData>();
    EXPECT_EQ(services->Resolve<IUserData>()->GetString("x"), "real");
}

TEST_F(StandInsTest, TheLevelReachedSurvivesARestart) {
    services->Resolve<prefs::UserPreferences>()->Init();
    services->Resolve<IInventory>().As<runtime::IInitializableWithInitCallback>()->Init({});
    services->Resolve<ICoreProgress>()->SetCurrentLevelNumber(7);
    services->Resolve<IInventory>()->SetItemCount(records::ItemType::PowerUp, "Hammer", 2);
    services->LateTick();
    services->Resolve<IUserPrefs>()->Save();
    FileWriter::Finish();
    Scenes::Clear();
    services = Scenes::Services();
    Installer::Run("App", *services);
    services->Start();
    services->Resolve<prefs::UserPreferences>()->Init();
    services->Resolve<IInventory>().As<runtime::IInitializableWithInitCallback>()->Init({});
    EXPECT_EQ(services->Resolve<ICoreProgress>()->CurrentLevelNumber(), 7);
    services->Resolve<IClientOperationManager>().As<runtime::IInitializableWithInit>()->Init();
    auto inventory = services->Resolve<IInventory>();
    auto use = [&](int count) {
        return inventory->ApplyInventoryOperation(records::ItemType::PowerUp, -count, "Hammer", {});
    };
    EXPECT_EQ(use(3), records::ClientOperationResult::Fail);
    EXPECT_EQ(use(2), records::ClientOperationResult::Succeed);
}

TEST_F(StandInsTest, TheDevicesNoticesArePassedOn) {
    std::string log;
    auto device = services->Resolve<IHardwareEventsObservable>();
    device->OnAppPause()->Subscribe([&](bool paused) { log += paused ? "pause " : "back "; });
    device->OnAppQuit()->Subscribe([&] { log += "quit"; });
    Frame::SetPaused(true);
    Frame::SetPaused(false);
    Frame::Quit();
    EXPECT_EQ(log, "pause back quit");
}

}  // namespace
}  // namespace game::contracts
