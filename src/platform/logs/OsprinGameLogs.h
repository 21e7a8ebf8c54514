// OsprinGameLogs hands the debug log and the player's preferences to the support desk. It sits on the log console.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "platform/osprin/AppConfiguration.h"
#include "shared/Forward.h"

namespace game::sdk {
class OsprinServices;
}

namespace game::logs {

class ILogConsole {
public:
    virtual ~ILogConsole() = default;
    virtual std::string GetLogHeader() = 0;
    virtual std::string GetLogString() = 0;
    virtual std::string GetPreviousSessionLogString() = 0;
};

class ILogConsoleWindow {
public:
    virtual ~ILogConsoleWindow() = default;
    virtual void Toggle() = 0;
};

class OsprinGameLogs : public runtime::SceneBehaviour {
public:
    static constexpr std::size_t MOST_LOG_BYTES = 15'000'000;

    void Describe(Fields& f) override;

    void SendLogs() { CommentDialog(/*previousLogs=*/false); }

    void SendPreviousLogs() { CommentDialog(/*previousLogs=*/true); }

    void CommentDialog(bool previousLogs);
    void SendLogsWithTag(std::string tag, bool previousLogs, bool withUI);  // It needs the facade's game-log service.

private:
    std::vector<osprin::GameLogs::Item> CollectItems(const std::string& tag, bool previousLogs);

    Inject<prefs::UserPreferences> m_userPrefs;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<sdk::OsprinServices> m_osprinServices;
};

}  // namespace game::logs
