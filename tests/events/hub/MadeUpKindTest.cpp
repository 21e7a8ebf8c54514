// A kind of event that exists only here runs in the real game. The test plays its share of the server.
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/ui/Canvas.h"
#include "events/MadeUpEvents.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/framework/EventStates.h"
#include "events/framework/JoinEventLeaderboard.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventEndStrategy.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Display.h"
#include "framework/runtime/StartUp.h"
#include "journeys/Journey.h"
#include "journeys/LeaveLevel.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "platform/osprin/Script.h"
#include "server/operations/EventOperation.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/ILossAversion.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/skins/EventSkin.h"

namespace game::events {
namespace {

using contracts::NotificationCancelEvent;
using contracts::NotificationRequestEvent;
using records::EventStatus;
using records::EventType;

class BakingEvent : public SinglePlayerEvent {};

struct BakingState : CoreEventState {};

class BakeOperation : public server::EventOperation {
public:
    int cakes;

    explicit BakeOperation(std::string eventId = "", int cakes = 0)
        : EventOperation("Bake", std::move(eventId)), cakes(cakes) {}

protected:
    void DescribePayload(Fields& f) override { f("cakes", cakes); }
};

class BakingManager : public EventManagerBase<BakingEvent, BakingState> {
public:
    BakingManager() : EventManagerBase("BakingManager", EventType::Baking) {}

protected:
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override {
        if (operationId != "Bake") return EventManagerBase::ApplyOperation(evt, operationId, payload);
        evt.score += static_cast<int>(payload["cakes"].AsInt());
        return payload["cakes"].AsInt() > 0 && payload["timestamp"].AsInt() > evt.start;
    }

    bool IsEventJoined(const Event& evt) override { return evt.score > 0; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

class JarEvent : public SinglePlayerTierEvent {  // It has a paid track of its own, and reveals a collection.
public:
    std::vector<SinglePlayerEventReward> lids;
    bool hasOpener = false;

    void Describe(Fields& f) override {
        SinglePlayerTierEvent::Describe(f);
        f("lids", lids)("hasOpener", hasOpener);
    }

    const std::vector<SinglePlayerEventReward>& PaidRewards() const override { return lids; }

    void SetPaidRewardClaimed(int index) override { lids.at(static_cast<std::size_t>(index)).SetClaimed(); }

    bool PassPurchased() const override { return hasOpener; }

    contracts::Parameters GetProgressAnalyticsParameters(int lastReward) const override {
        return {{"last_reward", std::to_string(lastReward)}};
    }
};

class JarManager : public EventManagerBase<JarEvent, EventCollectionState> {
public:
    JarManager() : EventManagerBase("JarManager", EventType::MiniGame) {}

protected:
    bool IsEventJoined(const Event&) override { return false; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

class LongEnd : public DefaultEventEndStrategy {  // It has something else to show than one popup.
public:
    using DefaultEventEndStrategy::DefaultEventEndStrategy;
    static inline Action<bool> s_onClose;

    Ref<ui::Popup> OnEventEnd(const Parameters&, Action<bool>& onClose) override {
        s_onClose = std::move(onClose);
        return nullptr;
    }
};

class BakingRules : public EventRules {
public:
    static inline bool s_endsItself = false;

    BakingRules() : EventRules(EventType::Baking) {}

    bool EndsItself(const Event&) override { return s_endsItself; }

    Ref<EventEndStrategyBase> MakeEndStrategy(const Ref<Event>& ev) override {
        return m_container->Create<LongEnd>(ev->Id());
    }

    int Points(const Ref<Event>& ev, const Stats&) override { return ev->Id() == "burnt" ? throw Error("burnt") : 5; }

private:
    Inject<Container> m_container;
};

struct Reports : Object, IEventFrameworkAnalytics {
    static inline std::vector<std::string> s_sent;

    void SendAnalytics(const std::string& name, const contracts::Parameters& parameters) override {
        s_sent.push_back(name + " " + parameters.At("event_id"));
    }
};

struct Templates : EventTemplates {
    AnyRef Resolve(Fields& f, const Json& name, const RefType& type) override {
        if (name.AsText() != "festive") return EventTemplates::Resolve(f, name, type);
        auto skin = New<skins::EventSkin>();
        Json json = Json::Parse(R"({"m_bgState":"Texture2D","TokenNameLocalization":"cakes"})");
        Fields fields(json, this);
        skin->Describe(fields);
        skin->MetaBackground = Assets::Get<Sprite>("art/home/page_backdrop");
        skin->TrophyFlier.Sprites = {{"Flier", Assets::Get<Sprite>("art/icons/key")}};
        return skin;
    }
};

bool s_isInstalled = false;

void InstallBaking(Container& c) {
    if (!s_isInstalled) return;
    c.Single<BakingManager, EventKindManager>();
    c.Single<JarManager, EventKindManager>();
    c.Single<BakingRules, EventRules>();
    c.Single<Reports, IEventFrameworkAnalytics>();
}

EVENT_CLASS(BakingEvent);
EVENT_LIST(99, "bakingEvents", BakingEvent);
EVENT_CLASS(JarEvent);
EVENT_LIST(98, "jarEvents", JarEvent);
OPERATION(BakeOperation, server::OperationClass::NOT_STORED);
EVENT_OPERATION("Bake", BakeOperation, payload.Int("cakes"));
INSTALLER("App", InstallBaking, 1099);

class MadeUpKind : public Journey {
protected:
    void SetUp() override {
        s_isInstalled = true;
        BakingRules::s_endsItself = false;
        Reports::s_sent.clear();
        Begin({.level = 5, .atHome = true});
        Connect();
    }

    void TearDown() override {
        Journey::TearDown();
        s_isInstalled = false;
    }

    void Connect() {
        auto edit = [this](Json& state) {
            state.Set(m_listName, m_events);
            Json inventory = state["inventory"], bundles = inventory["itemBundles"];
            for (auto& bundle : m_bundles.Items()) bundles.Add(bundle);
            inventory.Set("itemBundles", bundles);
            state.Set("inventory", inventory);
        };
        EditPlayerStates(edit, &m_isDown);
        Configure("Baking", "");
    }

    // The members come first, so they take the place of the usual ones.
    Ref<EventConfiguration> Configure(const std::string& name, const std::string& members) {
        return AddConfiguration<Templates>(
            "{" + members +
            R"("ScoreType":"SinglePlayer","IsSinglePlayer":true,"BundleSourceType":"SpecialEvent",
            "UseSecondaryBundle":true,"SecondaryBundleType":"SinglePlayerEventProgress","Name":")" +
            name + "\"}");
    }

    // The event began an hour ago.
    Json& Offer(const std::string& id, double hoursLeft = 5) {
        auto& event = m_events.Add(Json::Parse(R"({"eventType":"Baking","configuration":"Baking",
            "completionReward":[{"type":"Currency","id":"HardCoin","amount":100}],
            "rewards":[{"price":5,"items":[{"type":"Currency","id":"HardCoin","amount":10}]},
                       {"price":9,"items":[{"type":"Currency","id":"HardCoin","amount":20}]}]})"));
        event.Set("id", id);
        event.Set("start", int64_t((Time::Utc() - 3600) * 1000));
        event.Set("end", int64_t((Time::Utc() + hoursLeft * 3600) * 1000));
        return event;
    }

    void Sync() {
        auto done = std::make_shared<bool>();
        Hub()->RefreshData([done] { *done = true; });
        WaitUntil("the flush", [=] { return *done; });
    }

    std::vector<std::string> Participating() {
        std::vector<std::string> ids;
        for (auto& ev : Hub()->GetAllParticipatingEvents(/*onlyEligible=*/true)) ids.push_back(ev->Id());
        return ids;
    }

    Ref<EventManager> Hub() { return Service<EventManager>(); }

    Ref<BakingManager> Manager() { return Service<BakingManager>(); }

    Json m_events = Json().MakeArray(), m_bundles;
    const char* m_listName = "bakingEvents";
    bool m_isDown = false;
};

using Ids = std::vector<std::string>;

TEST_F(MadeUpKind, OnlyRunningEventsForWhichThePlayerIsReadyTakePart) {
    Offer("late", 9);
    Offer("soon", 2);
    Offer("soon", 3);
    Offer("over", -0.5);
    Offer("locked").Set("requiredSagaLevel", 6);
    Offer("unknown").Set("configuration", "../config/GameParameters");
    Offer("");
    Sync();
    ExpectFinding("is skipped");
    EXPECT_EQ(Participating(), (Ids{"late", "soon"}));
    EXPECT_EQ(Hub()->GetCurrentEvent<SinglePlayerEvent>()->Id(), "soon");
    EXPECT_EQ(Hub()->GetEndedOrCurrentEvent<BakingEvent>()->Id(), "over");
    EXPECT_FALSE(Hub()->GetEventById<SinglePlayerTierEvent>("soon"));
    EXPECT_EQ(Manager()->GetEventStatus("missing"), EventStatus::Invalid);
    m_events = Json().MakeArray();
    Sync();
    EXPECT_TRUE(Hub()->GetAllEvents().empty());
}

TEST_F(MadeUpKind, ARewardIsAtStakeOnlyIfTheLevelWouldReachIt) {
    Configure("Pies", R"("Skin":"festive",)");
    auto& event = Offer("cakes");
    event.Set("configuration", "Pies");
    event.Set("rewards", Json::Parse(R"([{"price":10,"items":[]},{"price":20,"items":[]},{"price":40,"items":[]}])"));
    Sync();
    EnterLevel();
    using Stages = std::vector<std::pair<int, int>>;
    const std::pair<int, Stages> CASES[] = {{4, {}}, {5, {{0, 10}}}, {14, {}}, {15, {{10, 20}}}, {40, {}}};
    for (auto& [score, expected] : CASES) {  // A level earns 5 points.
        Hub()->GetEventById("cakes")->score = score;
        Stages stages;
        for (auto& entry :
             Service<contracts::ILossAversionChecker>()->GetRewardLossAversion(Service<contracts::IPlayerStatistics>()))
            stages.emplace_back(entry.currentRewardScore, entry.nextRewardScore);
        EXPECT_EQ(stages, expected) << score;
    }
}

TEST_F(MadeUpKind, OnlyTheFirstTryWarnsOfAnEventThatCountsFirstTries) {
    Configure("Pies", R"("Skin":"festive","ScoreType":"FirstAttempt",)");
    auto& event = Offer("cakes");
    event.Set("configuration", "Pies");
    event.Set("rewards", Json::Parse(R"([{"price":50,"items":[]}])"));
    Sync();
    for (bool isFirstTry : {true, false}) {
        EnterLevel();
        LeaveLevel(*this);
        EXPECT_EQ(Shows("first-try bonus"), isFirstTry);
        while (IsOpen("ExitLevelPopup")) {
            Tap("ExitLevelPopup/Leave");
            Wait(1);
        }
    }
}

TEST_F(MadeUpKind, AnEventWithABrokenRecordIsSkippedAndTheOthersGoOn) {
    Offer("first", 9);
    Offer("broken").Set("rewards", "none");
    m_events.Add(Json(7));
    Offer("last");
    Sync();
    ExpectFinding("An event in bakingEvents is skipped");
    EXPECT_EQ(Participating(), (Ids{"first", "last"}));
}

TEST_F(MadeUpKind, ALevelIsWonAndScoresBesideBrokenRecordsAndStates) {
    Offer("bad end").Set("end", "tomorrow");
    Offer("bad tier").Set("rewards", Json::Parse(R"([{"items":7}])"));
    Offer("bad state").Set("state", Json::Parse(R"({"Baking":"[1,"})"));
    Offer("cakes");
    Sync();
    for (auto id : {"bad end", "bad tier"}) ExpectFinding(std::string("is skipped (id \"") + id);
    EXPECT_FALSE(Manager()->IsOffline());
    EXPECT_EQ(Participating(), (Ids{"bad state", "cakes"}));
    EXPECT_EQ(Manager()->GetEventState(*Manager()->FindEvent("bad state"))->TotalScore, 0);
    ExpectFinding("Failed to deserialize");

    m_isDown = true;
    EnterLevel();
    WinLevel();
    EXPECT_EQ(Hub()->GetEventById("cakes")->score, 5);
}

TEST_F(MadeUpKind, AnEventTakesPartOnceItsBundleHasBroughtItsConfigurationAndCollection) {
    auto folder = Files::CacheFolder() + "/jars";
    const std::map<std::string, std::string> FILES{
        {"Bundle", R"({"asset":"BundleContents","assets":{"EventConfiguration":["Jars"]}})"},
        {"Jars", R"({"asset":"EventConfiguration","Name":"Jars","EndedPopupType":"CustomPopup",
                      "CollectionData":"bundles/jars/Pieces"})"},
        {"Pieces", R"({"asset":"EventCollectionData","m_shuffleData":true,
                       "m_names":["a","b","c","d","e"],"m_descriptions":["A","B","C","D","E"]})"}};
    for (auto& [name, text] : FILES) ASSERT_TRUE(Files::Write(folder + "/bundles/jars/" + name + ".json", text));
    auto shipped = Content::Folders(), folders = shipped;
    folders.push_back(folder);
    Content::SetFolders(folders);
    const_cast<OrderedSet<std::string>&>(Service<contracts::IAssetBundleLocalRepository>()->IncludedBundles())
        .Add("jars");
    m_listName = "jarEvents";
    for (std::string name : {"jars", "nowhere"}) {
        for (bool isOver : {false, true}) {
            auto& event = isOver ? Offer("over " + name, -0.5) : Offer(name);
            event.Set("configuration", "Jars");
            event.Set("assetBundle", name);
        }
        m_bundles.Add(Json::Parse(R"({"Id":"over )" + name + R"(_0","source":"NimbraAlbum",
            "items":[{"type":"Currency","id":"HardCoin","amount":5}]})"));
    }
    Sync();
    ASSERT_EQ(Hub()->GetUnclaimedBundles().size(), 1u) << "The other event can still show its own end.";
    EXPECT_EQ(Hub()->GetUnclaimedBundles()[0]->Id, "over nowhere_0");
    Wait(3);
    Content::SetFolders(shipped);
    ASSERT_EQ(Participating(), (Ids{"jars", "over jars"}));

    auto ev = Hub()->GetEventById("jars");
    auto order = Hub()->GetCollectionState(ev)->CollectionIndexes;
    EXPECT_TRUE(std::ranges::is_permutation(order, std::vector{0, 1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(Hub()->GetCollectionState(ev)->CollectionIndexes, order) << "The order is made once.";
    auto pieces = Hub()->GetCollectionData(ev);
    EXPECT_EQ(Hub()->GetEventCollectionNextName(ev), pieces->GetName(order[0]));
    EXPECT_EQ(pieces->GetName(5), pieces->GetName(0));
    for (int i = 0; i < 5; ++i) EXPECT_EQ(pieces->GetName(i), ToLower(pieces->GetDescription(i)));
}

TEST_F(MadeUpKind, RemindersAnnounceAStartAndTheEndOfAnEventThatWasSeen) {
    auto settings = Json::Parse(R"({"sendStartNotifications":true,"startNotificationLocalization":"NO/SuchText",
                                    "sendEndNotifications":true,"hoursBeforeEndNotification":2})");
    Configure("Baking", R"("Skin":"festive",)");
    for (auto [id, hoursLeft] : {std::pair{"seen", 5.0}, {"unseen", 6.0}, {"too late", 2.1}})
        Offer(id, hoursLeft).Set("notificationConfiguration", settings);
    auto& coming = Offer("coming", 9);
    coming.Set("notificationConfiguration", settings);
    coming.Set("start", int64_t((Time::Utc() + 3600) * 1000));
    Sync();
    for (auto id : {"seen", "too late"}) Hub()->IncreaseViewCount(Hub()->GetEventById(id));

    Ids sent;
    auto requests = Signals::Connect<NotificationRequestEvent>([&](NotificationRequestEvent& request) {
        if (!request.NotificationId.starts_with("Event_")) return;
        auto minutes = std::lround((request.DeliveryTime - Time::Utc()) / 60);
        sent.push_back(request.MessageOverride.substr(0, 5) + std::to_string(minutes));
    });
    auto cancels = Signals::Connect<NotificationCancelEvent>([&](NotificationCancelEvent& cancel) {
        if (cancel.NotificationId == "Event_End") sent.push_back("cancelled");
    });
    Sync();
    requests.Dispose();
    cancels.Dispose();
    EXPECT_EQ(sent, (Ids{"There180", "cancelled", "Join 60"}));
}

TEST_F(MadeUpKind, APaidTierPaysOnceAndClaimsAndTheEndAreReported) {
    Configure("Baking", R"("IsSeasonPass":true,"BannerTemplate":"ui/kit/FrameBadge",)");
    m_listName = "jarEvents";
    auto& event = Offer("jars");
    event.Set("score", 9);
    event.Set("hasOpener", true);
    event.Set("lids", Json(event["rewards"]));
    Sync();
    Ids sent;
    auto listening = osprin::Script::Current().onAnalyticsEvent.Add([&](auto& name, auto& values) {
        if (values.Get("event_id") != "jars") return;
        sent.push_back(name);
        for (auto key : {"event_name", "score_count", "last_reward", "event_screen_opened"})
            sent.back() += " " + values.Get(key, "-");
    });
    int coins = ItemCount("HardCoin");
    auto ev = Hub()->GetEventById("jars");
    for (int i = 0; i < 2; ++i) Service<EventRewardService>()->ClaimReward(ev, 1, {}, /*premium=*/true);
    Hub()->SendEventProgressAnalytics(ev, {.scoreOverride = 4});
    Hub()->IncreaseViewCount(ev);
    Hub()->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/false, /*sendAnalytics=*/true);
    listening.Dispose();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 2 * 30);
    EXPECT_EQ(sent, (Ids{"event_manual_reward_claimed Baking 9 1 -", "event_progress Baking 4 -1 -",
                         "event_complete Baking 9 - 1"}));
    EXPECT_EQ(Hub()->GetViewCount(ev), 0);
}

TEST_F(MadeUpKind, AWinOfflineScoresOnceAndSurvivesARestart) {
    Offer("cakes");
    Offer("burnt");
    Sync();
    m_isDown = true;
    EnterLevel();
    WinLevel();
    ExpectFinding("burnt");
    EXPECT_EQ(Hub()->GetEventById("cakes")->score, 5);
    EXPECT_EQ(Service<EventRewardService>()->HasProgressRewards(Hub()->GetEventById("cakes"), /*includeEmpty=*/false),
              true);
    SetOnline(false);
    Restart();
    EXPECT_EQ(Manager()->FindEvent("cakes")->score, 5);
}

TEST_F(MadeUpKind, AChangedEventIsSavedThoughNoPreferenceHasChanged) {
    Offer("cakes").Set("score", 5);
    Sync();
    Wait(60);
    Manager()->FindEvent("cakes")->score = 7;
    Manager()->OnEventsReceived(Manager()->GetAllEvents());
    Wait(40);
    SetOnline(false);
    Kill();
    EXPECT_EQ(Manager()->FindEvent("cakes")->score, 7);
}

TEST_F(MadeUpKind, GivingUpWarnsOfARewardWithinReachAndThenOfTheOtherEventsTokens) {
    for (auto name : {"Baking", "Cooking"}) Configure(name, R"("Skin":"festive",)");
    Offer("cakes").Set("score", 6);
    auto& soup = Offer("soup");
    soup.Set("configuration", "Cooking");
    soup.Set("rewards", Json::Parse(R"([{"price":6}])"));
    Sync();
    EnterLevel();
    LeaveLevel(*this);
    WaitForText("You'll miss an event reward!");
    EXPECT_EQ(TextOf("LossPanel/Bar"), "4/4");
    Tap("ExitLevelPopup/Leave");
    WaitForText("You'll lose this event progress");
    Wait(1);
    EXPECT_EQ(TextOf("LossPanel/Token/Amount"), "5");
}

TEST_F(MadeUpKind, EachTierAndTheCompletionPayOnce) {
    Offer("cakes").Set("score", 9);
    Sync();
    int coins = ItemCount("HardCoin");
    auto rewards = Service<EventRewardService>();
    auto ev = Hub()->GetEventById("cakes");
    for (int tier : {0, 0, 1, 1, 7, -1}) rewards->ClaimReward(ev, tier, {}, /*premium=*/false);
    rewards->ClaimReward(ev, 0, {}, /*premium=*/true);
    EXPECT_EQ(ItemCount("HardCoin"), coins + 30);
    rewards->ClaimReward(ev, rewards->GetFinalRewardBundleForEvent(ev), {});
    for (int i = 0; i < 2; ++i) Hub()->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/false, /*sendAnalytics=*/true);
    EXPECT_EQ(ItemCount("HardCoin"), coins + 130);
    EXPECT_TRUE(Hub()->IsEventCompleted("cakes", /*valueIfNotFound=*/false));
}

TEST_F(MadeUpKind, ATierThatWasClaimedOfflinePaysOnceThoughTheGameRestarts) {
    Offer("cakes").Set("score", 9);
    Sync();
    Wait(60);  // The events are saved before the claim.
    int coins = ItemCount("HardCoin");
    SetOnline(false);
    Service<EventRewardService>()->ClaimReward(Hub()->GetEventById("cakes"), 0, {}, /*premium=*/false);
    int claimed = ItemCount("HardCoin");
    EXPECT_GT(claimed, coins);
    Restart();
    Configure("Baking", "");
    Service<EventRewardService>()->ClaimReward(Hub()->GetEventById("cakes"), 0, {}, /*premium=*/false);
    EXPECT_EQ(ItemCount("HardCoin"), claimed);
}

TEST_F(MadeUpKind, AStateIsMergedAndTakesEffectOnlyWhenItIsWritten) {
    Offer("cakes").Set("state", Json::Parse(R"({"server":"kept","TotalScore":4})"));
    Offer("broken").Set("state", Json::Parse(R"({"Baking":"{"})"));
    Sync();
    auto ev = Manager()->FindEvent("cakes");
    auto state = Manager()->GetEventState(*ev);
    state->TotalScore += 3;
    EXPECT_EQ(Manager()->GetEventState(*ev)->TotalScore, 4);
    EXPECT_EQ(Manager()->SetEventState("cakes", state).Result(), EventRequestResponse::NoError);
    Manager()->GetEventState(*ev)->TotalScore = 99;
    EXPECT_EQ(Manager()->GetEventState(*ev)->TotalScore, 7);
    EXPECT_EQ(ev->State()["server"].AsText(), "kept");
    EXPECT_EQ(Manager()->GetEventState(*Manager()->FindEvent("broken"))->TotalScore, 0);
    ExpectFinding("Failed to deserialize");
}

TEST_F(MadeUpKind, AnOperationEndsWithTheServersVerdict) {
    using enum EventRequestResponse;
    Offer("cakes");
    Sync();

    struct Case {
        const char *eventId, *payload;
        bool isDown;
        EventRequestResponse verdict;
    };

    for (auto c : {Case{"cakes", R"({"cakes":2})", false, NoError},
                   {"cakes", R"({"cakes":0})", false, OperationError},
                   {"cakes", R"({"cakes":"2"})", false, OtherError},
                   {"pies", "{}", false, InvalidEventId},
                   {"cakes", R"({"cakes":2})", true, ServerError}}) {
        m_isDown = c.isDown;
        auto sending = Manager()->SendOperation(c.eventId, "Bake", Json::Parse(c.payload));
        WaitUntil("the verdict", [&] { return sending.IsDone(); });
        EXPECT_EQ(sending.Result(), c.verdict) << c.payload;
    }
    ExpectFinding("Cannot create BakeOperation, payload is missing 'cakes' field");
    EXPECT_TRUE(Manager()->IsOffline());
}

TEST_F(MadeUpKind, TheStartAndTheEndAreEachReportedOnce) {
    Offer("cakes", 0.01).Set("score", 1);
    Sync();
    Wait(11);
    bases::GameLoaderBase::LoaderInstance()->ReLogin(0);
    Wait(45);
    Sync();
    EXPECT_EQ(Reports::s_sent, (Ids{"event_start cakes", "event_end cakes"}));
}

TEST_F(MadeUpKind, TheHomeScreenWearsAnEventsPictureAndClearsEventsThatEndedEmpty) {
    Configure("Baking", R"("HasSpecialSkin":true,"Skin":"festive",)");
    EnterLevel();
    Offer("cakes");
    Offer("over", -0.5).Set("completionReward", Json().MakeArray());
    Sync();
    m_isDown = true;
    Tap("Pause");
    auto over = Hub()->GetEventById("over");
    EXPECT_FALSE(over->RewardsClaimed());
    Tap("PausePopup/Leave");
    WaitForScene("DezeroRava");
    Wait(1);
    EXPECT_TRUE(over->RewardsClaimed());
    auto shown = View::Named("SkinBackground");
    ASSERT_EQ(shown.size(), 1u);
    Area covered = shown[0]->Rect().World(), page = shown[0]->Parent()->Rect().World();
    EXPECT_GE(covered.Size().x, page.Size().x - 0.001f);
    EXPECT_GE(covered.Size().y, page.Size().y - 0.001f);
}

TEST_F(MadeUpKind, PrizesOfEventsThatHaveGoneAreOffered) {
    m_bundles = Json::Parse(R"([
        {"Id":"arena-20260105_final","source":"ZodidozUvovo","SourceData":"{\"eventId\":\"arena-20260105\"}"},
        {"Id":"milestone-20260105_0","source":"MilestoneEvent","SourceData":"MilestoneClaim"},
        {"Id":"league-20260105_final","source":"RankedLeague","SourceData":"{\"eventId\":\"league-20260105\"}"},
        {"Id":"RankedLeagueTopGiftBundle","source":"RankedLeague"},
        {"Id":"purchase-7","source":"IAP","SourceData":"{\"eventId\":\"piggybank-20260105\"}"},
        {"Id":"gift-3","source":"Gift"},
        {"Id":"cakes_0","source":"SinglePlayerEventProgress"}])");
    Offer("cakes");
    Offer("cake");
    Sync();
    Ids offered;
    for (auto& bundle : Hub()->GetUnclaimedBundles()) offered.push_back(bundle->Id);
    EXPECT_EQ(offered, (Ids{"arena-20260105_final", "milestone-20260105_0", "league-20260105_final"}));
    auto rewards = Service<EventRewardService>();
    EXPECT_TRUE(rewards->HasRewardForEvent(Hub()->GetEventById("cakes"), /*includeEmpty=*/true));
    EXPECT_FALSE(rewards->HasRewardForEvent(Hub()->GetEventById("cake"), /*includeEmpty=*/true));
}

TEST_F(MadeUpKind, ALongerEndTellsItselfWhenItIsOver) {
    Configure("Baking", R"("EndedPopupType":"CustomPopup",)");
    Offer("cakes", -0.5).Set("score", 9);
    Sync();
    std::vector<bool> closed;
    auto onClosed = [&](bool wasShown) { closed.push_back(wasShown); };
    Service<contracts::IEventPopupService>()->ShowEventPopup(Hub()->GetEventById("cakes"), onClosed, {});
    EXPECT_TRUE(closed.empty());
    std::exchange(LongEnd::s_onClose, {})(true);
    EXPECT_EQ(closed, std::vector{true});
}

TEST_F(MadeUpKind, TheHomeScreenGoesOnOnlyAfterALongerEnd) {
    Configure("Baking", R"("EndedPopupType":"CustomPopup",)");
    EnterLevel();
    Offer("cakes", -0.5).Set("score", 9);
    m_bundles.Add(Json::Parse(R"({"Id":"cakes_0","source":"SinglePlayerEventProgress",
                                  "items":[{"type":"Currency","id":"HardCoin","amount":5}]})"));
    Sync();
    auto isOver = std::make_shared<bool>();
    Signals::Connect<contracts::LandingSequenceExit>([isOver] { *isOver = true; });
    Tap("Pause");
    Tap("PausePopup/Leave");
    WaitUntil("the end", [] { return bool(LongEnd::s_onClose.target); });
    Wait(8);
    EXPECT_FALSE(*isOver);
    m_events = m_bundles = Json().MakeArray();
    Hub()->ClaimAndEndEvent(Hub()->GetEventById("cakes"), {}, /*forceRefresh=*/false, /*sendAnalytics=*/false);
    std::exchange(LongEnd::s_onClose, {})(true);
    WaitUntil("the rest of the visit", [=] { return *isOver; });
}

TEST_F(MadeUpKind, OnlyItsOwnStepEndsAnEventThatEndsItself) {
    BakingRules::s_endsItself = true;
    EnterLevel();
    Offer("cakes", -0.5).Set("score", 9);
    Offer("crumbs", -0.5);
    Sync();
    auto kept = Hub()->GetAllEvents();
    ASSERT_EQ(kept.size(), 2u);
    m_isDown = true;
    Tap("Pause");
    Tap("PausePopup/Leave");
    WaitForScene("DezeroRava");
    Wait(3);
    for (auto& ev : kept) EXPECT_FALSE(ev->RewardsClaimed()) << ev->Id();
    m_isDown = false;
    Sync();
    Hub()->ConcludeEvent(kept[0]);  // The answer has replaced this record.
    EXPECT_TRUE(Hub()->GetEventById(kept[0]->Id())->RewardsClaimed());
}

TEST_F(MadeUpKind, AnOperationIsAppliedAgainUntilTheServerHasSeenIt) {
    Offer("cakes");
    Sync();
    std::vector<int> scores;
    auto flushes = Signals::Connect<server::ClientOperationManager::OperationQueueSuccessEvent>(
        [&] { scores.push_back(Manager()->FindEvent("cakes")->score); });
    Hub()->RefreshData({});  // This flush has begun when the operation is made.
    Finish(Manager()->SendOperation("cakes", "Bake", Json::Parse(R"({"cakes":2})")));
    flushes.Dispose();
    EXPECT_EQ(scores, (std::vector{2, 0})) << "This test's server bakes nothing.";
}

TEST_F(MadeUpKind, AChoiceCountsOnceHoweverOftenItIsTapped) {
    using enum EventRequestResponse;
    Offer("cakes");
    Sync();
    auto choose = [&] { return Manager()->SendChoice("cakes", "Bake", Json::Parse(R"({"cakes":2})")); };
    Manager()->ChangeState("cakes", [](BakingState& state) { state.TotalScore = 1; }).Forget();
    auto first = choose(), second = choose();
    EXPECT_EQ(Manager()->FindEvent("cakes")->score, 2);
    EXPECT_EQ(Finish(first), NoError);
    EXPECT_EQ(Finish(second), InvalidEventStatus);
    m_isDown = true;
    EXPECT_EQ(Finish(choose()), ServerError);
    EXPECT_EQ(Finish(choose()), ServerError);
    EXPECT_EQ(Manager()->FindEvent("cakes")->score, 2);
    m_isDown = false;
    EXPECT_EQ(Finish(choose()), InvalidEventStatus);
}

TEST_F(MadeUpKind, PlainLeaderboardEventsHaveOneManager) {
    m_listName = "collectionEvents";
    for (auto [id, type] : {std::pair{"race", "Level"}, {"bakery", "Baking"}}) {
        auto& event = Offer(id);
        event.Set("eventType", type);
        event.Set("rewards", Json().MakeArray());
    }
    Sync();
    EXPECT_EQ(Participating(), (Ids{"race"}));
    auto race = Hub()->GetEventById("race");
    ASSERT_TRUE(race.As<LevelCollectionEvent>());
    auto report = Service<EventManagerMapping>()->TryGetEventManagerByEventId("race")->GetEventStartAnalytics(*race);
    EXPECT_EQ(report.At("event_name") + " " + report.Get("opponent_amount", "-"), "Level Race -");
    auto queue = Service<server::ClientOperationManager>();
    using enum records::ClientOperationResult;
    EXPECT_EQ(queue->ApplyOperation(New<JoinEventLeaderboard>("race")), Succeed);
    EXPECT_EQ(queue->ApplyOperation(New<JoinEventLeaderboard>("bakery")), Fail);
}

TEST_F(MadeUpKind, ANameThatIsTakenIsRefused) {
    using server::PlayerStateResponse;
    EXPECT_THROW(OperationConverter::Register("Bake", "Other", nullptr), Error);
    EXPECT_THROW(runtime::StartUp(3, nullptr), Error);
    EXPECT_THROW(EventClass::Register<BakingEvent>("JarEvent"), Error);
    EXPECT_THROW(PlayerStateResponse::Registration(0, "jarEvents", nullptr), Error);
    auto& panel = ComponentClass::Of<Canvas>();
    EXPECT_THROW(ComponentClass::Register(panel, panel.Name().c_str(), 0), Error);
}

TEST_F(MadeUpKind, AFullColumnDropsTheEventThatWasNotSeen) {
    auto& section = Service<landing::LandingScreenManagementConfig>()->Data();
    section.ScrollableBadgeColumnsEnabled = false;
    section.MaxNumberOfLeftSideEvents = 2;
    section.LeftSideBadges = {"First", "Second", "Third"};
    section.RightSideBadges = {};
    for (auto name : {"Third", "Second", "First"}) {
        Configure(name, R"("BadgeTemplate":"ui/kit/FrameBadge",)");
        auto& event = Offer(name);
        event.Set("configuration", name);
        event.Set("score", name == std::string("Third") ? 1 : 0);
    }
    Offer("without a badge");
    Sync();
    EXPECT_EQ(Participating(), (Ids{"Third", "First", "without a badge"}));
    ExpectFinding("More events configured to the left side");
}

}  // namespace
}  // namespace game::events
