// InternetErrorState pings the game server and shows the state of the connection as a code that support can read.
#pragma once
#include "foundation/records/enums/ServerEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
class ServerRequestHandler;
}  // namespace game::server

namespace game::errors {

class InternetErrorState : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(PingStates, Init, Running, NoNetwork, HttpError, ResponseNotOk, Ok)

    void Describe(Fields& f) override;
    void OnEnabled() override;

    Routine PingServer();
    Routine PingAndShow(Ref<Entity> busySign);  // Shows the sign during one ping, and then refreshes the text.
    void UpdateStatusText();
    std::string GetEncodedState();
    static std::string GetEncoded(bool first, bool second);
    std::string GetUserPrefsState();

    static bool HasInternetConnectivity();
    bool HasInternetConnectivityCached();

    bool IsLoggedIn() { return IsOsprinLoggedIn() && IsServerLoggedIn(); }

    bool IsOsprinLoggedIn();
    bool IsServerLoggedIn();
    records::PlayerResponseStatus PlayerResponseStatus();

    void Reset() { PingState = PingStates::Init; }

    bool RunPingAutomatically = false, UpdateAutomatically = true, RunDiagnosticPings = false;
    PingStates PingState = PingStates::Init, OsprinPingState = PingStates::Init;
    PingStates GooglePingState = PingStates::Init, GoogleDNSPingState = PingStates::Init;

private:
    Routine CheckPing(std::string server, PingStates InternetErrorState::* state);
    Routine ContinuousPing();
    Routine UpdateTextRoutine();

    Ref<RichText> m_statusText;
    // The IPv4 addresses of the diagnostic pings. An empty one is not pinged, and its digit stays 0.
    std::string m_dnsAddress, m_osprinAddress, m_webAddress;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
};

}  // namespace game::errors
