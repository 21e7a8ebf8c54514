/*
 * Sends game signals through the services that the App installer sets up and reads which
 * statistics a recording client receives. Before sign-in nothing is recorded; the sign-in signal
 * then reports the player's progress once, and later completed levels of the default mode are
 * recorded as events. Client and parameters enter the container after the installer has run and
 * before Start.
 */
#include "Support.h"
#include "shared/contracts/IGooglePlayGames.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::services {
namespace {

using namespace contracts;

struct StatisticsClient : Object, IGooglePlayGames {
    bool authenticated = false;
    std::vector<std::string> events;

    bool IsAuthenticated() override { return authenticated; }

    void UnlockAchievement(const std::string&) override {}

    void SetStepsAtLeast(const std::string&, int) override {}

    void ShowAchievementsUI() override {}

    void RecordEvent(const std::string& name, const Properties& properties) override {
        events.push_back(name);
        // Properties join the name as key=value after a space, so a whole event compares as one
        // string, such as progressUpdate currentProgress=7.
        for (auto& [key, value] : properties) events.back() += ' ' + key + '=' + std::to_string(value);
    }

    void UploadEvents() override { events.push_back("upload"); }

    // Hands over the list and leaves it empty, so that a check sees only what came since the last
    // one.
    std::vector<std::string> Take() { return std::exchange(events, {}); }
};

using GooglePlayGameStatsServiceTest = GameTest;

TEST_F(GooglePlayGameStatsServiceTest, TellsHowFarThePlayerIs) {
    auto client = New<StatisticsClient>();
    auto data = New<parameters::GameParameterData>();
    data->GooglePlayGameStatsEnabled = true;
    auto parameters = New<parameters::GameParametersBase>();
    parameters->SetData(data);
    auto services = Scenes::Services();
    Installer::Run("App", *services);
    services->Instance<StatisticsClient, IGooglePlayGames>(client);
    services->Instance<parameters::GameParametersBase>(parameters);
    services->Start();
    services->Resolve<ICoreProgress>()->SetCurrentLevelNumber(7);

    using Events = std::vector<std::string>;
    Signals::Send<BeforeGameStartEvent>();
    Signals::Send(LevelCompleted{.IsCompleted = true});
    EXPECT_EQ(client->Take(), Events()) << "nobody is signed in";
    client->authenticated = true;
    Signals::Send<GooglePlayAuthenticated>();
    EXPECT_EQ(client->Take(), (Events{"progressUpdate currentProgress=7", "upload"}));
    Signals::Send<GooglePlayAuthenticated>();
    EXPECT_EQ(client->Take(), Events()) << "once a run";

    // A completed NimbraPeak level records nothing even when signed in; the same signal with the
    // default mode leaves three entries.
    Signals::Send(LevelCompleted{.Mode = records::LevelType::NimbraPeak, .IsCompleted = true});
    EXPECT_EQ(client->Take(), Events());
    Signals::Send(LevelCompleted{.IsCompleted = true});
    auto events = client->Take();
    ASSERT_EQ(events.size(), 3u);
    EXPECT_TRUE(events[0].starts_with("level_completed first_try_wins=")) << events[0];
}

}  // namespace
}  // namespace game::services
