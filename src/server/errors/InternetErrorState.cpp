#include "server/errors/InternetErrorState.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/net/Transport.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "framework/data/StoredFields.h"
#include "server/http/ServerRequestHandler.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::errors {
namespace {

using PingStates = InternetErrorState::PingStates;

constexpr float PING_TIMEOUT = 30, PING_INTERVAL = 5, TEXT_INTERVAL = 1;  // Seconds.

PingStates StateOf(const HttpAnswer& answer) {
    if (answer.outcome == HttpOutcome::NoConnection) return PingStates::NoNetwork;
    if (answer.outcome == HttpOutcome::HttpError) return PingStates::HttpError;
    return answer.body == "ok" ? PingStates::Ok : PingStates::ResponseNotOk;
}

}  // namespace

void InternetErrorState::Describe(Fields& f) {
    STORED(RunPingAutomatically, UpdateAutomatically, RunDiagnosticPings, m_dnsAddress, m_osprinAddress, m_webAddress);
    f("StatusText", m_statusText);
}

void InternetErrorState::OnEnabled() {
    if (RunPingAutomatically) StartRoutine(ContinuousPing());
    if (m_statusText) StartRoutine(UpdateTextRoutine());
}

// --- Pings

Routine InternetErrorState::PingServer() {
    PingState = PingStates::Init;
    auto server = m_serverRequestHandler->ServerUrl();
    auto ping = Transport::Send({.url = (server.empty() ? Transport::ServerUrl() + "/" : server) + "ping",
                                 .headers = {{"Content-Type", "application/json"}},
                                 .timeout = PING_TIMEOUT},
                                DestroyToken());
    while (!ping.IsDone()) co_await Frames(1);
    PingState = ping.Status() == TaskStatus::Succeeded ? StateOf(ping.Result()) : PingStates::NoNetwork;
    if (!RunDiagnosticPings) co_return;
    StartRoutine(CheckPing(m_dnsAddress, &InternetErrorState::GoogleDNSPingState));
    StartRoutine(CheckPing(m_osprinAddress, &InternetErrorState::OsprinPingState));
    StartRoutine(CheckPing(m_webAddress, &InternetErrorState::GooglePingState));
}

Routine InternetErrorState::PingAndShow(Ref<Entity> busySign) {
    busySign->SetActive(true);
    co_await PingServer();
    busySign->SetActive(false);
    UpdateStatusText();
}

Routine InternetErrorState::CheckPing(std::string server, PingStates InternetErrorState::* state) {
    if (server.empty()) co_return;
    auto ping = Network::Ping(server, DestroyToken());
    this->*state = PingStates::Running;
    while (!ping.IsDone()) co_await Frames(1);
    if (ping.Status() == TaskStatus::Succeeded && ping.Result()) this->*state = PingStates::Ok;
}

Routine InternetErrorState::ContinuousPing() {
    while (RunPingAutomatically) {
        co_await PingServer();
        co_await Seconds(PING_INTERVAL);
    }
}

// --- The code

Routine InternetErrorState::UpdateTextRoutine() {
    while (UpdateAutomatically) {
        UpdateStatusText();
        co_await Seconds(TEXT_INTERVAL);
    }
}

void InternetErrorState::UpdateStatusText() {
    if (m_statusText) m_statusText->SetText(GetEncodedState());
}

std::string InternetErrorState::GetEncodedState() {
    std::string code = HasInternetConnectivityCached() ? "1" : "0";
    for (auto state : {PingState, OsprinPingState, GooglePingState, GoogleDNSPingState})
        code += std::to_string(static_cast<int>(state));
    code += "-" + GetUserPrefsState() + "-";
    if (auto sdk = m_osprinServices.As<contracts::ISystemState>()) sdk->AppendSystemState(code);
    code += fmt::format("-{}-", static_cast<int>(m_osprinServices->CurrentPaymentStatus()));
    m_serverRequestHandler->AppendSystemState(code);
    code += "-";
    m_clientOperationManager->AppendSystemState(code);
    return code;
}

std::string InternetErrorState::GetEncoded(bool first, bool second) { return std::to_string(first + 2 * second); }

std::string InternetErrorState::GetUserPrefsState() { return m_userPrefs->IsInit() ? "1" : "0"; }

bool InternetErrorState::HasInternetConnectivity() { return Transport::Reach() != Reachability::None; }

bool InternetErrorState::HasInternetConnectivityCached() {
    return m_osprinServices->InternetReachability() != Reachability::None;
}

bool InternetErrorState::IsOsprinLoggedIn() { return m_osprinServices->IsLoggedIn(); }

bool InternetErrorState::IsServerLoggedIn() { return m_serverRequestHandler->IsLoggedIn(); }

records::PlayerResponseStatus InternetErrorState::PlayerResponseStatus() {
    return m_clientOperationManager->LastPlayerResponse();
}

COMPONENT(InternetErrorState);

}  // namespace game::errors
