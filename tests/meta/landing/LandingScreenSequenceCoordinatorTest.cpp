#include "meta/landing/LandingScreenSequenceCoordinator.h"

#include "Support.h"
#include "core/level/facade/CoreManager.h"
#include "meta/landing/LandingScreenServices.h"
#include "meta/landing/LandingScreenStallGuard.h"
#include "platform/payments/OsprinPayments.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/FakeOsprinServices.h"
#include "shared/Fakes.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::landing {
namespace {

using namespace contracts;
using enum LandingScreenEventTypes;
using Types = std::vector<LandingScreenEventTypes>;

// It serves every kind of step. A step without a number of popups never completes.
struct Steps : Object, ILandingScreenEventSource {
    std::map<LandingScreenEventTypes, std::optional<int>> popups;
    Types started;
    Action<LandingScreenEventTypes> onStart;
    Ref<LandingScreenEvent> last;

    bool WantsToRun(LandingScreenEventTypes type) override { return popups.contains(type); }

    void StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) override {
        last = evt;
        started.push_back(evt->Type);
        if (onStart) onStart(evt->Type);
        if (auto count = popups.contains(evt->Type) ? popups[evt->Type] : 0) evt->CompleteWithCount(*count);
    }
};

struct Popups : Object, ILandingScreenPopupCountSource {
    int count = 0;

    int VisiblePopupCount() override { return count; }

    int SettledPopupCount() override { return count; }
};

struct PlayButton : Component, IAutoPlayButton {
    std::vector<std::string> triggers;

    void AutoOpenPlayPopup(const std::string& trigger) override { triggers.push_back(trigger); }
};

class LandingSequenceTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto& c = *Scenes::Services();
        c.Instance<LandingScreenManagementConfig>(config);
        c.Instance<Popups, ILandingScreenPopupCountSource>(popups);
        c.Instance<FakeOsprinServices, IOsprinServices>(New<FakeOsprinServices>());
        c.Instance<MemoryPrefs, IUserPrefs>(New<MemoryPrefs>());
        c.Single<server::ClientOperationManager>();
        c.Single<payments::OsprinPayments>();
        c.Single<level::CoreManager, ICoreManager>();
        c.Single<LandingScreenManager>();
        c.Single<LandingScreenClock, ILandingScreenClock>();
        c.Single<LandingScreenActivitySource, ILandingScreenActivitySource>();
        c.Single<LandingScreenBootstrapper, ILandingScreenBootstrapper>();
        c.Single<LandingScreenStallGuard>();
        for (auto value : EnumOf(OfferCheck).values)
            BindDirectRule(c, static_cast<LandingScreenEventTypes>(value),
                           [this](Container&) { return Source(steps); });
        manager = c.Resolve<LandingScreenManager>();
        coordinator = c.Create<LandingScreenSequenceCoordinator>();
        ui::MetaNavigationState::SetCurrentScreenIndex(Bits(ui::MetaNavigationState::ScreenType::Home));
    }

    void Configure(const std::string& json) {
        config->SetData(FromJson<LandingScreenManagementConfigData>(json));
        manager->InvalidateEffectiveRulesCache();
    }

    static void Pass(double seconds) { RunFrames(static_cast<int>(seconds / 0.1 + 0.5), 0.1); }

    static void BeginLevel() {
        Signals::Send<BeforeLoadLevelScene>();
        Signals::Send<LandingScreenManager::SkipAutoPopup>();
    }

    Types RunSequence() {
        auto run = coordinator->RunSequenceAsync();
        Pass(1);
        EXPECT_TRUE(run.IsDone());
        return std::exchange(steps->started, {});
    }

    Ref<LandingScreenManagementConfig> config = New<LandingScreenManagementConfig>();
    Ref<Steps> steps = New<Steps>();
    Ref<Popups> popups = New<Popups>();
    Ref<LandingScreenManager> manager;
    Ref<LandingScreenSequenceCoordinator> coordinator;
};

TEST_F(LandingSequenceTest, ServerRulesReplaceTheDefaultsOfTheirKindWhole) {
    steps->popups = {{ConsentCheck, 0}, {ExpertMode, 0}, {XPChangeEvent, 0}, {OfferCheck, 0}, {NimbraAlbum, 0}};
    EXPECT_EQ(RunSequence(), (Types{ConsentCheck, ExpertMode, XPChangeEvent, OfferCheck, NimbraAlbum}));
    EXPECT_EQ(manager->EffectiveRules().size(), EnumOf(OfferCheck).values.size());

    Configure(
        R"({"LandingScreenRules": [{"SignalType": "NimbraAlbum", "Priority": 5}, {"SignalType": "9", "Priority": 5},
        null, {"SignalType": "consentcheck", "Priority": 99}, {"SignalType": "99"},
        {"SignalType": "XPChangeEvent", "Enabled": false}]})");
    EXPECT_EQ(RunSequence(), (Types{ConsentCheck, OfferCheck, NimbraAlbum, ExpertMode}));
    EXPECT_EQ(manager->TryGetRule(OfferCheck)->ResolveShowTimeoutMs(5000), 5000);
}

TEST_F(LandingSequenceTest, CountedStepsStopAtThePopupLimitAndOthersGoOn) {
    Configure(
        R"({"PopupLimit": 3, "LandingScreenRules": [{"SignalType": "PlayerComm", "Priority": 160, "ShowOnlyWhenAlone": true}]})");
    steps->popups = {{XPChangeEvent, 5},     {DailyRewardsProgress, 2}, {PlayerComm, 1},
                     {RatingPromptCheck, 1}, {SignInPromptCheck, 1},    {PowerUpUnlockCheck, 1}};
    EXPECT_EQ(RunSequence(), (Types{XPChangeEvent, DailyRewardsProgress, RatingPromptCheck, PowerUpUnlockCheck}));
}

TEST_F(LandingSequenceTest, AnOfferThatALaterStepTriggersIsShownInTheSameRun) {
    steps->popups = {{RatingPromptCheck, 1}};
    steps->onStart = [&](LandingScreenEventTypes) { steps->popups[OfferCheck] = 1; };
    EXPECT_EQ(RunSequence(), (Types{RatingPromptCheck, OfferCheck}));
    EXPECT_EQ(steps->last->TotalOpenedPopupCount, 1);
}

TEST_F(LandingSequenceTest, ASingleStepThatMustBeAloneWaitsAMinuteAfterARun) {
    Configure(R"({"LandingScreenRules": [{"SignalType": "OfferCheck", "ShowOnlyWhenAlone": true}]})");
    RunSequence();
    for (std::size_t shown : {0u, 1u}) {
        Pass(31);
        coordinator->RunSingleEventIfIdleAsync(OfferCheck).Forget();
        EXPECT_EQ(steps->started.size(), shown);
    }
}

TEST_F(LandingSequenceTest, ThePlayPopupShowsTheFallbackStepOnceIfTheRunDidNot) {
    RunSequence();
    for (int i = 0; i < 2; ++i) coordinator->RunPendingFallbackEventsAsync().Forget();
    EXPECT_EQ(std::exchange(steps->started, {}), Types{SuperBombEventProgress});

    steps->popups = {{SuperBombEventProgress, 0}};
    RunSequence();
    coordinator->RunPendingFallbackEventsAsync().Forget();
    EXPECT_TRUE(steps->started.empty());
}

TEST_F(LandingSequenceTest, AnEventsPlayButtonWorksAfterTheRunHasEndedUnderAnotherPopup) {
    Configure(R"({"AutoPlayPopupEnabled": true})");
    manager->Init();
    auto button = Entity::Make("Play")->Add<PlayButton>();
    Signals::Send<BeforeLoadLevelScene>();
    steps->popups = {{RatingPromptCheck, 0}};
    steps->onStart = [&](LandingScreenEventTypes) { popups->count = 1; };
    RunSequence();
    EXPECT_TRUE(button->triggers.empty());
    popups->count = 0;
    manager->AutoOpenPlayPopup(/*fromLandingScreen=*/false, "levelrace");
    EXPECT_EQ(button->triggers, std::vector<std::string>{"levelrace"});
}

TEST_F(LandingSequenceTest, AStepThatNeverAnswersIsDroppedUnlessItHasOpenedAPopup) {
    const struct {
        bool moves, opensPopup;
        double droppedAfter;
        const char* kind;
    } CASES[] = {{false, false, 5, "(idle)"}, {true, false, 15, "(hard_ceiling)"}, {false, true, 60, nullptr}};

    for (auto& stall : CASES) {
        steps->popups = {{XPChangeEvent, std::nullopt}, {RatingPromptCheck, 0}};
        steps->started.clear();
        steps->onStart = [&](LandingScreenEventTypes type) {
            popups->count = stall.opensPopup && type == XPChangeEvent;
        };
        auto run = coordinator->RunSequenceAsync();
        for (double time = 0.5; time < stall.droppedAfter; time += 0.5) {
            if (stall.moves) LandingScreenActivityTicker::Bump();
            Pass(0.5);
        }
        EXPECT_EQ(steps->started, Types{XPChangeEvent});
        if (stall.opensPopup) steps->last->Complete(/*popupOpened=*/false);
        Pass(1);
        EXPECT_EQ(steps->started, (Types{XPChangeEvent, RatingPromptCheck}));
        EXPECT_TRUE(run.IsDone());
        if (stall.kind) ExpectError(stall.kind);
    }
}

TEST_F(LandingSequenceTest, AStepIsNotTimedWhileThePlayerReadsAnEarlierPopup) {
    steps->popups = {{XPChangeEvent, 1}, {RatingPromptCheck, std::nullopt}};
    steps->onStart = [&](LandingScreenEventTypes) { popups->count = 1; };
    auto run = coordinator->RunSequenceAsync();
    Pass(60);
    ASSERT_EQ(steps->started, (Types{XPChangeEvent, RatingPromptCheck}));
    EXPECT_FALSE(run.IsDone());
    popups->count = 0;
    Pass(6);
    EXPECT_TRUE(run.IsDone());
    ExpectError("(idle)");
}

TEST_F(LandingSequenceTest, ARunThatIsCancelledOrFailsStillEnds) {
    int exits = 0;
    Signals::Connect<LandingSequenceExit>([&] { ++exits; });
    steps->popups = {{XPChangeEvent, std::nullopt}, {RatingPromptCheck, 0}};
    CancelSource leave;
    coordinator->RunSequenceAsync(leave.Token()).Forget();
    coordinator->RunSequenceAsync().Forget();
    leave.Cancel();
    Pass(1);
    EXPECT_EQ(steps->started, Types{XPChangeEvent});
    EXPECT_EQ(exits, 1);
    EXPECT_FALSE(manager->IsFirstMetaVisitThisSession());

    steps->onStart = [](LandingScreenEventTypes) { throw Error("broken"); };
    RunSequence();
    ExpectError("Sequence failed with exception broken");
    EXPECT_EQ(exits, 2);
    EXPECT_FALSE(coordinator->IsSequenceRunning());
}

TEST_F(LandingSequenceTest, BadgesAreSortedAndPlacedByTheirLists) {
    Configure(R"({"LeftSideBadges": ["A", "B", "C"], "RightSideBadges": ["C", "D"]})");
    for (auto [name, priority] : {std::pair("A", 3), {"C", 1}, {"D", 1}, {"E", 0}})
        EXPECT_EQ(manager->BadgeSortingPriority(name), priority) << name;
    EXPECT_EQ(manager->GetBadgePosition("C"), events::BadgePosition::Left);
    EXPECT_EQ(manager->GetBadgePosition("D"), events::BadgePosition::Right);
    EXPECT_EQ(manager->GetBadgePosition("E"), events::BadgePosition::Left);
    ExpectError("'E' missing from badge config");
}

}  // namespace
}  // namespace game::landing
