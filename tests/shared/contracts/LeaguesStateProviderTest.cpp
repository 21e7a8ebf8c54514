#include "shared/contracts/LeaguesStateProvider.h"

#include "Support.h"
#include "engine/core/Json.h"
#include "foundation/records/Display.h"
#include "foundation/records/Items.h"
#include "shared/contracts/IEvent.h"

namespace game::contracts {
namespace {

struct LeaguesEvent : IEvent {
    std::string Id() const override { return "leagues"; }
    std::string Configuration() const override { return ""; }
    void SetConfiguration(const std::string&) override {}
    std::string AssetBundle() const override { return ""; }
    std::string PlayerPrefsName() const override { return ""; }
    int Score() const override { return 0; }
    void SetScore(int) override {}
    int MovesLeftMax() const override { return 0; }
    int64_t End() const override { return 0; }
    void SetEnd(int64_t) override {}
    int RequiredPlayerLevel() const override { return 0; }
    int RequiredSagaLevel() const override { return 0; }
    records::EventType EventType() const override { return records::EventType::RankedLeague; }
    void SetEventType(records::EventType) override {}
    double GetTimeLeft(int64_t) const override { return 0; }
    void ClearState() override {}
    const Json& State() const override { return m_state; }
    std::optional<records::InventoryItemStacked> GetAvatarReward(
        Func<bool, const records::InventoryItemStacked&>) const override {
        return {};
    }
    int GetMaxScore() const override { return 0; }
    Json m_state;
};

TEST(LeaguesStateProviderTest, ASnapshotDecidesWhatIsShown) {
    // d: forced off, c: connected, e: event, g: eligible, t: tutorial shown, u: unlock flow shown, s: started,
    // f: finished, n: new player, p: promotion shown, l: level completed, b: leaderboard, j: forced join
    struct Case {
        std::string flags, state;
    } cases[] = {
        {"dcegtusfnplbj", "OldLeaderboardState"},
        {"gt", "MaintenanceWithoutTimer"},
        {"t", "OldLeaderboardState"},
        {"n", "MaintenanceWithoutTimer"},
        {"cu", "MaintenanceWithoutTimer"},
        {"c", "OldLeaderboardState"},
        {"ces", "LockedState"},
        {"ce", "OldLeaderboardState"},
        {"cegsfp", "OldLeaderboardState"},
        {"cegsfpt", "MaintenanceWithoutTimer"},
        {"cegsft", "Ended"},
        {"cegsflb", "TutorialState"},
        {"cegsfl", "OldLeaderboardState"},
        {"cegsbt", "Active"},
        {"cegsb", "TutorialState"},
        {"cegs", "EventForceJoinState"},
        {"cegst", "EventJoinFlowState"},
        {"cegstu", "EventWaitForJoinState"},
        {"cegsj", "MaintenanceWithoutTimer"},
        {"cegt", "MaintenanceWithTimer"},
        {"ceg", "OldLeaderboardState"},
    };
    for (auto& [flags, state] : cases) {
        auto has = [&f = flags](char c) { return f.find(c) != f.npos; };
        records::LeaguesStateData data;
        data.LeaguesForceDisable = has('d');
        data.HasInternetConnection = has('c');
        if (has('e')) data.LeaguesEvent = New<LeaguesEvent>();
        data.IsEligible = has('g');
        data.TutorialShown = has('t');
        data.EventUnlockFlowShown = has('u');
        data.EventHasStarted = has('s');
        data.EventHasFinished = has('f');
        data.IsNewPlayer = has('n');
        data.PromotionDemotionShown = has('p');
        data.LevelCompleted = has('l');
        data.HasLeaderboard = has('b');
        data.EventForceJoined = has('j');
        EXPECT_EQ(ToString(LeaguesStateProvider::GetLeaguesEventState(data)), state) << flags;
    }
    EXPECT_THROW(LeaguesStateProvider::HandleStartedState({}), ArgumentError);
}

}  // namespace
}  // namespace game::contracts
