// SocialConnectManagerBase: which networks the player's progress is tied to, and the popup that ties it.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/ISocial.h"

namespace game::bases {

ENUM(SocialConnectPlacement, LoginFromMeta, LoginFromLevel)
ENUM(SocialConnectState, Disconnect, Connect, AccountKept, AccountChanged, DataLoaded, DataLoadingExit)

class SocialConnectManagerBase : public Object,
                                 public runtime::IInitializableWithInit,
                                 public contracts::ISocialConnectManagerBase {
public:
    virtual void ShowConnectPopup() = 0;
    virtual void DisconnectNetwork(const Ref<ui::IPopup>& popup, contracts::NetworkProvider provider,
                                   Action<> onComplete) = 0;
    virtual void SendAnalytics(SocialConnectPlacement placement, SocialConnectState state) = 0;
};

}  // namespace game::bases
