// Badges and tokens of live events, played with a kind that exists only here. The test plays its share of the server.
#include "core/hud/widgets/MovesInfo.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Image.h"
#include "events/MadeUpEvents.h"
#include "events/badges/EventBadge.h"
#include "events/badges/EventBadgeHandler.h"
#include "events/badges/MetaEventBadgeListener.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/tokens/DoublerViews.h"
#include "foundation/records/Tokens.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/PlayerStateResponse.h"
#include "server/state/UserData.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::events {
namespace {

using records::EventType;

class PicnicEvent : public Event {  // A reward is due at every tenth point.
public:
    bool ShowProgressRingInBadge() const override { return true; }

    int GetMaxScore() const override { return 100; }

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

class GalaEvent : public SinglePlayerTierEvent {};  // A special event, which has a multiplier of its own.

class GalaManager : public EventManagerBase<GalaEvent, PicnicState> {
public:
    GalaManager() : EventManagerBase("GalaManager", EventType::Special) {}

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

    bool AdjustEarned(const Event&, const Stats&, bool, records::TokenInfo& token) override {
        if (token.HasScoreDoubler) token.ScoreMultiplier = 2;
        return true;
    }

    std::optional<bool> WantsPopup(const Ref<Event>&) override { return wantsPopup; }

    std::optional<Ref<EventBadge>> FixedBadge() override { return fixedBadge; }

    bool IsFull(const Event&) override { return isFull; }

    int LevelGain(const Event&, bool clear) override { return clear ? std::exchange(levelGain, 0) : levelGain; }

    bool wantsPopup = false, isFull = false;
    int levelGain = 0;
    std::optional<Ref<EventBadge>> fixedBadge;
};

struct PicnicAssets : EventTemplates {
    AnyRef Resolve(Fields& f, const Json& name, const RefType& type) override {
        if (name.AsText() != "skin") return EventTemplates::Resolve(f, name, type);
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
    c.Single<GalaManager, EventKindManager>();
    c.Single<PicnicRules, EventRules>();
}

EVENT_CLASS(PicnicEvent);
EVENT_LIST(98, "picnicEvents", PicnicEvent);
EVENT_CLASS(GalaEvent);
EVENT_LIST(97, "galaEvents", GalaEvent);
INSTALLER("App", InstallPicnic, 1098);

constexpr auto PLAIN = "", CALL_TO_ACTION = R"("BadgeTemplate":"ui/events/badges/CallToAction",)",
               ANIMATED = R"("BadgeAnimation":"ui/events/badges/Character",)";

class EventBadges : public Journey {
protected:
    void SetUp() override {
        s_isInstalled = true;
        Begin({.level = 6, .atHome = true});
        EditPlayerStates([this](Json& state) {
            Json picnics = Json().MakeArray(), galas = Json().MakeArray();
            for (auto& [name, event] : m_events)
                (event["eventType"].AsText() == "Special" ? galas : picnics).Add(event);
            state.Set("picnicEvents", picnics);
            state.Set("galaEvents", galas);
        });
    }

    void TearDown() override {
        Journey::TearDown();
        s_isInstalled = false;
    }

    // The name serves as the event's id and as its configuration. The landing screen's lists give it a side.
    Json& Offer(const std::string& name, const std::string& look, double hoursLeft = 5.5) {
        AddConfiguration<PicnicAssets>(R"({"ScoreType":"SinglePlayer","IsSinglePlayer":true,"Skin":"skin",)" + look +
                                       R"("Name":")" + name + "\"}");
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

    PicnicRules& Rules() { return *Service<PicnicRules>(); }

    // No built kind has these templates on a screen yet, so they are put on the home screen.
    Ref<Entity> Place(const std::string& path) {
        WaitUntil("the home screen", [&] { return CanTap("LevelButton/Play"); });
        auto object = Instantiate(Assets::Get<Entity>(path), View::Named("LevelButton").at(0));
        object->SetName(path.substr(path.rfind('/') + 1));
        object->SetLocalPosition({0, 500});
        return object;
    }

    void GiveDoubler() {  // It lasts for a minute.
        Service<inventory::InventoryBase>()->InventoryItems()->AddItem("Timed", "SeasonPassMultiplier2x", /*count=*/1,
                                                                       int64_t(Time::Utc() * 1000));
    }

    void WinUntilTheSequenceEnds() {
        auto hasEnded = std::make_shared<bool>();
        m_hasLeft = std::make_shared<bool>();
        Signals::Connect<contracts::LevelCompletePopupSequenceEnded>([hasEnded] { *hasEnded = true; });
        Signals::Connect<contracts::LevelCompleteExitSignal>([hasLeft = m_hasLeft] { *hasLeft = true; });
        EnterLevel();
        SetMovesLeft(60);
        WinLevel();
        WaitUntil("the end of the sequence", [=] { return *hasEnded; }, /*seconds=*/40);
    }

    std::map<std::string, Json> m_events;
    std::shared_ptr<bool> m_hasLeft;
};

TEST_F(EventBadges, EachLookCountsTokensInAndWrapsItsRing) {
    const std::pair<const char*, const char*> looks[] = {
        {"Wager", PLAIN}, {"Slam", CALL_TO_ACTION}, {"Rusk", ANIMATED}};
    for (auto [id, look] : looks) Offer(id, look).Set("score", 8);
    Fetch();
    Wait(1.5);
    EXPECT_TRUE(View::Named("Flier").empty());
    EXPECT_EQ(TextOf("LeftColumn/Wager_EventBadge/Strip"), "5h 29m");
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
    WaitForText("0m ");
    m_events["Wager"].Set("score", 0);
    m_events["Wager"].Set("id", "unseen");
    m_events["Wager"].Set("end", int64_t(Time::Utc() * 1000) - 1);
    Fetch();
    Wait(2);
    EXPECT_FALSE(View::TopPopup());
    EXPECT_FALSE(CanTap("Wager_EventBadge/Badge"));
}

TEST_F(EventBadges, TokensArePromisedBeforeALevelAndAreSeenToGrowAfterIt) {
    bool sawBonus = false;
    auto& event = Offer("Wager", PLAIN);
    event.Set("score", 1);
    event.Set("movesLeftMax", 2);
    event.Set("scoreDoubler", true);
    Fetch();
    Tap("LevelButton/Play");
    WaitForPopup("PlayLevelPopup");
    EXPECT_EQ(TextOf("PlayLevelPopup/Token/Amount"), "6");
    Tap("PlayLevelPopup/Token");
    WaitForText("News");

    WinUntilTheSequenceEnds();
    WaitUntil("the way out", [&] {
        if (!*m_hasLeft && Shows("Bonus for moves left!")) sawBonus = true;
        return *m_hasLeft;
    });
    EXPECT_TRUE(sawBonus);
    EXPECT_EQ(TextOf("LevelCompletePopup/Token/Amount"), "14");  // The two moves are not doubled.
    EXPECT_EQ(Scenes::Find<hud::MovesInfo>()->ShownMovesAmount(), 0);

    // At home the badge tells how the gain came about.
    GoHome();
    event.Set("score", 15);
    Fetch();
    WaitUntil("the doubler", [] { return View::Named("Wager_EventBadge/Doubler").at(0)->IsActive(); });
    Wait(0.5);
    EXPECT_EQ(TextOf("Wager_EventBadge/Doubler/Multiplier"), "x2");
    EXPECT_FALSE(View::Named("Wager_EventBadge/Gain").at(0)->IsActive());
    Wait(3);
    EXPECT_FALSE(View::Named("Wager_EventBadge/Doubler").at(0)->IsActive());
}

TEST_F(EventBadges, AWinWithoutTokensLeadsOnAtOnceAndATouchCutsTheTokensShort) {
    WinUntilTheSequenceEnds();
    EXPECT_TRUE(*m_hasLeft);

    GoHome();
    auto& event = Offer("Wager", PLAIN);
    event.Set("score", 1);
    event.Set("movesLeftMax", 20);
    Fetch();
    WinUntilTheSequenceEnds();
    Wait(2);
    EXPECT_FALSE(*m_hasLeft);
    TapAt(Screen::Size() / 2);
    Wait(0.1);
    EXPECT_TRUE(*m_hasLeft);
    GoHome();
}

TEST_F(EventBadges, AnIntroThatTheLimitOfPopupsPutsOffComesOnTheNextVisit) {
    Offer("Wager", R"("OnGoingPopupType":"CustomPopup","OnGoingEventPopup":"ui/popups/ExitGamePopup",)")
        .Set("score", 1);
    Fetch();
    Wait(1);
    auto column = View::Named("Wager_EventBadge").at(0)->Find<EventBadge>()->BadgeHandler;
    std::vector<int> counts;
    auto visit = [&](int earlierPopups) {
        column->StartRoutine(column->CoUpdateEvents(/*usePriorityList=*/false, earlierPopups,
                                                    [&](int popups) { counts.push_back(popups); }));
        Wait(1);
    };
    Rules().wantsPopup = true;
    visit(3);
    EXPECT_FALSE(View::TopPopup());

    Rules().wantsPopup = false;
    visit(0);
    EXPECT_TRUE(IsOpen("ExitGamePopup"));
    visit(0);  // It is refused, because the second one is still running.
    PressBack();
    Wait(1);
    visit(0);
    EXPECT_EQ(counts, (std::vector{0, 0, 1, 0}));
}

TEST_F(EventBadges, ALongColumnScrollsToTheBadgeThatGainsTokens) {
    const char* names[] = {"FlashRace", "SoloRace", "LevelRace", "RaceEvent", "Rusk",
                           "Quillo",    "Gusk",     "January",   "Wager"};
    for (auto* name : names) Offer(name, PLAIN).Set("score", 1);
    Fetch();
    Wait(2);
    ASSERT_FALSE(CanTap("Wager_EventBadge/Badge"));
    m_events["Wager"].Set("score", 3);
    Fetch();
    WaitUntil("the fliers", [&] { return Shown("Wager") == 3; });
    Wait(0.5);
    EXPECT_TRUE(CanTap("Wager_EventBadge/Badge"));
}

TEST_F(EventBadges, AFullBadgeLetsTheCoinsOfALevelFlyInAlthoughItsScoreStands) {
    Offer("PiggyBank", ANIMATED).Set("score", 9);
    Fetch();
    Wait(1);
    Rules().isFull = true;
    Rules().levelGain = 3;
    Wait(1.1);
    EXPECT_EQ(std::pair(Shown("PiggyBank"), Rules().levelGain), std::pair(6, 0));
    Signals::Send<RefreshActiveEventBadgesEvent>();
    Wait(0.4);
    EXPECT_EQ(View::Named("Flier").size(), 3u);
    WaitUntil("the landings", [&] { return Shown("PiggyBank") == 9; });
}

TEST_F(EventBadges, APlayerWhoGoesOnWhileTokensFlyHasOpenedThePlayPopupAndNotTheEvent) {
    Offer("PiggyBank", ANIMATED).Set("score", 9);
    Fetch();
    Wait(1);
    Rules().isFull = true;
    Rules().levelGain = 3;
    auto column = View::Named("PiggyBank_EventBadge").at(0)->Find<EventBadge>()->BadgeHandler;
    std::optional<int> popups;
    column->StartRoutine(column->CoUpdateEvents(/*usePriorityList=*/false, /*landingScreenPopupCount=*/0,
                                                [&](int count) { popups = count; }));
    WaitUntil("a flier", [] { return !View::Named("Flier").empty(); });
    Tap("LevelButton/Play");
    WaitForPopup("PlayLevelPopup");
    WaitUntil("the landings", [&] { return popups.has_value(); });
    EXPECT_EQ(popups, 0);
}

TEST_F(EventBadges, AFixedBadgeStaysOutOfTheColumnAndCanShowItsScoreInsteadOfATimer) {
    auto badge = Place("ui/events/badges/Plain")->Find<EventBadge>();
    auto score = Instantiate(Assets::Get<Entity>("ui/events/badges/Score"), badge->Owner());
    Rules().fixedBadge = badge;
    auto& event = Offer("Wager", R"("HideEventTimer":true,)");
    event.Set("score", 4);
    Fetch();
    Wait(1);
    EXPECT_TRUE(View::Named("LeftColumn/Wager_EventBadge").empty());
    EXPECT_EQ(TextOf("Wager_EventBadge/Plate/Score"), "4/100");
    EXPECT_FALSE(View::Named("Wager_EventBadge/Strip").at(0)->IsActive());
    EXPECT_NEAR(Ring("Wager"), 0.1f + 0.4f * 0.8f, 0.001f);

    auto decorator = score->Find<IEventBadgeDecorator>();
    decorator->Setup(Service<EventManager>()->GetEventById("Wager"));
    EXPECT_EQ(TextOf("Wager_EventBadge/Points"), "4");
    decorator->Setup(New<PicnicEvent>());
    EXPECT_FALSE(score->IsActiveSelf());
}

TEST_F(EventBadges, TheDoublersCountdownIsAnimatedInOnceForEachDoublerAndHidesWhenItRunsOut) {
    auto control = Place("ui/events/DoublerTimer")->Find<DoublerTokenControl>();
    auto timer = View::Named("DoublerTimer/Timer").at(0);
    int entrances = 0;
    auto show = [&](bool canClaim) {
        bool isShown = control->ShowDoublerTimerIfPossible(canClaim, [&] { ++entrances; });
        Wait(1.5);
        return isShown;
    };
    EXPECT_FALSE(show(/*canClaim=*/false));
    GiveDoubler();
    EXPECT_TRUE(show(/*canClaim=*/false));
    EXPECT_FALSE(show(/*canClaim=*/true));
    EXPECT_FALSE(timer->IsActive());
    EXPECT_TRUE(show(/*canClaim=*/false));
    EXPECT_TRUE(timer->IsActive());
    EXPECT_EQ(entrances, 1);

    GiveDoubler();
    show(/*canClaim=*/false);
    EXPECT_EQ(entrances, 2);
    Wait(120);
    EXPECT_FALSE(timer->IsActive());
}

TEST_F(EventBadges, ATokenIsMultipliedUntilItsTimerRunsOut) {
    auto icon = Place("ui/frame/TokenIcon")->Find<ui::EventTokenIcon>();
    icon->Setup({.TokenIcon = Assets::Get<Sprite>("art/icons/nugget"), .TokenMultiplier = 3}, /*duration=*/4,
                /*amount=*/5, nullptr, /*hideAmount=*/false);
    Wait(1);
    EXPECT_EQ(TextOf("TokenIcon/Amount") + TextOf("TokenIcon/Multiplier"), "5x3");
    EXPECT_TRUE(View::Named("TokenIcon/PassTimer").at(0)->IsActive());
    Wait(1);
    EXPECT_EQ(TextOf("TokenIcon/Amount"), "15");
    Wait(3.5);
    EXPECT_EQ(TextOf("TokenIcon/Amount"), "5");
    EXPECT_FALSE(View::Named("TokenIcon/Multiplier").at(0)->IsActive());
}

TEST_F(EventBadges, TheMultiplierOfASpecialEventShowsOnItsMarkAndOnTheBannerForFirstAttempts) {
    auto& event = Offer("Baking", PLAIN);
    event.Set("eventType", "Special");
    event.Set("scoreDoubler", true);
    event.Set("tokenMultiplier", 4);
    event.Set("rewards", Json::Parse(R"([{"price":50,"items":[]}])"));
    Fetch();
    Tap("SpecialEventInfoPopup/Close");
    auto mark = Place("ui/frame/Multiplier");
    Json references = Json::Parse(R"({"m_multiplierIcon":"mark"})");

    struct : Resolver {
        AnyRef Resolve(Fields&, const Json&, const RefType&) override { return icon; }

        Ref<ui::MultiplierIcon> icon;
    } resolver;

    resolver.icon = mark->Find<ui::MultiplierIcon>();
    Fields fields(references, &resolver);
    mark->Add<EventMultiplierTrigger>()->Describe(fields);
    Wait(0.1);
    EXPECT_EQ(TextOf("Multiplier/Factor"), "x4");
    Destroy(mark);

    auto ev = Service<EventManager>()->GetEventById("Baking");
    auto banner = Place("ui/events/DoubleTokensBanner")->Find<EventBanner>();
    banner->Setup(ev, EventBanner::Location::PlayPopup);
    Wait(0.1);
    EXPECT_EQ(TextOf("DoubleTokensBanner/Multiplier"), "x4");

    auto original = Assets::Get<Entity>("ui/events/DoubleTokensBanner")->Find<EventBanner>();
    auto canShow = [&](EventBanner::Location location) {
        return original->CanShow(Service<EventManager>()->GetEventById("Baking"), *Service<EventManager>(), location);
    };
    EXPECT_TRUE(canShow(EventBanner::Location::PlayPopup));
    EXPECT_FALSE(canShow(EventBanner::Location::LevelFail));
    EnterLevel();
    LoseLevel();
    EXPECT_FALSE(canShow(EventBanner::Location::PlayPopup)) << "The second try brings no more than others.";
}

TEST_F(EventBadges, APassTakesItemsAsScoreAndItsDoublerCountsThemTwice) {
    Offer("SeasonPass", PLAIN).Set("score", 1);
    Fetch();
    auto rewards = Service<contracts::IEventTokenRewardHandler>();
    rewards->AddTokenRewards<PicnicEvent>(10);
    GiveDoubler();
    rewards->AddTokenRewards<PicnicEvent>(10);
    EXPECT_EQ(Service<EventManager>()->GetEventById("SeasonPass")->score, 31);
    EXPECT_TRUE(rewards->HasActiveEvent<PicnicEvent>());
    EXPECT_FALSE(rewards->HasActiveEvent<LeaderboardEvent>());
}

}  // namespace
}  // namespace game::events
