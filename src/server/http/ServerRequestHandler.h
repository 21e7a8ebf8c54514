// ServerRequestHandler is the one HTTP client of the game server. It waits for the login, adds the identity headers,
// classifies the outcome, and stops sending for a while after repeated failures.
//   Routines::Run(m_requests->Run(request, {this, &Profile::OnAnswer}, RequestType::Optional));
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Routine.h"
#include "framework/runtime/Initializable.h"
#include "server/http/Requests.h"
#include "shared/Forward.h"
#include "shared/contracts/ISystemState.h"

namespace game {
struct HttpAnswer;
struct HttpRequest;
}  // namespace game

namespace game::server {

class Limiter;

class ServerRequestHandler : public Object, public runtime::IInitializableWithInit, public contracts::ISystemState {
public:
    bool FailAllRequestResponses = false;  // This is a switch for developers.

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;
    void AppendSystemState(std::string& text) override;

    // True once the game server has answered any request of this login.
    bool IsLoggedIn() const { return m_isLoggedIn; }

    void Logout() { m_isLoggedIn = false; }

    int ActiveRequests() const { return m_activeRequests; }

    std::string ServerUrl() const;  // It ends in a slash, or is empty.

    // The handler is called exactly once. A request that outlives its login ends with NotInitError, and its answer is
    // dropped.
    template <class R>
    Routine Run(Ref<R> request, Action<GameRequestError, typename R::Answer> handler, RequestType type) {
        return RunRequest(
            request,
            [request, handler](GameRequestError error) {
                if (handler) handler(error, request->Response);
            },
            type);
    }

    virtual Routine RunRequest(Ref<Request> request, Action<GameRequestError> handler, RequestType type);

private:
    Routine RunWithLoginFlow(Ref<Request> request, int timeout, int login);
    Routine StartRequest(Ref<Request> request, int timeout, int login);
    HttpRequest BuildRequest(Request& request, const std::string& url, int timeout);
    void PreparePostData(Request& request);
    void TakeAnswer(Request& request, const HttpAnswer& answer, bool timedOut);
    int Timeout() const;
    void OnOsprinLogin();
    void OnUserSwitched();
    void RestoreLimiterStates();
    void SaveLimiterStates();
    void ReportLimiterResult(const Request& request);
    void Report(Limiter& limiter, bool isSuccess, const Request& request);

    bool m_isInit = false, m_isLoggedIn = false;
    int m_login = 0;  // It rises at each reset, so that a request can tell whether its login has ended.
    int m_activeRequests = 0;
    int m_lastHttpCode = 0, m_lastRequestStatus = 0;
    Ref<Limiter> m_timeoutLimiter, m_errorLimiter;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IPlayerProfile> m_playerProfile;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<data::IDateTimeProvider> m_dateTime;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
};

}  // namespace game::server
