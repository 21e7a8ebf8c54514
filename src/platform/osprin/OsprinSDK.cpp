#include "platform/osprin/OsprinSDK.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"

namespace game::osprin {
namespace {

constexpr int DEFAULT_TIMEOUT_MILLISECONDS = 30'000;

struct State {
    std::string folder;
    Json stored;
    int timeoutMilliseconds = 0;
    Script script;
} s_state;

STATIC_RESET(ForgetSdk) { s_state = {}; }

std::string StatePath() { return OsprinSDK::Folder() + "/state.json"; }

Json ReadState(const std::string& path) {
    try {
        if (auto state = Json::Parse(Files::Read(path).text); state.GetKind() == Json::Object) return state;
    } catch (const JsonError&) {}
    return {};
}

Task<> RunNextFrame(Action<> callback) {
    co_await NextFrame();
    callback();
}

}  // namespace

// The user's folder is already this product's own, so the names add nothing to the path.
void OsprinSDK::InitializeCompat(const std::string&, const std::string&) { InitializeWithPath(Files::UserFolder()); }

void OsprinSDK::InitializeWithPath(const std::string& absolutePath) {
    if (absolutePath.empty()) throw ArgumentError("absolutePath");
    s_state.folder = absolutePath + "/osprin";
    s_state.stored = ReadState(StatePath());
    if (s_state.stored) return;
    if (Files::Exists(StatePath())) {
        LogWarning("The SDK's state file is damaged. It is set aside.");
        Files::PutAside(StatePath());
    }
    s_state.stored = ReadState(Files::GoodCopyOf(StatePath()));  // It may hold a purchase that was paid for.
}

void OsprinSDK::SetRequestTimeout(int milliseconds) { s_state.timeoutMilliseconds = milliseconds; }

bool OsprinSDK::IsInitialized() { return !s_state.folder.empty(); }

const std::string& OsprinSDK::Folder() {
    if (!IsInitialized()) throw Error("Initialize the SDK first!");
    return s_state.folder;
}

double OsprinSDK::RequestTimeoutSeconds() {
    return (s_state.timeoutMilliseconds > 0 ? s_state.timeoutMilliseconds : DEFAULT_TIMEOUT_MILLISECONDS) / 1000.0;
}

const Json& OsprinSDK::Stored(std::string_view key) { return s_state.stored[key]; }

void OsprinSDK::Store(std::string_view key, Json value) {
    if (Stored(key) == value) return;
    s_state.stored.Set(key, std::move(value));
    if (auto saved = Files::WriteDurably(StatePath(), s_state.stored.Write()); !saved) return LogWarning(saved.message);
    Files::KeepGoodCopy(StatePath());
}

void OsprinSDK::Later(Action<> callback) { RunNextFrame(std::move(callback)).Forget(); }

bool OperationResult::IsNetworkError() const {
    try {
        if (Exception) std::rethrow_exception(Exception);
    } catch (const NetworkException&) { return true; } catch (...) {
    }
    return false;
}

void OperationResult::Fail(const std::string& message, bool isNetworkError) {
    DebugMessage = message;
    Exception =
        isNetworkError ? std::make_exception_ptr(NetworkException(message)) : std::make_exception_ptr(Error(message));
}

OsprinService::OsprinService(Ref<osprin::Session> session) : m_session(std::move(session)) {
    Require(m_session, "session");
}

void OsprinService::Dispose() { m_isDisposed = true; }

void OsprinService::ThrowIfDisposed() const {
    if (m_isDisposed) throw Error(TypeName(typeid(*this)) + " was used after it was disposed.");
}

bool OsprinService::CheckSession() const {
    if (!m_session->IsAlive()) LogError("Can't perform request - session was disposed!");
    return m_session->IsAlive();
}

Script& Script::Current() { return s_state.script; }

int Script::TakeCode(const std::string& operation) {
    ++m_calls[operation];
    auto failure = m_failures.find(operation);
    if (failure == m_failures.end() || failure->second.times <= 0) return 0;
    --failure->second.times;
    return failure->second.code;
}

}  // namespace game::osprin
