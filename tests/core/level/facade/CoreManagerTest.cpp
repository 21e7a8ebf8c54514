#include "core/level/facade/CoreManager.h"

#include "Support.h"
#include "core/level/analytics/LevelSummaryAnalyticsHandler.h"
#include "core/level/facade/LevelLostFlow.h"
#include "core/level/facade/LevelWonFlow.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "core/level/facade/PreLevelChoice.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/scene/Assets.h"
#include "platform/sdk/OsprinServices.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/SyncManager.h"
#include "shared/contracts/ILevelEndPopup.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {
namespace {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;
using records::PreLevelBoosterID;
using records::Screens;

struct Lives : bases::LifeManagerBase {
    int lives = 5, most = 5;

    int CurrentMaxLifeAmount(bool) override { return most; }

    void ConsumeLivesProducts(bool) override {}

    void ConsumeLife() override { --lives; }

    int GetLives(bool) override { return lives; }

    void AddLives(int amount, bool, bool ignoreMaxLives, bool) override {
        lives = ignoreMaxLives ? lives + amount : std::min(most, lives + amount);
    }

    void AddLives(int amount, records::AddLifeUpdateMode, bool ignore) override {
        AddLives(amount, true, ignore, true);
    }

    bool IsUnlimitedLivesEnabled() override { return false; }

    void ConsumeLifeRefillProduct(const parameters::IngameProduct&, const std::string&, const std::string&) override {
        lives = most;
    }

    float GetSecondsToNextLife() override { return -1; }
};

// Popups that show nothing. A test puts one in where the puzzle is to find it.
template <class Contract> struct Popup : Object, Contract {
    std::vector<Action<>> onClose;
    bool open = true;

    void Init(const Ref<ui::PopupHost>&, const ui::PopupContent&) override {}

    void Close() override {
        open = false;
        for (auto& action : std::exchange(onClose, {})) action();
    }

    std::vector<Action<>>& OnCloseActions() override { return onClose; }

    void PlayAppearAnimation() override {}
};

struct OutOfMoves : Popup<IOutOfMovesPopup>, ILossAversionFlowHandler {
    Actions<> buy, giveUp;
    Actions<bool> video;
    Action<> shopClosed, shopOpened, flowEnds;

    void SelectAdPlacement(bool, bool) override {}

    bool IsAdsButtonAvailable() override { return false; }

    Task<> SetupExtraMovesAsync(int, int, Ref<IPlayerStatistics>) override { return CompletedTask(); }

    void SetDifficultySkin(records::DifficultyLabelType) override {}

    Actions<>& Callback1() override { return buy; }

    Actions<>& Callback2() override { return giveUp; }

    Actions<bool>& CallbackExtraMoves() override { return video; }

    Ref<ILossAversionFlowHandler> LossAversionFlowHandler() override { return this; }

    void CloseWithCelebration(Action<> callback, bool) override {
        Close();
        callback();
    }

    Action<>& ShopCloseCallback() override { return shopClosed; }

    Action<>& ShopOpenCallback() override { return shopOpened; }

    void SendAnalytics(records::LossAversionPlayerAction) override {}

    void InitLossAversionFlow(const Ref<IPlayerStatistics>&, Action<> onEnd, records::DifficultyLabelType,
                              records::LossAversionState) override {
        flowEnds = onEnd;
    }

    void AdvanceState() override { flowEnds(); }
};

struct OutOfLives : Popup<IOutOfLivesPopup> {
    Actions<> free, buy, decline, video;

    void Setup(const parameters::IngameProduct&, bool, const std::string&) override {}

    Actions<>& OnFreeLivesClicked() override { return free; }

    Actions<>& Callback1() override { return buy; }

    Actions<>& Callback2() override { return decline; }

    Actions<>& Callback3() override { return video; }
};

struct Popups : Object, IPopupService {
    Func<Ref<Object>> outOfMoves, outOfLives;  // They make a popup. Without one, the popup does not exist.
    Ref<Object> last;
    std::vector<Ref<Object>> shown;

    Ref<Object> ShowOf(ui::ViewType type, const ui::PopupContent&, const ui::PopupAnalytics&) override {
        for (auto& make : {outOfMoves, outOfLives}) {
            auto popup = make ? make() : nullptr;
            if (!popup || !type.is(*popup)) continue;
            SetOwned(popup.GetCell());  // The screen owns its popups, since their buttons' actions refer to them.
            shown.push_back(popup);
            return last = popup;
        }
        return nullptr;
    }

    ~Popups() override {
        for (auto& popup : shown) MarkDestroyed(popup.GetCell());
    }

    Ref<Object> ShowTemplate(ui::ViewType, const Ref<Entity>&, const Ref<IPopupContent>&, const ui::PopupAnalytics&,
                             const Ref<parameters::GameParametersBase>&) override {
        return nullptr;
    }

    Ref<Object> ShowMade(Func<Ref<Object>>, const ui::PopupAnalytics&) override { return nullptr; }

    bool IsOpenOf(ui::ViewType) override { return false; }

    Ref<Object> GetOpenedOf(ui::ViewType, bool, const ui::PopupAnalytics&) override { return nullptr; }

    void CloseOf(ui::ViewType, bool) override {}

    Ref<Object> OpenBannerOf(ui::ViewType) override { return nullptr; }

    bool IsBannerOpenOf(ui::ViewType) { return false; }

    bool IsBannerOpenOf(ui::ViewType, bool) override { return false; }

    Ref<Object> GetOpenedBannerOf(ui::ViewType) override { return nullptr; }

    void CloseBannerOf(ui::ViewType, bool) override {}
};

// The levels of these tests have only goals, which is too little for a summary.
struct NoSummaries : LevelSummaryAnalyticsHandler {
    void TrySendLevelSummaryAnalytics(records::SummaryTrigger) override {}
};

class CoreManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto& services = *Scenes::Services();
        Installer::Run("App", services);
        services.Instance<bases::LifeManagerBase>(lives.As<bases::LifeManagerBase>());
        services.Instance<IPopupService>(popups.As<IPopupService>());
        services.Single<NoSummaries, ILevelSummaryAnalyticsHandler>();
        services.Start();
        prefs = services.Resolve<IUserPrefs>();
        prefs.As<runtime::IInitializableWithInit>()->Init();
        osprin::OsprinSDK::InitializeWithPath(Files::UserFolder());
        services.Resolve<sdk::OsprinServices>()->Init();
        services.Resolve<server::ClientOperationManager>()->Init();
        core = services.Resolve<CoreManager>();
        core->Init({});
        outOfMoves = services.Resolve<OutOfMovesFlow>();
        lost = services.Resolve<LevelLostFlow>();
        choice = services.Resolve<PreLevelChoice>();
        inventory = services.Resolve<inventory::InventoryBase>();
        Signals::Connect<LoadCoreLevelEvent>(
            [this](LoadCoreLevelEvent* e) { log += e && e->IsRetry ? "retry " : "next "; });
        Signals::Connect<LoadMetaSceneEvent>([this] { log += "meta "; });
        Signals::Connect<LevelFailed>([this](LevelFailed& e) { log += e.MovesSpend ? "lost " : "left "; });
        Signals::Connect<LevelCompleted>([this](LevelCompleted&) { log += "won "; });
        Signals::Connect<MoveCountEvent>([this](MoveCountEvent& e) {
            if (e.Type == records::MoveEventType::Add) log += "+" + std::to_string(e.Moves) + " ";
        });
    }

    void OpenLevel(int movesMade, int reward = 0) {
        level = Instantiate(Assets::Template("Level", Json::Parse(R"({
            "TevikLevel": { "levelGoals": "#Level" }, "LevelGoals": { "tevikLevel": "#Level" } })")))
                    ->Find<TevikLevel>();
        auto goals = New<records::LevelGoalsData>();
        goals->MovesAmount = 20;
        goals->Goals.push_back({.Type = records::GoalType::Collect, .TargetId = 1, .Amount = 10});
        if (reward) goals->Goals.push_back({.Type = records::GoalType::Reward, .Amount = reward});
        level->LevelGoals()->SetData(goals);
        level->LevelGoals()->Init();
        Signals::Send(BeforeStartLevelEvent{.CurrentLevel = core->CurrentLevelNumber()});
        for (int i = 1; i <= movesMade; ++i) {
            MoveCountEvent move{.Moves = 1, .Type = records::MoveEventType::Remove};
            move.CurrentLevel = core->CurrentLevelNumber();
            Signals::Send(std::move(move));
            if (i == 3) outOfMoves->OnLevelStartMoveLimitReached();
        }
        log.clear();
    }

    Ref<Lives> lives = New<Lives>();
    Ref<Popups> popups = New<Popups>();
    Ref<IUserPrefs> prefs;
    Ref<CoreManager> core;
    Ref<OutOfMovesFlow> outOfMoves;
    Ref<LevelLostFlow> lost;
    Ref<PreLevelChoice> choice;
    Ref<inventory::InventoryBase> inventory;
    Ref<TevikLevel> level;
    std::string log;
};

TEST_F(CoreManagerTest, AWonLevelGivesTheLifeBackAndLeadsToTheNext) {
    OpenLevel(4);
    EXPECT_EQ(lives->lives, 4);
    Signals::Connect<LevelCompleted>([] { throw Error("a live event is broken"); });
    Scenes::Services()->Resolve<LevelWonFlow>()->LevelCompleted();
    EXPECT_EQ(core->ExitScreen(), Screens::completed);
    RunFrames(2);
    EXPECT_EQ(log, "won next ");
    EXPECT_EQ(lives->lives, 5);
    EXPECT_EQ(core->CurrentLevelNumber(), 2);
    ExpectError("a live event is broken");
}

TEST_F(CoreManagerTest, HowALevelIsLeftDependsOnWhatWasPlayed) {
    struct Case {
        int moves, reward;
        Screens exit;
        const char* log;
        int lives;
    };

    for (auto& c : {Case{2, 0, Screens::pause, "left meta ", 5},   // It is early and costs nothing.
                    Case{3, 0, Screens::pause, "lost retry ", 4},  // Without a play popup, the next try begins at once.
                    Case{9, 0, Screens::failed, "lost retry ", 4},  //
                    Case{9, 5, Screens::failed, "lost meta ", 5}}) {
        lives->lives = 5;
        int counted = 0;
        auto listening = Signals::Connect<LevelAttemptCounted>([&] { ++counted; });
        OpenLevel(c.moves, c.reward);
        listening.Dispose();
        EXPECT_EQ(counted, c.moves < 3 ? 0 : 1) << "A level with a reward goal costs no life, but its attempt counts.";
        lost->LevelFailed(true, c.exit);
        EXPECT_EQ(log, c.log) << c.moves << " moves";
        EXPECT_EQ(lives->lives, c.lives) << c.moves << " moves";
        DestroyNow(level->Owner());
        core->Reset();
        core->Init({});
    }
}

TEST_F(CoreManagerTest, AnEventsPopupAfterALostLevelComesBeforeTheNextTry) {
    struct Event : Object, ILevelEndPopup {
        Action<bool> onComplete;

        Ref<IEvent> LevelEndEvent() override { return nullptr; }

        bool ShouldShowPopupAfterFailure() override { return true; }

        void ShowEventPopup(Action<bool> callback) override { onComplete = callback; }
    };

    auto event = New<Event>();
    Scenes::Services()->Instance<ILevelEndPopup>(event.As<ILevelEndPopup>());
    OpenLevel(5);
    lost->LevelFailed(true, Screens::failed);
    EXPECT_EQ(log, "lost ");
    event->onComplete(true);
    EXPECT_EQ(log, "lost retry ");
}

TEST_F(CoreManagerTest, EachEndOfTheOfferOfLivesLeadsOnOnce) {
    const std::tuple<const char*, Action<OutOfLives&>, std::string> CASES[] = {
        // Without a popup to decide in, the level is left.
        {"declined", [](OutOfLives& offer) { offer.decline(); }, "lost meta "},
        {"closed by itself, because the lives are full", [](OutOfLives& offer) { offer.Close(); }, "lost meta "},
        {"a video brought a life", [](OutOfLives& offer) { offer.video(); }, "lost retry "},
    };
    popups->outOfLives = [] { return New<OutOfLives>(); };
    for (auto& [name, end, expected] : CASES) {
        log.clear();
        lives->lives = 1;
        OpenLevel(5);
        lost->LevelFailed(true, Screens::failed);
        auto offer = popups->last.As<OutOfLives>();
        ASSERT_TRUE(offer) << name;
        lives->lives = 1;
        end(*offer);
        EXPECT_EQ(log, expected) << name;
    }
}

TEST_F(CoreManagerTest, ExtraMovesArePaidOnceAndOfferedAgainWhenNoneCame) {
    inventory->SetItemCount(ItemType::Currency, InventoryStrings::CurrencyHardCoin, 60);
    popups->outOfMoves = [] { return New<OutOfMoves>(); };
    OpenLevel(20);
    outOfMoves->StartOutOfMovesFlow();
    auto first = popups->last.As<OutOfMoves>();
    first->buy();
    EXPECT_EQ(log, "+5 ");
    EXPECT_EQ(inventory->GetCoins(), 50);
    EXPECT_EQ(popups->last, first);

    outOfMoves->StartOutOfMovesFlow();  // This is within two seconds.
    popups->last.As<OutOfMoves>()->buy();
    ExpectError("too frequently");
    EXPECT_EQ(log, "+5 ");
    EXPECT_EQ(inventory->GetCoins(), 50);
    RunFrames(150);
    auto again = popups->last.As<OutOfMoves>();
    EXPECT_TRUE(again->open);
    again->buy();
    EXPECT_EQ(log, "+5 +5 ");

    outOfMoves->StartOutOfMovesFlow();
    popups->last.As<OutOfMoves>()->giveUp();
    EXPECT_EQ(log, "+5 +5 lost retry ");
}

TEST_F(CoreManagerTest, ALevelThatCannotBeLoadedLeadsBackAndLeavesTheWayFree) {
    for (int i = 0; i < 2; ++i) {
        core->LoadEditorLevel("no document");
        for (int frame = 0; frame < 100 && log.empty(); ++frame) RunFrames(1);
        EXPECT_EQ(log, "meta ");
        log.clear();
        TakeErrors();
    }
    Signals::Send<LoadCoreLevelEvent>();
    Signals::Send<LoadCoreLevelEvent>();
    ExpectError("Caught double level load event on Saga Progress");
}

TEST_F(CoreManagerTest, ChosenBoostersAreUsedUpOnce) {
    inventory->SetItemCount(ItemType::PreLevelBooster, "Booster2", 2);
    choice->SetPreLevelBooster(PreLevelBoosterID::Booster1, true, true);
    choice->SetPreLevelBooster(PreLevelBoosterID::Booster2, true, false);
    choice->SetPreLevelBooster(PreLevelBoosterID::Booster2, true, true);  // The first choice stays.
    choice->SetPreLevelBooster(PreLevelBoosterID::Booster3, true, false);
    choice->SetPreLevelBooster(PreLevelBoosterID::Booster3, false, false);
    EXPECT_EQ(choice->SelectedPreLevelBoosters().At(PreLevelBoosterID::Booster2).Type, records::BlastFlag::FourWay);
    choice->ClearPreLevelBoosters(true);
    EXPECT_TRUE(choice->PreLevelBoosterUsed(0) && choice->PreLevelBoosterUsed(1) && !choice->PreLevelBoosterUsed(2));
    choice->ClearPreLevelBoosters(true);
    EXPECT_FALSE(choice->PreLevelBoosterUsed(1));
    EXPECT_EQ(inventory->GetItemCount(ItemType::PreLevelBooster, "Booster2"), 1);
}

TEST_F(CoreManagerTest, LevelsShipWithTheGame) {
    EXPECT_EQ(core->Library()->CurrentLevelContentType(), records::LevelContentType::BuiltIn);
    EXPECT_GE(core->Library()->TotalLevelCount(), 10);
    auto info = WaitFor(core->LevelLoader()->LoadLevelInfoByNumberAsync(3, {}));
    ASSERT_TRUE(core->FindLevelGoalsFromLevelData(info, ""));
    EXPECT_EQ(core->GetCurrentLevelTagDebug(), "BuiltIn");
    ExpectError("mismatch");  // The tag cached for analytics does not match the level's.
    EXPECT_GT(core->GetCoreLevelAnalytics()->DifficultyTarget, -1);
}

}  // namespace
}  // namespace game::level
