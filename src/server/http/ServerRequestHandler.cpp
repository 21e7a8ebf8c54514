#include "server/http/ServerRequestHandler.h"

#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "engine/net/UrlText.h"
#include "framework/data/JsonHelper.h"
#include "framework/runtime/Routines.h"
#include "framework/runtime/StartUp.h"
#include "server/http/Limiter.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/UserSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::server {
namespace {

using namespace contracts;
using enum GameRequestError;

constexpr const char* LIMITER_STATES_KEY = "ServerRequestHandlerLimiterStates";
constexpr parameters::LimiterSettings DEFAULT_LIMITS{.failThreshold = 3, .resetTimeInSeconds = 240};

// These times are in seconds.
constexpr int UNAUTHORIZED = 401;
constexpr int DEFAULT_TIMEOUT = 30;
constexpr double CLOCK_TOLERANCE = 0.001;
constexpr float FIRST_RETRY_PAUSE = 0.25f, LONGEST_RETRY_PAUSE = 8;

using LimiterStates = OrderedMap<std::string, std::optional<LimiterState>>;

bool IsRepeated(RequestType type) { return type == RequestType::Mandatory || type == RequestType::Wallet; }

bool ConcernsLimiters(const Request& request) {
    auto error = request.ErrorCode;
    return request.OverrideServerUrl.empty() && (error == NoError || error == TimeoutError || error == ServerError);
}

std::optional<HttpMethod> MethodOf(HttpRequestType type) {
    switch (type) {
        case HttpRequestType::GET: return HttpMethod::Get;
        case HttpRequestType::POST: return HttpMethod::Post;
        case HttpRequestType::DELETE: return HttpMethod::Delete;
    }
    return {};
}

}  // namespace

void Request::SetErrorCode(GameRequestError errCode, const std::string& message) {
    ErrorCode = errCode;
    ErrorMessage = message;
}

std::string Request::WithQuery(const std::string& url, const Parameters& parameters) {
    std::string result = url + "?";
    for (auto& [name, value] : parameters) result += name + "=" + EncodeForm(value) + "&";
    result.pop_back();
    return result;
}

void Request::RunOptional(const Ref<ServerRequestHandler>& handler, Action<GameRequestError> onDone) {
    runtime::Routines::Run(handler->RunRequest(Ref<Request>(this), std::move(onDone), RequestType::Optional));
}

void ServerRequestHandler::Init() {
    if (std::exchange(m_isInit, true)) return;
    m_isLoggedIn = false;
    m_activeRequests = 0;
    m_timeoutLimiter = New<Limiter>(m_dateTime, "TimeoutServerRequestHandler", DEFAULT_LIMITS);
    m_errorLimiter = New<Limiter>(m_dateTime, "ErrorServerRequestHandler", DEFAULT_LIMITS);
    RestoreLimiterStates();
    m_osprinServices->OnLogin().Add(this, &ServerRequestHandler::OnOsprinLogin);
    Signals::Connect<UserSwitchedEvent>(this, &ServerRequestHandler::OnUserSwitched);
}

void ServerRequestHandler::Reset() {
    m_isInit = m_isLoggedIn = false;
    ++m_login;
    m_activeRequests = 0;
    m_timeoutLimiter = m_errorLimiter = nullptr;
    if (m_osprinServices) m_osprinServices->OnLogin().Remove(this, &ServerRequestHandler::OnOsprinLogin);
    Signals::Disconnect<UserSwitchedEvent>(this, &ServerRequestHandler::OnUserSwitched);
}

void ServerRequestHandler::OnUserSwitched() {
    Reset();
    Init();
}

void ServerRequestHandler::OnOsprinLogin() {
    auto limits = m_gameParameters->Data()->limiterParameters;
    if (!limits) return;
    limits->ApplySettingsTo(m_timeoutLimiter);
    limits->ApplySettingsTo(m_errorLimiter);
}

void ServerRequestHandler::AppendSystemState(std::string& text) {
    text += (m_isLoggedIn ? "1" : "0") + std::to_string(m_lastRequestStatus) + std::to_string(m_lastHttpCode);
}

std::string ServerRequestHandler::ServerUrl() const {
    auto url = m_gameParameters->ServerUrl();
    if (url.empty()) url = Transport::ServerUrl();
    return url.empty() ? "" : url + "/";
}

int ServerRequestHandler::Timeout() const {
    auto limits = m_gameParameters->Data()->limiterParameters;
    int timeout = limits ? limits->GetCurrentTimeout(m_timeoutLimiter->CurrentFails()) : 0;
    return timeout > 0 ? timeout : DEFAULT_TIMEOUT;
}

Routine ServerRequestHandler::RunRequest(Ref<Request> request, Action<GameRequestError> handler, RequestType type) {
    const int login = m_login;
    float pause = 0;
    while (m_isInit && login == m_login && m_userPrefs->IsInit()) {
        bool timeoutsAllow = m_timeoutLimiter->CanExecute(), errorsAllow = m_errorLimiter->CanExecute();
        if (!timeoutsAllow || !errorsAllow) co_return handler(LimitingExecution);

        co_await RunWithLoginFlow(request, Timeout(), login);
        if (login != m_login) break;
        ReportLimiterResult(*request);
        if (request->ErrorCode == NoError || !IsRepeated(type)) co_return handler(request->ErrorCode);

        // The limiters end a run of the failures that they count. Other failures may last, so their retries slow down.
        if (ConcernsLimiters(*request)) continue;
        co_await RealSeconds(pause);
        pause = Clamp(2 * pause, FIRST_RETRY_PAUSE, LONGEST_RETRY_PAUSE);
    }
    handler(NotInitError);
}

Routine ServerRequestHandler::RunWithLoginFlow(Ref<Request> request, int timeout, int login) {
    auto sdk = m_osprinServices;
    if (!sdk->IsLoggedIn()) {
        if (!sdk->IsLoginInProgress()) sdk->RetryLogin(/*force=*/false);
        while (login == m_login && sdk->IsLoginInProgress()) co_await Frames(1);
        if (!sdk->IsLoggedIn()) co_return request->SetErrorCode(OsprinError, "");

        while (login == m_login && sdk->CurrentAppConfigStatus() == AppConfigStatus::None) co_await Frames(1);
        if (login == m_login && sdk->CurrentAppConfigStatus() != AppConfigStatus::Fetched) {
            sdk->RetryLogin(/*force=*/false);
            co_return request->SetErrorCode(OsprinError, "");
        }

        auto isPending = [](PaymentStatus s) { return s == PaymentStatus::None || s == PaymentStatus::Initializing; };
        while (login == m_login && isPending(sdk->CurrentPaymentStatus())) co_await Frames(1);
    }
    // A login has the new player's token before it has switched the device's data, which must not be sent under it.
    while (sdk->IsLoginInProgress() && sdk->GetAccountId() != m_userPrefs->GetUserId()) co_await Frames(1);
    if (login != m_login) co_return request->SetErrorCode(NotInitError, "");
    ++m_activeRequests;
    co_await StartRequest(request, timeout, login);
    if (login == m_login) --m_activeRequests;
    // A server that was set back to an older backup does not know the player's token. The next request begins with a
    // new login.
    bool isUnknown = login == m_login && m_lastHttpCode == UNAUTHORIZED && request->OverrideServerUrl.empty();
    if (isUnknown && request->ErrorCode == ServerError && !sdk->IsLoginInProgress()) sdk->RetryLogin(/*force=*/true);
}

Routine ServerRequestHandler::StartRequest(Ref<Request> request, int timeout, int login) {
    auto server = request->OverrideServerUrl.empty() ? ServerUrl() : request->OverrideServerUrl + "/";
    if (server.empty()) co_return request->SetErrorCode(NoServerUrl, "Not able to find Server Url");
    if (!MethodOf(request->Type)) {
        LogError("[ServerRequestHandler] Invalid request type: " + ToString(request->Type));
        co_return request->SetErrorCode(ServerError, "Invalid request type");
    }

    auto exchange = BuildRequest(*request, server + request->Url, timeout);
    double start = Time::Real();
    auto answer = co_await Transport::Send(std::move(exchange));
    if (login != m_login) co_return request->SetErrorCode(NotInitError, "");
    if (request->Type == HttpRequestType::DELETE) answer.body.clear();
    TakeAnswer(*request, answer, Time::Real() - start >= timeout - CLOCK_TOLERANCE);
}

HttpRequest ServerRequestHandler::BuildRequest(Request& request, const std::string& url, int timeout) {
    HttpRequest exchange{.method = *MethodOf(request.Type), .url = url, .timeout = static_cast<double>(timeout)};
    if (request.Type == HttpRequestType::POST) {
        PreparePostData(request);
        exchange.body = request.PostData;
        exchange.headers.push_back({"Content-Type", "application/json"});
    }
    exchange.headers.push_back({"Corvane-Access-Token", m_osprinServices->GetAccessToken()});
    exchange.headers.push_back({"Corvane-App-Env", m_osprinServices->GetAppEnv()});
    return exchange;
}

// While another save is being loaded, the name on this device is not that player's.
void ServerRequestHandler::PreparePostData(Request& request) {
    auto session = m_osprinServices->OsprinSessionManager();
    request.PreparePostData(session && session->IsReloadingFromCloudSave() ? "" : m_playerProfile->GetPlayerName());
}

void ServerRequestHandler::TakeAnswer(Request& request, const HttpAnswer& answer, bool timedOut) {
    m_lastHttpCode = answer.status;
    m_lastRequestStatus = static_cast<int>(answer.outcome);
    if (!answer || FailAllRequestResponses)
        return request.SetErrorCode(answer.status != 0 ? ServerError : timedOut ? TimeoutError : NoConnectivity, "");

    m_isLoggedIn = true;
    if (answer.body.empty()) return request.SetErrorCode(ServerError, "No response data from server");
    try {
        request.DecodeResponse(answer.body);
        request.SetErrorCode(NoError, "");
    } catch (const Error& e) {
        // The problem may quote the answer, which can hold secrets, so it stays out of the log.
        LogWarning("[ServerRequestHandler] The answer to " + PublicUrl(request.Url) + " could not be decoded.");
        request.SetErrorCode(ServerError, e.what());
    }
}

void ServerRequestHandler::ReportLimiterResult(const Request& request) {
    if (!ConcernsLimiters(request)) return;
    auto states = [this] { return std::pair(m_timeoutLimiter->GetState(), m_errorLimiter->GetState()); };
    const auto before = states();
    Report(*m_timeoutLimiter, request.ErrorCode != TimeoutError, request);
    if (request.ErrorCode != TimeoutError) Report(*m_errorLimiter, request.ErrorCode == NoError, request);
    if (states() != before) SaveLimiterStates();
}

void ServerRequestHandler::Report(Limiter& limiter, bool isSuccess, const Request& request) {
    // Another request may have reached the limit while this one was in flight.
    if (!limiter.IsLimited()) limiter.ReportExecute(isSuccess);
    if (!limiter.IsLimited()) return;
    m_analyticsManager->SendAnalyticsEvent("server_request_limiters",
                                           {{"requestUrl", request.Url},
                                            {"error", ToString(request.ErrorCode)},
                                            {"httpCode", std::to_string(m_lastHttpCode)},
                                            {"limiterName", limiter.LimiterName()},
                                            {"timeoutAmount", std::to_string(limiter.ResetTimeoutInSeconds())},
                                            {"failCount", std::to_string(limiter.CurrentFails())}});
}

void ServerRequestHandler::SaveLimiterStates() {
    if (!m_isInit || !m_userPrefs->IsInit()) return;
    LimiterStates states;
    for (auto& limiter : {m_timeoutLimiter, m_errorLimiter}) states.Set(limiter->LimiterName(), limiter->GetState());
    m_userPrefs->SetString(LIMITER_STATES_KEY, ToJson(states));
}

void ServerRequestHandler::RestoreLimiterStates() {
    auto states = data::JsonHelper::DeserializeNoThrow<LimiterStates>(m_userPrefs->GetString(LIMITER_STATES_KEY, "{}"));
    for (auto& limiter : {m_timeoutLimiter, m_errorLimiter})
        if (auto state = states.Get(limiter->LimiterName())) limiter->SetState(*state);
}

static void InstallRequestHandler(Container& c) { c.Single<ServerRequestHandler>(); }

INSTALLER("App", InstallRequestHandler);
START_UP(14, ServerRequestHandler);

}  // namespace game::server
