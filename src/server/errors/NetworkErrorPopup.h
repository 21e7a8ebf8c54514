// NetworkErrorPopup tells the player why the servers cannot be reached. Its opener adds the retry to its close actions.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"

namespace game::errors {

class NetworkErrorPopup : public ui::ButtonCallbackPopup {
public:
    void OnStart() override;

    void SetMessage(const std::string& message);  // A text key, which replaces the popup's own diagnosis.
    void UpdateText();

private:
    std::string m_message;
};

}  // namespace game::errors
