// Who plays on this device, and where the data lies. The game has one player; developers keep several side by side.
//   PlayerManager players;   players.CreateNewUser({"Zoe", Environment::Stage});   players.ChangeUserTo("Zoe");
#pragma once
#include <vector>

#include "shared/prefs/PlayerPrefs.h"

namespace game::prefs {

class ProductionPlayerManager : public Object, public contracts::IPlayerManager {
public:
    Environment GetCurrentEnvironment() override { return Environment::NA; }

    std::string GetPlayerDataPath() override;
    OsprinAppKeys GetOsprinAppKeys() override;

    Ref<contracts::IPlayerPrefs> GetPlayerPrefs() override { return m_playerPrefs; }

    bool IsDefaultUser() override { return true; }

    std::string GetCurrentUser() override { return ""; }

    bool HasRefreshToken() override { return false; }  // The platform keeps its own.

    std::optional<std::string> GetRefreshToken() override { return {}; }

    void SetRefreshToken(const std::optional<std::string>&) override {}

private:
    Ref<EnginePlayerPrefs> m_playerPrefs = New<EnginePlayerPrefs>();
};

// Each named player has a folder with settings and a server environment of its own.
class PlayerManager : public Object, public contracts::IPlayerManager {
public:
    struct Player {
        std::string Name;
        IPlayerManager::Environment Environment = IPlayerManager::Environment::Dev;
    };

    PlayerManager() { Initialize(); }

    IPlayerManager::Environment GetCurrentEnvironment() override;

    std::string GetPlayerDataPath() override { return GetPlayerDataPath(GetCurrentUser()); }

    OsprinAppKeys GetOsprinAppKeys() override;

    Ref<contracts::IPlayerPrefs> GetPlayerPrefs() override { return m_playerPrefs; }

    bool IsDefaultUser() override { return GetCurrentUser().empty(); }

    bool DefaultBehaviour() { return IsDefaultUser(); }

    std::string GetCurrentUser() override;

    bool HasRefreshToken() override { return !GetRefreshToken().value_or("").empty(); }

    std::optional<std::string> GetRefreshToken() override;
    void SetRefreshToken(const std::optional<std::string>& token) override;

    void CreateNewUser(const Player& player);    // Throws if the name or the environment is missing.
    void ChangeUserTo(const std::string& name);  // It acts at once. "" means the default player.
    void SetPlayerChangeOnRestart(const std::string& name);
    void OnGameStart();  // Makes the change that was asked for before.
    std::vector<Player> GetUserList();
    void DeletePlayer(const std::string& name);

    static std::string GetPlayerDataPath(const std::string& playerName);  // Makes the folder, or throws.
    static IPlayerManager::Environment ReadEnvironmentValue(contracts::IPlayerPrefs& playerPrefs);
    static std::string CurrentUserFilename();
    static std::string NextUserFilename();

private:
    void Initialize();
    Ref<contracts::IPlayerPrefs> m_playerPrefs;
    std::optional<std::string> m_currentUser;  // It has no value until it is read.
};

}  // namespace game::prefs
