#include "server/errors/NetworkErrorPopup.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "server/errors/InternetErrorState.h"

namespace game::errors {

void NetworkErrorPopup::Describe(Fields& f) {
    ButtonCallbackPopup::Describe(f);
    f("InternetErrorState", m_internetErrorState)("UpdatingStatus", m_updatingStatus);
    f("ErrorNoInternet", m_errorNoInternet)("ErrorNoOsprinLogin", m_errorNoOsprinLogin);
    f("ErrorNoServerConnection", m_errorNoServerConnection)("ErrorServerResponseInvalid", m_errorServerResponseInvalid);
    f("ErrorOther", m_errorOther);
}

void NetworkErrorPopup::OnStart() {
    OverrideSorting("Debug", 1);
    m_internetErrorState->RunPingAutomatically = m_internetErrorState->UpdateAutomatically = false;
    m_internetErrorState->RunDiagnosticPings = true;
    m_internetErrorState->UpdateStatusText();
    StartRoutine(UpdatePing());
    UpdateText();
}

Routine NetworkErrorPopup::UpdatePing() {
    co_await m_internetErrorState->PingAndShow(m_updatingStatus);
    UpdateText();
}

void NetworkErrorPopup::SetMessage(const std::string& message) {
    m_message = message;
    UpdateText();
}

void NetworkErrorPopup::UpdateText() { SetContent({{"message", m_message.empty() ? Diagnosis() : m_message}}); }

const std::string& NetworkErrorPopup::Diagnosis() const {
    using records::PlayerResponseStatus;
    auto& state = *m_internetErrorState;
    if (!state.HasInternetConnectivity()) return m_errorNoInternet;
    if (!state.IsOsprinLoggedIn()) return m_errorNoOsprinLogin;
    if (!state.IsServerLoggedIn()) return m_errorNoServerConnection;
    auto response = state.PlayerResponseStatus();
    bool wasValid = response == PlayerResponseStatus::Ok || response == PlayerResponseStatus::PartialReject;
    return wasValid ? m_errorOther : m_errorServerResponseInvalid;
}

COMPONENT(NetworkErrorPopup);

}  // namespace game::errors
