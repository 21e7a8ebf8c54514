#include "shared/prefs/PlayerManager.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/SecretStore.h"
#include "framework/data/BuildSettings.h"

namespace game::prefs {
namespace {

using Environment = contracts::IPlayerManager::Environment;
constexpr const char *FOLDER_START = "UserData-", *ENVIRONMENT = "Environment", *REFRESH_TOKEN = "RefreshToken";

contracts::IPlayerManager::OsprinAppKeys KeysOf(Environment environment) {
    auto& build = data::BuildSettings::Current();
    auto keys = [](const data::BuildSettings::Client& c) {
        return contracts::IPlayerManager::OsprinAppKeys{c.id, c.secret};
    };
    switch (environment) {
        case Environment::Dev: return keys(build.development);
        case Environment::Stage: return keys(build.staging);
        case Environment::NA:
        case Environment::Production: return keys(build.production);
    }
    throw ArgumentError("there are no keys for the environment " + ToString(environment));
}

void Must(const FileResult& result) {
    if (!result) throw Error(result.message);
}

template <class F> void Try(const std::string& ifItFails, F&& run) {
    try {
        run();
    } catch (const Error& e) { LogError(ifItFails + e.what()); }
}

}  // namespace

std::string ProductionPlayerManager::GetPlayerDataPath() { return Files::UserFolder(); }

contracts::IPlayerManager::OsprinAppKeys ProductionPlayerManager::GetOsprinAppKeys() {
    return KeysOf(Environment::Production);
}

void PlayerManager::Initialize() {
    m_currentUser.reset();
    if (IsDefaultUser())
        m_playerPrefs = New<EnginePlayerPrefs>();
    else
        m_playerPrefs = New<LocalPlayerPrefs>(GetPlayerDataPath());
}

Environment PlayerManager::GetCurrentEnvironment() {
    return IsDefaultUser() ? Environment::NA : ReadEnvironmentValue(*m_playerPrefs);
}

contracts::IPlayerManager::OsprinAppKeys PlayerManager::GetOsprinAppKeys() { return KeysOf(GetCurrentEnvironment()); }

std::string PlayerManager::GetCurrentUser() {
    if (m_currentUser) return *m_currentUser;
    m_currentUser = "";
    auto file = Files::Read(CurrentUserFilename());
    if (file.problem == FileProblem::Missing) return "";
    Try("Could not read current user file: ", [&] {
        Must(file);
        std::string name(Trim(file.text));
        GetPlayerDataPath(name);
        m_currentUser = name;
    });
    return *m_currentUser;
}

static std::string TokenName(const std::string& user) {
    return user.empty() ? REFRESH_TOKEN : std::string(REFRESH_TOKEN) + "/" + user;
}

std::optional<std::string> PlayerManager::GetRefreshToken() { return SecretStore::Get(TokenName(GetCurrentUser())); }

void PlayerManager::SetRefreshToken(const std::optional<std::string>& token) {
    auto name = TokenName(GetCurrentUser());
    auto result = token.value_or("").empty() ? SecretStore::Delete(name) : SecretStore::Set(name, *token);
    if (!result) LogError(result.message);
}

void PlayerManager::CreateNewUser(const Player& player) {
    if (!Files::IsPlainName(player.Name) || player.Environment == Environment::NA)
        throw ArgumentError("Invalid player " + player.Name + ", " + ToString(player.Environment));
    Try("Could not create new user " + player.Name + " : ",
        [&] { LocalPlayerPrefs(GetPlayerDataPath(player.Name)).SetString(ENVIRONMENT, ToString(player.Environment)); });
}

void PlayerManager::ChangeUserTo(const std::string& name) {
    Try("Unable to switch to use " + name + ": ", [&] {
        auto users = GetUserList();
        if (name.empty())
            Must(Files::Delete(CurrentUserFilename()));
        else if (std::any_of(users.begin(), users.end(), [&](auto& user) { return user.Name == name; }))
            Must(Files::WriteDurably(CurrentUserFilename(), name));
        Initialize();
    });
}

void PlayerManager::SetPlayerChangeOnRestart(const std::string& name) {
    Try("Unable to set next user to " + name + ": ", [&] { Must(Files::WriteDurably(NextUserFilename(), name)); });
}

void PlayerManager::OnGameStart() {
    auto next = Files::Read(NextUserFilename());
    if (next.problem == FileProblem::Missing) return;
    Try("Unable to set switch to next user in startup: ", [&] {
        Must(next);
        Must(Files::Delete(NextUserFilename()));
        ChangeUserTo(next.text);
    });
}

std::vector<PlayerManager::Player> PlayerManager::GetUserList() {
    std::vector<Player> users;
    for (auto& folder : Files::List(Files::UserFolder()).files) {
        if (!folder.isFolder || !folder.name.starts_with(FOLDER_START)) continue;
        LocalPlayerPrefs settings(Files::UserFolder() + "/" + folder.name);
        users.push_back({folder.name.substr(std::string_view(FOLDER_START).size()), ReadEnvironmentValue(settings)});
    }
    return users;
}

void PlayerManager::DeletePlayer(const std::string& name) {
    if (name.empty()) throw ArgumentError("Cannot delete Default player");
    Try("Could not delete player directory " + name + ": ", [&] {
        Must(Files::Delete(GetPlayerDataPath(name)));
        Must(SecretStore::Delete(TokenName(name)));
    });
}

std::string PlayerManager::GetPlayerDataPath(const std::string& playerName) {
    if (playerName.empty()) return Files::UserFolder();
    if (!Files::IsPlainName(playerName)) throw ArgumentError("no folder can have the name of the player " + playerName);
    auto folder = Files::UserFolder() + "/" + FOLDER_START + playerName;
    if (auto made = Files::MakeFolder(folder); !made) {
        LogError("Could not create user data folder " + folder + ": " + made.message);
        throw Error(made.message);
    }
    return folder;
}

Environment PlayerManager::ReadEnvironmentValue(contracts::IPlayerPrefs& playerPrefs) {
    auto environment = Environment::Dev;
    TryParseEnum(playerPrefs.GetString(ENVIRONMENT), environment);
    return environment;
}

std::string PlayerManager::CurrentUserFilename() { return Files::UserFolder() + "/userdata_currentuser.txt"; }

std::string PlayerManager::NextUserFilename() { return Files::UserFolder() + "/userdata_nextuser.txt"; }

}  // namespace game::prefs
