// Tells screens which networks are linked or may be offered, lets them unlink one, and reports the sign-in flow.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/bases/SocialConnectManagerBase.h"

namespace game::social {

class LoginNetworks;

class SocialConnectManager : public bases::SocialConnectManagerBase {
public:
    using NetworkProvider = contracts::NetworkProvider;

    bool IsInit() const override { return m_isInit; }

    void Init() override { m_isInit = true; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    bool IsAnyNetworkConnected() override { return !ConnectedNetworks().empty(); }

    std::vector<NetworkProvider> ConnectedNetworks() override;
    bool IsNetworkConnected(NetworkProvider provider) override;
    bool IsNetworkProviderDisabled(NetworkProvider provider) override;
    bool IsEligible() override;
    bool IsChinaModeEnabled() override;

    void ShowConnectPopup() override;
    // Asks the player first. onComplete runs at the end, whatever the answer was.
    void DisconnectNetwork(const Ref<ui::IPopup>& popup, NetworkProvider provider, Action<> onComplete) override;
    void SendAnalytics(bases::SocialConnectPlacement placement, bases::SocialConnectState state) override;

private:
    Task<> DisconnectAsync(bases::SocialConnectPlacement placement, NetworkProvider provider, Action<> onComplete);

    Inject<LoginNetworks> m_networks;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    bool m_isInit = false;
};

}  // namespace game::social
