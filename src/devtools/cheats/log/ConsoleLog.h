// ConsoleLog is the list of the log console: it shows the newest entries, filters them, and sends them to the
// developers.
#pragma once
#include <deque>

#include "devtools/cheats/log/LogCapture.h"
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"
#include "platform/logs/OsprinGameLogs.h"

namespace game::sdk {
class OsprinServices;
}

namespace game::devtools {

class ConsoleUI;

class ConsoleLog : public runtime::SceneBehaviour, public logs::ILogConsole {
public:
    ENUM_MEMBER(Filter, None, Message, Warning, Error)
    static constexpr std::size_t MAX_LOG_LINES = 50'000, MOST_ROWS = 100;
    static constexpr const char* UPLOAD_URL_KEY = "LogCollectionUrl";  // A setting of the device. Empty sends nothing.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnFrame() override;

    bool IsShown() const { return m_show; }

    void SetShown(bool show);

    bool HasError() const { return m_errorCounter > 0; }  // An error arrived while the list did not show it.

    void SetTextFilter(const std::string& filter);
    void ToggleFilter(Filter filter);
    void ClosePopup();  // From the details of one entry back to the list.

    const std::deque<LogEntry>& Entries() const { return m_logs; }

    std::string GetLogHeader() override;
    std::string GetLogString() override;
    std::string GetPreviousSessionLogString() override;  // Empty if there is none.
    std::string GetShortLog() const;                     // The first 15 entries and the last 100.

    void SendLog() { Send(GetLogString()); }

    void SendShortLog() { Send(GetShortLog()); }

    void SendPreviousLog() { Send(GetPreviousSessionLogString()); }

private:
    void MessageFilterToggle() { ToggleFilter(Filter::Message); }

    void WarningFilterToggle() { ToggleFilter(Filter::Warning); }

    void ErrorFilterToggle() { ToggleFilter(Filter::Error); }

    void HandleLog(const LogEntry& log);
    bool Passes(const LogEntry& log) const;
    void BuildUI();
    void AddUI(const LogEntry& log);
    void ClickedLog(const LogEntry& log);
    void CountErrors(int count);
    void Send(const std::string& text);
    Routine CoSendLog(std::string text, std::string url);

    Ref<ConsoleUI> m_ui;
    Ref<Entity> m_listUI, m_panel, m_element, m_popup, m_sendPreviousLogsButton;
    Ref<ScrollView> m_scrollRect;
    Ref<Image> m_messageFilterHighlight, m_warningFilterHighlight, m_errorFilterHighlight;
    std::deque<LogEntry> m_logs;  // The oldest first.
    bool m_show = false;
    Filter m_filter = Filter::None;
    std::string m_textFilter;
    int m_errorCounter = 0;
    Inject<LogCapture> m_capture;
    Inject<sdk::OsprinServices> m_osprinServices;
};

}  // namespace game::devtools
