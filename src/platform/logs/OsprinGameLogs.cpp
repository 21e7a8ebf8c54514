#include "platform/logs/OsprinGameLogs.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/sdk/OsprinApp.h"
#include "platform/sdk/OsprinServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/prefs/UserPreferences.h"
#include "shared/ui/popups/InputValuePopup.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::logs {

using osprin::GameLogs;
using ui::PopupHost;

constexpr int UPLOAD_TIMEOUT_MILLISECONDS = 60'000;

void OsprinGameLogs::Describe(Fields& f) {
    f.Operation("SendLogs", this, &OsprinGameLogs::SendLogs);
    f.Operation("SendPreviousLogs", this, &OsprinGameLogs::SendPreviousLogs);
}

void OsprinGameLogs::CommentDialog(bool previousLogs) {
    auto popup = PopupHost::Show<ui::InputValuePopup>();
    if (!popup) return;
    popup->SetTitle("Optional Tag");
    popup->Setup(std::string());
    popup->OnCloseActions().push_back([=, self = Ref<OsprinGameLogs>(this)] {
        if (self) self->SendLogsWithTag(popup->GetValue(), previousLogs, /*withUI=*/true);
    });
}

std::vector<GameLogs::Item> OsprinGameLogs::CollectItems(const std::string& tag, bool previousLogs) {
    auto suffix = tag.empty() ? "" : " " + tag;
    std::vector<GameLogs::Item> items;
    if (auto console = Find<ILogConsole>()) {
        auto header = console->GetLogHeader().substr(0, MOST_LOG_BYTES);
        auto log = previousLogs ? console->GetPreviousSessionLogString() : console->GetLogString();
        if (auto room = MOST_LOG_BYTES - header.size(); log.size() > room) log.erase(0, log.size() - room);
        items.emplace_back("Debug Log", "debug" + suffix + ".txt", "text/plain", header + log);
    }
    m_userPrefs->Save();
    if (auto json = m_userPrefs->GetUserDataAsJson(m_userPrefs->CurrentUserId()))
        items.emplace_back("Savedata", "prefs" + suffix + ".json", "text/json", *json);
    return items;
}

void OsprinGameLogs::SendLogsWithTag(std::string tag, bool previousLogs, bool withUI) {
    auto gameLogs = m_osprinServices->GameLogs();
    if (!m_osprinServices->IsLoggedIn() || m_osprinServices->InternetReachability() == Reachability::None || !gameLogs)
        return;
    std::erase_if(tag,
                  [](unsigned char c) { return !(c < 128 && std::isalnum(c)) && c != ' ' && c != '_' && c != '-'; });
    auto items = CollectItems(tag, previousLogs);

    auto spinner = withUI ? PopupHost::Show<ui::SpinnerPopup>() : nullptr;
    if (auto window = Owner()->FindInParents<ILogConsoleWindow>(); window && withUI) window->Toggle();
    auto onSuccess = [=](int64_t id) {
        if (spinner) spinner->CloseImmediate();
        if (withUI) PopupHost::Show<ui::MessagePopup>("Success", "Log id: " + std::to_string(id));
    };
    auto onError = [=](GameLogs::ErrorCode code, const std::string& message) {
        auto details = message + "\nErrorCode: " + ToString(code);
        if (!withUI) return LogError("Log send error: " + details);
        if (spinner) spinner->Close();
        PopupHost::Show<ui::MessagePopup>("Failed", "Message: " + details);
    };
    sdk::OsprinApp::SetRequestTimeout(UPLOAD_TIMEOUT_MILLISECONDS);
    gameLogs->Post("Log " + m_playerProfile->GetPlayerName(), items, onSuccess, onError);
    sdk::OsprinApp::SetRequestTimeout(sdk::OsprinApp::RequestTimeoutInMilliseconds);
}

COMPONENT(OsprinGameLogs);

}  // namespace game::logs
