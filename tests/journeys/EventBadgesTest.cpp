// Badges and tokens of live events, played with a kind that exists only here. The test plays its share of the server.
#include "core/hud/widgets/MovesInfo.h"
#include "engine/net/Transport.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "server/state/UserData.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/skins/EventSkin.h"

namespace game::events {
namespace {

using records::EventType;

class PicnicEvent : public Event {  // A reward is due at every tenth point.
public:
    bool ShowProgressRingInBadge() const override { return true; }

    float GetProgressToNextReward(int points) const override { return static_cast<float>(points % 10) / 10; }
};

struct PicnicState : CoreEventState {};

class PicnicManager : public EventManagerBase<PicnicEvent, PicnicState> {
public:
    PicnicManager() : EventManagerBase("PicnicManager", EventType::Slam) {}

protected:
    bool IsEventJoined(const Event&) override { return true; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

class PicnicRules : public EventRules {
public:
    PicnicRules() : EventRules(EventType::Slam) {}

    int Points(const Ref<Event>&, const Stats&) override { return 6; }

    std::optional<bool> ShowsTokens(const Event&, TokenList) override { return true; }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override {
        return PreLevelEntry{.amount = 6, .showsAmount = true};
    }

    std::optional<bool> EndIsDue(const Event&) override { return true; }
};

struct PicnicAssets : Resolver {
    AnyRef Resolve(Fields&, const Json& name, const RefType&) override {
        if (name.AsText() != "skin") return Assets::Get<Entity>(std::string(name.AsText()));
        auto skin = New<skins::EventSkin>();
        auto icon = Assets::Get<Sprite>("art/icons/nugget");
        skin->Badge.Sprites = {{"Icon", icon}, {"Plate", Assets::Get<Sprite>("art/eventbadges/plate_teal")}};
        skin->TrophyFlier.Sprites = {{"Flier", icon}};
        skin->EventNameLocalizationKey.Value = "HOME/news";
        return skin;
    }
};

bool s_isInstalled = false;

void InstallPicnic(Container& c) {
    if (!s_isInstalled) return;
    c.Single<PicnicManager, EventKindManager>();
    c.Single<PicnicRules, EventRules>();
}

EVENT_CLASS(PicnicEvent);
EVENT_LIST(98, "picnicEvents", PicnicEvent);
INSTALLER("App", InstallPicnic, 1098);

constexpr auto PLAIN = "", CALL_TO_ACTION = R"("BadgeTemplate":"ui/events/badges/CallToAction",)",
               ANIMATED = R"("BadgeAnimation":"ui/events/badges/Character",)";

class EventBadges : public Journey {
protected:
    void SetUp() override {
        s_isInstalled = true;
        Begin({.level = 5, .atHome = true});
        Transport::SetFilter([this](HttpRequest request, CancelToken ct) {
            return game::Run([=, this](Async) -> Task<HttpAnswer> {
                auto answer = co_await Transport::SendUnfiltered(request, ct);
                if (Json state = Json::Parse(answer.body); state["inventory"]) {
                    Json list = Json().MakeArray();
                    for (auto& [name, event] : m_events) list.Add(event);
                    state.Set("picnicEvents", list);
                    answer.body = state.Write();
                }
                co_return answer;
            });
        });
    }

    void TearDown() override {
        Journey::TearDown();
        s_isInstalled = false;
    }

    // The name serves as the event's id and as its configuration. The landing screen's lists give it a side.
    Json& Offer(const std::string& name, const std::string& look, double hoursLeft = 5.5) {
        auto config = New<EventConfiguration>();
        Json json = Json::Parse(R"({"ScoreType":"SinglePlayer","IsSinglePlayer":true,"Skin":"skin",)" + look +
                                R"("Name":")" + name + "\"}");
        PicnicAssets assets;
        Fields fields(json, &assets);
        config->Describe(fields);
        Service<EventConfigurationProvider>()->SetConfiguration(config, "");
        auto& event = m_events[name] = Json::Parse(R"({"eventType":"Slam"})");
        event.Set("id", name);
        event.Set("configuration", name);
        event.Set("start", int64_t((Time::Utc() - 3600) * 1000));
        event.Set("end", int64_t((Time::Utc() + hoursLeft * 3600) * 1000));
        return event;
    }

    // Each answer of the server starts a landing run.
    void Fetch() {
        WaitUntil("the landing run",
                  [&] { return !Service<contracts::ILandingScreenSequenceCoordinator>()->IsSequenceRunning(); });
        auto done = std::make_shared<bool>();
        Service<server::ClientOperationManager>()->Flush([done](bool) { *done = true; },
                                                         server::RequestType::Mandatory);
        WaitUntil("the flush", [=] { return *done; });
    }

    int Shown(const std::string& id) { return Service<EventInMemoryCache>()->GetLastShownValues(id).score; }

    float Ring(const std::string& id) {
        return View::Named(id + "_EventBadge/RingFill").at(0)->Find<Image>()->FillAmount();
    }

    std::map<std::string, Json> m_events;
};

TEST_F(EventBadges, EachLookCountsTokensInAndWrapsItsRing) {
    const std::pair<const char*, const char*> looks[] = {
        {"Wager", PLAIN}, {"Slam", CALL_TO_ACTION}, {"Rusk", ANIMATED}};
    for (auto [id, look] : looks) Offer(id, look).Set("score", 8);
    Fetch();
    Wait(1.5);
    EXPECT_TRUE(View::Named("Flier").empty());
    EXPECT_EQ(TextOf("LeftColumn/Wager_EventBadge/Strip"), "05h 29m");
    EXPECT_EQ(TextOf("RightColumn/Slam_EventBadge/Strip"), "5h 29m");

    for (auto [id, look] : looks) m_events[id].Set("score", 15);
    Fetch();
    WaitUntil("a flier", [] { return !View::Named("Flier").empty(); });
    Wait(0.4);
    EXPECT_EQ(View::Named("Flier").size(), 3u);
    EXPECT_EQ(TextOf("Rusk_EventBadge/Gain"), "+7");
    EXPECT_EQ(Shown("Rusk"), 8);
    Wait(8);
    for (auto [id, look] : looks) {
        EXPECT_EQ(Shown(id), 15) << id;
        EXPECT_NEAR(Ring(id), 0.5f, 0.001f) << id;
    }
}

TEST_F(EventBadges, FliersThatLandAfterAPopupCutThemShortChangeNothing) {
    Offer("Wager", PLAIN).Set("score", 1);
    Fetch();
    Wait(1);
    m_events["Wager"].Set("score", 5);
    Fetch();
    WaitUntil("two fliers", [] { return View::Named("Flier").size() == 2; });
    ui::PopupHost::Instance()->OnPopupOpened()(nullptr);
    Wait(0.3);
    EXPECT_EQ(View::Named("Flier").size(), 2u);
    WaitUntil("the landings", [&] {
        EXPECT_EQ(Shown("Wager"), 5);
        return View::Named("Flier").empty();
    });
}

TEST_F(EventBadges, ARankIsSeenToRiseAndIsForgottenWithItsEvent) {
    auto& event = Offer("Wager", CALL_TO_ACTION);
    event.Set("score", 2);
    event.Set("position", 9);
    Fetch();
    Wait(2.5);
    event.Set("score", 3);
    event.Set("position", 4);
    Fetch();
    WaitUntil("the arrow", [&] { return View::Named("Rank/Up").at(0)->IsActive(); });
    EXPECT_EQ(TextOf("Rank"), "#9");
    Wait(0.6);
    EXPECT_EQ(TextOf("Rank"), "#4");
    EXPECT_TRUE(Service<server::UserData>()->HasKey("PreviousRankWager"));

    m_events.clear();
    Fetch();
    Wait(1);
    EXPECT_TRUE(View::Named("Wager_EventBadge").empty());
    EXPECT_FALSE(Service<server::UserData>()->HasKey("PreviousRankWager"));
}

TEST_F(EventBadges, AnEndedEventLeavesSilentlyIfItWasNeverSeen) {
    Offer("Wager", PLAIN, /*hoursLeft=*/0.002).Set("score", 1);
    Fetch();
    WaitForText("00:0");
    m_events["Wager"].Set("score", 0);
    m_events["Wager"].Set("id", "unseen");
    m_events["Wager"].Set("end", int64_t(Time::Utc() * 1000) - 1);
    Fetch();
    Wait(2);
    EXPECT_FALSE(View::TopPopup());
    EXPECT_FALSE(CanTap("Wager_EventBadge/Badge"));
}

TEST_F(EventBadges, TokensArePromisedBeforeALevelAndTakeInTheMovesLeftAfterIt) {
    auto& event = Offer("Wager", PLAIN);
    event.Set("score", 1);
    event.Set("movesLeftMax", 2);
    Fetch();
    Tap("LevelButton/Play");
    WaitForPopup("PlayLevelPopup");
    EXPECT_EQ(TextOf("PlayLevelPopup/Token/Amount"), "6");
    Tap("PlayLevelPopup/Token");
    WaitForText("News");

    EnterLevel();
    SetMovesLeft(60);
    WinLevel();
    WaitForPopup("LevelCompletePopup");
    // The popup would lead out of the level before the flights have ended.
    View::TopPopup().As<contracts::ILevelCompletePopup>()->CloseCallback().Clear();
    View::TopPopup().As<contracts::ILevelCompletePopup>()->CloseCallback().Add([] {});
    WaitUntil("the two moves", [&] { return Shows("Bonus for moves left!"); }, /*seconds=*/40);
    Wait(2);
    EXPECT_EQ(TextOf("LevelCompletePopup/Token/Amount"), "8");
    EXPECT_EQ(Scenes::Find<hud::MovesInfo>()->ShownMovesAmount(), 0);
}

TEST_F(EventBadges, APassTakesItemsAsScoreAndItsDoublerCountsThemTwice) {
    Offer("SeasonPass", PLAIN).Set("score", 1);
    Fetch();
    auto rewards = Service<contracts::IEventTokenRewardHandler>();
    rewards->AddTokenRewards<PicnicEvent>(10);
    Service<inventory::InventoryBase>()->InventoryItems()->AddItem("Timed", "SeasonPassMultiplier2x", /*count=*/1,
                                                                   int64_t(Time::Utc() * 1000));
    rewards->AddTokenRewards<PicnicEvent>(10);
    EXPECT_EQ(Service<EventManager>()->GetEventById("SeasonPass")->score, 31);
    EXPECT_TRUE(rewards->HasActiveEvent<PicnicEvent>());
    EXPECT_FALSE(rewards->HasActiveEvent<LeaderboardEvent>());
}

}  // namespace
}  // namespace game::events
