// Live events: a long leaderboard may cost 1.2 times a short one, and taking in a state 5 times parsing its text.
#include "AtHome.h"
#include "Compare.h"
#include "engine/scene/Assets.h"
#include "engine/ui/ScrollView.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/ui/LeaderboardControl.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/state/PlayerStateResponse.h"

using namespace game;
using namespace game::events;

namespace {

// The first ten places win two items each.
Ref<LevelCollectionEvent> Contest(int players) {
    auto ev = New<LevelCollectionEvent>();
    ev->leaderboard.emplace();
    for (int place = 1; place <= players; ++place)
        ev->leaderboard->players.push_back({.name = "Player " + std::to_string(10000 + place),
                                            .score = 5000 - place,
                                            .avatar = place % 8,
                                            .tag = "TAG" + std::to_string(10000 + place)});
    ev->rewards.assign(10, {{"Currency", "HardCoin", 100}, {"PowerUp", "Hammer", 1}});
    ev->position = players / 2;
    return ev;
}

// One iteration is one frame, without drawing. The list turns round at its ends.
void ScrollLeaderboard(benchmark::State& s, int players) {
    AtHome([&] {
        auto control = Instantiate(Assets::Get<LeaderboardControlBase>("ui/events/Leaderboard"),
                                   ui::PopupHost::Instance()->PopupRoot());
        control->SetModel(New<LeaderboardControlModel>(*Contest(players), /*eventEnded=*/false));
        auto view = control->Owner()->FindInChildren<ScrollView>();
        for (int i = 0; i < 5; ++i) Frame::Run(STEP);
        float pixels = 40;
        for (auto _ : s) {
            if (float at = view->NormalizedPosition().y; pixels > 0 ? at <= 0.01f : at >= 0.99f) pixels = -pixels;
            view->ShiftContent({0, pixels});
            Frame::Run(STEP);
        }
    });
}

// --- The intake

// The manager of the level race takes them in.
EVENT_LIST(99, "benchContestEvents", LevelCollectionEvent);

// It holds 40 events in the server's form, which leaves out empty members. Every fourth has a board of 30 players.
std::string StateText(int round) {
    auto now = static_cast<int64_t>(Time::Utc() * 1000);
    Json events = Json().MakeArray();
    for (int i = 0; i < 40; ++i) {
        Json full = WriteJson(*Contest(i % 4 == 0 ? 30 : 0));
        auto& record = events.Add(Json::Parse(R"({"eventType":"Level","configuration":"Contest","assetBundle":"",
            "requiredSagaLevel":1,"requiredPlayerLevel":0,"warmUpTimeSeconds":0,"position":15,"groupId":"group",
            "state":{"Level":"{\"TotalScore\":4}"},"rewardsClaimed":false})"));
        record.Set("id", "contest-" + std::to_string(100 + i));
        record.Set("start", now - 3'600'000);
        record.Set("end", now + 36'000'000);
        record.Set("score", 1 + round);
        record.Set("rewards", full["rewards"]);
        Json players = Json().MakeArray();
        for (auto& player : full["leaderboard"]["players"].Items()) {
            auto& row = players.Add(Json().MakeObject());
            for (auto name : {"name", "score", "avatar", "tag", "playerTag", "playerLevel", "bot"})
                row.Set(name, player[name]);
        }
        Json board;
        board.Set("players", players);
        if (i % 4 == 0) record.Set("leaderboard", board);
    }
    Json state;
    state.Set("benchContestEvents", events);
    return state.Write();
}

// The measure includes the parsing. Two texts take turns, so that every intake brings a change.
void TakeInState(benchmark::State& s) {
    AtHome([&] {
        auto config = New<EventConfiguration>();
        Json json = Json::Parse(R"({"Name":"Contest"})");
        Fields fields(json);
        config->Describe(fields);
        Scenes::Services()->Resolve<EventConfigurationProvider>()->SetConfiguration(config, "");
        auto hub = Scenes::Services()->Resolve<EventManager>();
        std::string texts[] = {StateText(0), StateText(1)};
        int round = 0;
        auto takeIn = [&] { hub->ReadPlayerState(FromJson<server::PlayerStateResponse>(texts[++round % 2])); };
        takeIn();
        for (auto _ : s) takeIn();
        if (hub->GetAllEvents().size() != 40) s.SkipWithError("Not all events were taken in.");
    });
}

void ParseState(benchmark::State& s) {
    auto text = StateText(0);
    for (auto _ : s) benchmark::DoNotOptimize(Json::Parse(text));
}

const Compare s_leaderboard(
    "a scrolling frame of a leaderboard of 1,000 rows", [](benchmark::State& s) { ScrollLeaderboard(s, 1000); },
    "a leaderboard of 30 rows", [](benchmark::State& s) { ScrollLeaderboard(s, 30); }, /*rounds=*/1200);
const Compare s_intake("taking in a state with 40 events", &TakeInState, "parsing its text", &ParseState,
                       /*rounds=*/100);

}  // namespace
