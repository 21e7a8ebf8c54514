// A kind of event that exists only here runs in the real game. The test plays its share of the server.
#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRewardService.h"
#include "events/hub/EventRules.h"
#include "journeys/Journey.h"
#include "meta/landing/LandingScreenManagementConfig.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/GameLoaderBase.h"
#include "shared/skins/EventSkin.h"

namespace game::events {
namespace {

using records::EventStatus;
using records::EventType;

class BakingEvent : public SinglePlayerEvent {};

struct BakingState : CoreEventState {};

class BakeOperation : public server::OperationBase {
public:
    explicit BakeOperation(std::string eventId = "", int cakes = 0)
        : OperationBase("Bake"), m_id(eventId), m_cakes(cakes) {}

    Result Apply(server::IPlayerDataProvider&) override { return m_cakes > 0 ? Result::Succeed : Result::Fail; }

private:
    std::string m_id;
    int m_cakes;
};

class BakingManager : public EventManagerBase<BakingEvent, BakingState> {
public:
    BakingManager() : EventManagerBase("BakingManager", EventType::Baking) {}

protected:
    bool IsEventJoined(const Event& evt) override { return evt.score > 0; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

class BakingRules : public EventRules {
public:
    BakingRules() : EventRules(EventType::Baking) {}

    int Points(const Ref<Event>& ev, const Stats&) override { return ev->Id() == "burnt" ? throw Error("burnt") : 5; }
};

struct Reports : Object, IEventFrameworkAnalytics {
    static inline std::vector<std::string> s_sent;

    void SendAnalytics(const std::string& name, const contracts::Parameters& parameters) override {
        s_sent.push_back(name + " " + parameters.At("event_id"));
    }
};

struct Templates : Resolver {
    AnyRef Resolve(Fields&, const Json& name, const RefType&) override {
        if (name.AsText() != "festive") return Assets::Get<Entity>(std::string(name.AsText()));
        auto skin = New<skins::EventSkin>();
        Json json = Json::Parse(R"({"m_bgState":"Texture2D"})");
        Fields fields(json, this);
        skin->Describe(fields);
        skin->MetaBackground = Assets::Get<Sprite>("art/home/page_backdrop");
        return skin;
    }
};

bool s_isInstalled = false;

void InstallBaking(Container& c) {
    if (!s_isInstalled) return;
    c.Single<BakingManager, EventKindManager>();
    c.Single<BakingRules, EventRules>();
    c.Single<Reports, IEventFrameworkAnalytics>();
}

EVENT_CLASS(BakingEvent);
EVENT_LIST(99, "bakingEvents", BakingEvent);
OPERATION(BakeOperation, server::OperationClass::NOT_STORED);
EVENT_OPERATION("Bake", BakeOperation, payload.Int("cakes"));
INSTALLER("App", InstallBaking, 1099);

class MadeUpKind : public Journey {
protected:
    void SetUp() override {
        s_isInstalled = true;
        Reports::s_sent.clear();
        Begin({.level = 5, .atHome = true});
        Connect();
    }

    void TearDown() override {
        Journey::TearDown();
        s_isInstalled = false;
    }

    void Connect() {
        Transport::SetFilter([this](HttpRequest request, CancelToken ct) {
            return game::Run([=, this](Async) -> Task<HttpAnswer> {
                if (m_isDown) co_await NextFrame(ct);
                if (m_isDown) co_return HttpAnswer();
                auto answer = co_await Transport::SendUnfiltered(request, ct);
                if (Json state = Json::Parse(answer.body); state["inventory"]) {
                    state.Set("bakingEvents", m_events);
                    answer.body = state.Write();
                }
                co_return answer;
            });
        });
        Configure("Baking", "");
    }

    Ref<EventConfiguration> Configure(const std::string& name, const std::string& members) {
        auto config = New<EventConfiguration>();
        Json json = Json::Parse(R"({"ScoreType":"SinglePlayer","IsSinglePlayer":true,"BundleSourceType":"SpecialEvent",
            "UseSecondaryBundle":true,"SecondaryBundleType":"SinglePlayerEventProgress",)" +
                                members + R"("Name":")" + name + "\"}");
        Templates templates;
        Fields fields(json, &templates);
        config->Describe(fields);
        Service<EventConfigurationProvider>()->SetConfiguration(config, "");
        return config;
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

    Json m_events = Json().MakeArray();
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

TEST_F(MadeUpKind, AnEventWithABrokenRecordIsSkippedAndTheOthersGoOn) {
    Offer("first", 9);
    Offer("broken").Set("rewards", "none");
    m_events.Add(Json(7));
    Offer("last");
    Sync();
    ExpectFinding("An event in bakingEvents is skipped");
    EXPECT_EQ(Participating(), (Ids{"first", "last"}));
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
