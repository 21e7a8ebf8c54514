// The button that connects to a social network or disconnects from it. Its template is ui/kit/SocialConnectButton.
#pragma once
#include "engine/scene/Component.h"
#include "shared/Forward.h"

namespace game::bases {
class SocialConnectManagerBase;
}

namespace game::ui {

class SocialConnectButton : public Component {
public:
    void Describe(Fields& f) override;

    // Without a manager the button is hidden.
    void SetupConnectButton(const Ref<contracts::ISocialConnectManagerBase>& manager, const Ref<Popup>& popup);
    void UpdateNetworkButtonVisuals();
    void SetupConnectButtonLabel(bool isAnyNetworkConnected);

    // Closes the popup that holds the button. The connect popup opens after it.
    void ConnectToNetwork();
    bool IsNonCorvaneNetworkConnected() const;

private:
    Ref<LocalizedRichText> m_connectToNetworkLabel, m_disconnectFromNetworkLabel;
    Ref<Entity> m_facebookIcon, m_appleSignInIcon, m_googlePlayIcon, m_corvaneAccountDisconnectIcon;
    Ref<Popup> m_popup;
    Ref<bases::SocialConnectManagerBase> m_socialConnectManager;
};

}  // namespace game::ui
