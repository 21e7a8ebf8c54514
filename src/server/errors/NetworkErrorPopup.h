// NetworkErrorPopup tells the player why the servers cannot be reached. Its opener adds the retry to its close actions.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"

namespace game::errors {

class InternetErrorState;

class NetworkErrorPopup : public ui::ButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    void SetMessage(const std::string& message);  // A text key, which replaces the popup's own diagnosis.
    void UpdateText();

private:
    Routine UpdatePing();
    const std::string& Diagnosis() const;

    Ref<InternetErrorState> m_internetErrorState;
    Ref<Entity> m_updatingStatus;
    std::string m_message;
    std::string m_errorNoInternet, m_errorNoOsprinLogin, m_errorNoServerConnection, m_errorServerResponseInvalid,
        m_errorOther;
};

}  // namespace game::errors
