#include "server/errors/NetworkErrorPopup.h"

#include "engine/core/Game.h"

namespace game::errors {

void NetworkErrorPopup::OnStart() {
    OverrideSorting("Debug", 1);
    UpdateText();
}

void NetworkErrorPopup::SetMessage(const std::string& message) {
    m_message = message;
    UpdateText();
}

void NetworkErrorPopup::UpdateText() {
    SetContent({{"message", m_message.empty() ? "ERRORS/serverConnectionRequired" : m_message}});
}

COMPONENT(NetworkErrorPopup);

}  // namespace game::errors
