/*
 * Holds the log entries in memory, draws those that pass the filters as rows, and posts the log to
 * a web form. OnFrame takes new entries from LogCapture to HandleLog, which stores them and adds a
 * row or counts an unseen error. Opening the list or changing a filter goes through BuildUI, which
 * makes the rows anew from m_logs. The send methods pass a text to Send, which starts CoSendLog to
 * post it in packets, together with the picture from ConsoleUI.
 */
#include "devtools/cheats/log/ConsoleLog.h"

#include <fmt/format.h>

#include "devtools/cheats/log/ConsoleUI.h"
#include "devtools/cheats/log/LogUpload.h"
#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "engine/net/Transport.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "framework/data/FNVHash32.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/RoutineRunner.h"
#include "framework/runtime/TimeManager.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/sdk/OsprinServices.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/ui/popups/DeveloperPopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::devtools {

using parameters::BuildConfig;
using parameters::EnvironmentDefines;

constexpr std::size_t ROW_CHARACTERS = 80, DETAIL_CHARACTERS = 10'000;
constexpr std::size_t FIRST_ENTRIES = 15, LAST_ENTRIES = 100;  // Of the short log.
constexpr int ABOVE_ALL = 1000;                                // A sorting order.

static Color ColorOf(LogType type) {
    switch (type) {
        case LogType::Error: return {1, 0.3f, 0.3f, 1};
        case LogType::Assert: return {1, 0.6f, 0.3f, 1};
        case LogType::Warning: return {1, 0.92156863f, 0.015686275f, 1};
        case LogType::Exception: return {1, 0.5f, 1, 1};
        default: return {1, 1, 1, 1};
    }
}

// A letter of several bytes is not cut in half.
static std::string Shortened(const std::string& text, std::size_t most, const char* ending) {
    // Past this line text[most] is a valid index. The loop then steps back while that byte
    // continues a UTF-8 letter: if a two-byte letter fills bytes 79 and 80, a limit of 80 becomes
    // 79 and the whole letter is left out.
    if (text.size() <= most) return text;
    while (most > 0 && (static_cast<unsigned char>(text[most]) & 0xC0) == 0x80) --most;
    return text.substr(0, most) + ending;
}

void ConsoleLog::Describe(Fields& f) {
    STORED(m_ui, m_listUI, m_panel, m_element, m_scrollRect, m_popup, m_sendPreviousLogsButton);
    STORED(m_messageFilterHighlight, m_warningFilterHighlight, m_errorFilterHighlight);
    f.Operation("MessageFilterToggle", this, &ConsoleLog::MessageFilterToggle);
    f.Operation("WarningFilterToggle", this, &ConsoleLog::WarningFilterToggle);
    f.Operation("ErrorFilterToggle", this, &ConsoleLog::ErrorFilterToggle);
    f.Operation("ClosePopup", this, &ConsoleLog::ClosePopup);
    f.Operation("SendLog", this, &ConsoleLog::SendLog);
    f.Operation("SendShortLog", this, &ConsoleLog::SendShortLog);
    f.Operation("SendPreviousLog", this, &ConsoleLog::SendPreviousLog);
}

void ConsoleLog::OnAwake() { m_element->SetActive(false); }

// What is logged while this loop runs waits in the capture for the next call, so handling an entry
// may itself log.
void ConsoleLog::OnFrame() {
    for (auto& log : m_capture->TakeNew()) HandleLog(log);
}

void ConsoleLog::HandleLog(const LogEntry& log) {
    if (m_logs.size() >= MAX_LOG_LINES) m_logs.pop_front();
    m_logs.push_back(log);
    bool isVisible = m_show && Passes(log);
    if (isVisible) AddUI(log);
    // An error is unseen when the list is closed, and also when the open list filters it out.
    if (log.IsError() && !isVisible) CountErrors(m_errorCounter + 1);
}

void ConsoleLog::CountErrors(int count) {
    m_errorCounter = count;
    m_ui->SetError(count);
}

// Closing discards the rows but not m_logs, so they can be built again. Opening starts at the
// list, not at the details of an entry, and sets the error count to 0, even for errors that the
// filter still hides.
void ConsoleLog::SetShown(bool show) {
    m_show = show;
    m_listUI->SetActive(show);
    m_popup->SetActive(false);
    if (!show) return m_panel->ClearChildren();
    BuildUI();
    CountErrors(0);
}

// --- The list

bool ConsoleLog::Passes(const LogEntry& log) const {
    // The type is checked before the text. Filter::Error lets Assert and Exception through too, as
    // IsError does.
    switch (m_filter) {
        case Filter::Message:
            if (log.type != LogType::Log) return false;
            break;
        case Filter::Warning:
            if (log.type != LogType::Warning) return false;
            break;
        case Filter::Error:
            if (!log.IsError()) return false;
            break;
        default: break;
    }
    return m_textFilter.empty() || ToLower(log.message).find(ToLower(m_textFilter)) != std::string::npos;
}

// Goes back from the newest entry until 100 pass, then adds them in reverse, so that the rows run
// from old to new. Of 250 passing entries, the 151st to the 250th are shown. The pointers hold
// because m_logs does not change meanwhile.
void ConsoleLog::BuildUI() {
    m_panel->ClearChildren();
    std::vector<const LogEntry*> shown;
    for (auto log = m_logs.rbegin(); log != m_logs.rend() && shown.size() < MOST_ROWS; ++log)
        if (Passes(*log)) shown.push_back(&*log);
    for (auto log = shown.rbegin(); log != shown.rend(); ++log) AddUI(**log);
    m_scrollRect->SetNormalizedPosition({0, 0});
    m_sendPreviousLogsButton->SetActive(m_capture->HasPreviousSessionLog());
}

void ConsoleLog::AddUI(const LogEntry& log) {
    auto row = Instantiate(m_element, m_panel);
    row->SetActive(true);
    auto label = row->FindInChildren<RichText>(Include::Inactive);  // The list hides during an upload.
    label->SetText(Shortened(log.message, ROW_CHARACTERS, " [...]"));
    label->SetTint(ColorOf(log.type));
    // The callback keeps its own copy, as the row can outlive the entry that it was made from.
    row->Find<Button>()->OnClick().Add([this, log] { ClickedLog(log); });
    // The 201st row causes a rebuild with the newest 100, so not every new entry costs one.
    if (m_panel->ChildCount() > 2 * MOST_ROWS) BuildUI();  // The list may stay open for long.
}

void ConsoleLog::ClickedLog(const LogEntry& log) {
    if (m_popup->IsActiveSelf()) return;
    m_listUI->SetActive(false);
    m_popup->SetActive(true);
    auto label = m_popup->FindInChildren<RichText>();
    std::string message;  // Lines break only at blanks.
    // A blank after each comma gives long runs such as "a,b,c" places to wrap. The text was cut
    // before this, so it may end up longer than the limit.
    for (char c : Shortened(log.message, DETAIL_CHARACTERS, "\n[truncated]"))
        message += c == ',' ? ", " : std::string{c};
    label->SetText(log.timeStamp.Text() + "\n\n" + message);
    label->SetTint(ColorOf(log.type));
}

void ConsoleLog::ClosePopup() {
    m_popup->SetActive(false);
    m_listUI->SetActive(true);
}

void ConsoleLog::ToggleFilter(Filter filter) {
    // Choosing the active filter again turns it off: Warning twice ends at None.
    m_filter = m_filter == filter ? Filter::None : filter;
    m_messageFilterHighlight->SetEnabled(m_filter == Filter::Message);
    m_warningFilterHighlight->SetEnabled(m_filter == Filter::Warning);
    m_errorFilterHighlight->SetEnabled(m_filter == Filter::Error);
    BuildUI();
    ClosePopup();
}

void ConsoleLog::SetTextFilter(const std::string& filter) {
    m_textFilter = filter;
    BuildUI();
}

// --- As text

std::string ConsoleLog::GetLogHeader() {
    auto session = m_osprinServices->Session();
    auto player = session ? session->GetCurrentPlayer() : nullptr;
    auto orNull = [](const std::string& id) { return id.empty() ? "null" : id; };
    const std::pair<const char*, std::string> LINES[] = {
        {"Osprin.PlayerID:", orNull(player ? player->PlayerId : "")},
        {"Osprin.CustomerID:", orNull(player ? player->CustomerId : "")},
        {"Build.Version:", BuildConfig::BuildVersion()},
        {"Build.Number:", EnvironmentDefines::BuildNumber()},
        {"Build.Branch:", EnvironmentDefines::GitBranch()},
        {"Build.Commit:", EnvironmentDefines::GitCommit()},
        {"Build.Environment:", BuildConfig::Environment},
        {"Build.PaymentProvider:", parameters::PaymentProviderDefines::GetPaymentProvider()}};
    std::string text;
    // The longest name has 22 characters, so a width of 23 lines up the values and leaves at least
    // one blank before them.
    for (auto& [name, value] : LINES) text += fmt::format("{:23}{}\n", name, value);
    return text + "---\n\n";
}

std::string ConsoleLog::GetLogString() {
    std::string text;
    for (auto& log : m_logs) text += log.Text() + "\n";
    return text;
}

std::string ConsoleLog::GetPreviousSessionLogString() {
    return m_capture->HasPreviousSessionLog() ? Files::Read(LogCapture::PreviousFile()).text : "";
}

std::string ConsoleLog::GetShortLog() const {
    std::string text;
    // The index where the last 100 entries begin. Taking the maximum first keeps the unsigned
    // subtraction from wrapping: 60 entries give 0.
    std::size_t rest = std::max(m_logs.size(), LAST_ENTRIES) - LAST_ENTRIES;
    for (std::size_t i = 0; i < m_logs.size(); ++i) {
        // Skips only if there is a gap between the two parts. With 300 entries rest is 200:
        // entries 0 to 14 are written, 185 are skipped, and 200 to 299 follow. With 115 entries
        // rest is 15 and nothing is skipped.
        if (i == FIRST_ENTRIES && rest > FIRST_ENTRIES) {
            text += fmt::format("//--- SKIPPING {} LOG ENTRIES ---//\n", rest - FIRST_ENTRIES);
            i = rest;
        }
        text += m_logs[i].Text() + "\n";
    }
    return text;
}

// --- Sending

void ConsoleLog::Send(const std::string& text) {
    auto url = DeviceSettings::GetText(UPLOAD_URL_KEY);
    const char* problem = url.empty()                ? "No address is set for the log collection."
                          : !Transport::Accepts(url) ? "The log collection needs an https address."
                          : text.empty()             ? "There is no such log."
                                                     : nullptr;
    if (!problem) {
        StartRoutine(CoSendLog(text, url));
    } else if (auto popup = ui::DebugPopup::Show("Log", problem)) {
        popup->OverrideSorting("Debug", ABOVE_ALL);
    }
}

// Text and address come by value, because the routine runs on after Send has returned.
Routine ConsoleLog::CoSendLog(std::string text, std::string url) {
    data::FNVHash32 hash;
    // The id is made from the current time, and each packet of this upload carries it.
    hash.InputString(data::DateTime::UtcNow().Text());
    m_listUI->SetActive(false);
    auto spinner = ui::PopupHost::Show<ui::SpinnerPopup>("Building log...");
    spinner->OverrideSorting("Debug", ABOVE_ALL);
    // Lets the spinner appear before compressing the log and encoding the picture hold up the
    // frame.
    co_await Frames();
    auto upload = LogUpload::Of(hash.Value, text, m_ui->GetScreenshot());
    std::size_t count = upload.packets.size(), failed = 0;
    // Packets go one after the other. A failed one is counted but not repeated, and the rest are
    // still sent.
    for (std::size_t i = 0; i < count; ++i) {
        if (spinner) spinner->SetMessage(fmt::format("Sending log...\n{}/{}", i + 1, count));
        auto post = Transport::Send({.method = HttpMethod::Post,
                                     .url = url,
                                     .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                                     .body = upload.Form(i)},
                                    DestroyToken());
        while (!post.IsDone()) co_await Frames();
        if (post.Result()) continue;
        ++failed;
        co_await RealSeconds(0.2f);
        // This comes back through LogCapture as a new entry, but the text being sent was made
        // earlier and stays the same.
        LogError(
            fmt::format("Error while sending log: {} - {}", post.Result().status, ToString(post.Result().outcome)));
    }
    if (spinner) spinner->Close();
    auto popup = failed == 0 ? ui::DebugPopup::Show("Log Sent", upload.HexId())
                             : ui::DebugPopup::Show("Log not sent", fmt::format("{} of {} packets failed. The log is "
                                                                                "still here, and can be sent again.",
                                                                                failed, count));
    if (popup) popup->OverrideSorting("Debug", ABOVE_ALL);
    // Must come before Toggle, whose SetShown(false) hides the list again. In the other order the
    // list would stay active in a closed console.
    m_listUI->SetActive(true);
    // After a failure the console is left as it is and keeps its picture, so another try can send
    // the same one.
    if (failed == 0) m_ui->Toggle();
}

COMPONENT(ConsoleLog);

}  // namespace game::devtools
