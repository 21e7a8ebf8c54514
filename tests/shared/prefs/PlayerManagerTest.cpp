/*
 * Checks how the data of several players is kept apart on one device, and what is carried from one
 * start to the next. A second PlayerManager stands for a restart, because it has to find the
 * current user, preferences and token in what the first one left behind. The other tests cover
 * names that could leave the user folder, the step between client versions and the data of older
 * events.
 */
#include "shared/prefs/PlayerManager.h"

#include "engine/files/DeviceSettings.h"
#include "shared/Fakes.h"
#include "shared/contracts/IEvent.h"
#include "shared/prefs/ClientVersionUpdateHandler.h"
#include "shared/prefs/EventUserPrefs.h"

namespace game::prefs {
namespace {

class PlayerManagerTest : public GameTest {
protected:
    using Environment = contracts::IPlayerManager::Environment;
};

TEST_F(PlayerManagerTest, DevelopersKeepPlayersSideBySide) {
    PlayerManager players;
    EXPECT_EQ(players.GetCurrentEnvironment(), Environment::NA);
    EXPECT_EQ(players.GetPlayerDataPath(), Files::UserFolder());
    players.GetPlayerPrefs()->SetInt("Music", 1);
    players.SetRefreshToken("default");
    players.CreateNewUser({"Zoe", Environment::Stage});
    // An unknown name is ignored, and the default user stays current.
    players.ChangeUserTo("Nobody");
    EXPECT_TRUE(players.IsDefaultUser());

    players.ChangeUserTo("Zoe");
    EXPECT_EQ(players.GetCurrentUser(), "Zoe");
    EXPECT_EQ(players.GetCurrentEnvironment(), Environment::Stage);
    EXPECT_NE(players.GetOsprinAppKeys().ClientId, ProductionPlayerManager().GetOsprinAppKeys().ClientId);
    // The default user has stored 1 under this key. Getting the fallback 5 shows that Zoe's
    // preferences are separate.
    EXPECT_EQ(players.GetPlayerPrefs()->GetInt("Music", 5), 5);
    EXPECT_FALSE(players.HasRefreshToken());
    players.SetRefreshToken("Zoe's");
    players.GetPlayerPrefs()->SetInt("Music", 2);

    PlayerManager restarted;
    EXPECT_EQ(restarted.GetPlayerDataPath(), Files::UserFolder() + "/UserData-Zoe");
    EXPECT_EQ(restarted.GetPlayerPrefs()->GetInt("Music"), 2);
    EXPECT_EQ(restarted.GetRefreshToken(), "Zoe's");
    restarted.SetPlayerChangeOnRestart("");
    restarted.OnGameStart();
    // The second call must not repeat or undo the change of player made by the first.
    restarted.OnGameStart();
    EXPECT_EQ(restarted.GetRefreshToken(), "default");
    EXPECT_EQ(restarted.GetUserList().size(), 1u);
    restarted.DeletePlayer("Zoe");
    EXPECT_TRUE(restarted.GetUserList().empty());
}

TEST_F(PlayerManagerTest, NamesThatLeadElsewhereAreRefused) {
    PlayerManager players;
    // A player's name becomes part of a directory name, as in "/UserData-Zoe", so "../" in it
    // could lead out of the user folder.
    EXPECT_THROW(players.CreateNewUser({"../Zoe", Environment::Dev}), ArgumentError);
    EXPECT_THROW(players.CreateNewUser({"Zoe", Environment::NA}), ArgumentError);
    EXPECT_THROW(players.DeletePlayer(""), ArgumentError);
    players.DeletePlayer("/../..");
    ExpectError("Could not delete player directory /../..");
    // The same rule holds for a name read from the file: the manager logs an error and falls back
    // to the default user.
    ASSERT_TRUE(Files::Write(PlayerManager::CurrentUserFilename(), "../../Zoe"));
    EXPECT_TRUE(PlayerManager().IsDefaultUser());
    ExpectError("Could not read current user file");
}

TEST_F(PlayerManagerTest, AnUpdateFromAnOldVersionAsksForCleanBundles) {
    struct {
        const char* last;
        bool cleans;
    } cases[] = {{"", true}, {"2.11.9", true}, {"2.12.0", false}, {"3.0.0", false}};

    for (auto& c : cases) {
        SCOPED_TRACE(c.last);
        MemoryPrefs prefs;
        // The first case stores no version at all, as on a device without an earlier start, and
        // that asks for clean bundles too. From 2.12.0 on they are kept.
        if (*c.last) prefs.values["LastVersion"] = c.last;
        // The flag lives in the device settings, so one left by the previous case would spoil this
        // one.
        DeviceSettings::DeleteAll();
        ClientVersionUpdateHandler().HandleVersionUpdate(prefs, "3.0.0");
        EXPECT_EQ(DeviceSettings::GetInt("AssetBundleDownloader_CleanBundles"), c.cleans);
        EXPECT_EQ(prefs.values["LastVersion"], "3.0.0");
    }
}

TEST_F(PlayerManagerTest, OldEventsKeepTheirDataApart) {
    auto prefs = New<MemoryPrefs>();
    legacy::EventUserPrefs events;
    EXPECT_FALSE(events.GetEventData("race"));
    ExpectError("non-initialized UserPrefs");
    events.SetUserPrefs(prefs);
    // With nothing stored, a reset must not even write an empty object. The later reset finds two
    // events and leaves "{}".
    events.ResetEvent({});
    EXPECT_TRUE(prefs->values.empty());
    // Setting a single key keeps the event's other keys, so "score" is still there once "name" is
    // added.
    events.SetKeyValuePairOnEvent("race", "score", 3);
    events.SetKeyValuePairOnEvent("race", "name", "Zoe");
    events.SetEventData("pass", Json::Parse(R"({"tier": 4})"));
    EXPECT_EQ(events.GetValueFromKey<int>("race", "score"), 3);
    EXPECT_EQ(prefs->values["eventData"], R"({"race":{"score":3,"name":"Zoe"},"pass":{"tier":4}})");
    events.ResetEvent({});
    EXPECT_EQ(prefs->values["eventData"], "{}");
    EXPECT_THROW(events.GetEventData(""), ArgumentError);
}

}  // namespace
}  // namespace game::prefs
