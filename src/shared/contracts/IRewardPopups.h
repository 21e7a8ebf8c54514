// The reward popups that code below the meta game opens.
#pragma once
#include "shared/Forward.h"
#include "shared/contracts/IPopup.h"

namespace game::contracts {

class IShopIAPBoughtPopup : public virtual IPopup {  // It claims the reward's bundle when the player takes the items.
public:
    virtual void Setup(const Ref<records::Reward>& reward, Action<> onCloseCallback, bool isFreeReward) = 0;
};

class IVideoAdRewardPopup : public virtual IPopup {  // It only shows the reward. The callback grants it.
public:
    virtual void Setup(const Ref<records::Reward>& reward, Action<> onComplete) = 0;
};

class IUnlockPopup : public virtual IPopup {  // Presents a new avatar.
public:
    virtual void Setup(int avatarID) = 0;
};

}  // namespace game::contracts
