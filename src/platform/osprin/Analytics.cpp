/*
 * Writes each analytics event as one line to a log in the SDK's folder, and then passes it to the
 * current script. LogStatic serves callers that hold no Analytics: it uses the instance created
 * last, and drops the event if that one is gone or disposed. Attribution takes its deeplink from
 * the same script.
 */
#include "platform/osprin/Analytics.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "platform/osprin/Script.h"

namespace game::osprin {
namespace {

constexpr int64_t MOST_LOG_BYTES = 1 << 20;  // A larger log starts afresh with the next session.

Analytics* s_current = nullptr;

}  // namespace

Analytics::Analytics(Ref<osprin::Session> session) : OsprinService(std::move(session)) {
    auto path = OsprinSDK::Folder() + "/analytics.log";
    // If the folder cannot be made, the file stays closed and the lines are lost, but the script
    // still hears the events.
    if (Files::MakeFolder(OsprinSDK::Folder()))
        m_file.open(path, Files::Info(path).size > MOST_LOG_BYTES ? std::ios::trunc : std::ios::app);
    s_current = this;
}

Analytics::~Analytics() {
    // A newer instance may have taken over the pointer, and then it must stay.
    if (s_current == this) s_current = nullptr;
}

void Analytics::Dispose() {
    OsprinService::Dispose();
    m_file.close();
}

void Analytics::Log(const std::string& eventName, const contracts::Parameters& parameters) {
    ThrowIfDisposed();
    m_file << static_cast<int64_t>(Time::Utc()) << ' ' << eventName << ' ' << ToJson(parameters) << '\n';
    Script::Current().onAnalyticsEvent(eventName, parameters);
}

void Analytics::LogPostInstallEvent(const std::string& eventName) { Log("attribution_info", {{"event", eventName}}); }

void Analytics::LogStatic(const std::string& eventName, const contracts::Parameters& parameters) {
    if (s_current && !s_current->IsDisposed()) s_current->Log(eventName, parameters);
}

bool Attribution::IsAvailable() { return Script::Current().deferredDeeplink.has_value(); }

Task<Attribution::LaunchOperationResult> Attribution::LaunchAsync(Ref<Session>, CancelToken ct) {
    co_await NextFrame(ct);
    LaunchOperationResult result;
    if (IsAvailable())
        result.Deeplink = *Script::Current().deferredDeeplink;
    else
        result.Fail("Attribution is not available on this platform.");
    co_return result;
}

}  // namespace game::osprin
