// The contracts and signals by which the parts of the Nimbra pass call each other: its track, the golden pass, its
// banner, and its story. A part finds another one with Find, or with Scenes::Find.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/core/Task.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"

namespace game {
class Entity;
}

namespace game::events::nimbrapass {

// The picture of the story may have changed that lies behind the home screen. Send it after pictures were viewed, and
// when the banner has been updated.
struct RefreshMetaBackground {};

struct TierProgressBarModel {  // The bar at the top of the track.
    NimbraPassTierData TierData;
    int CurrentScore = 0;
    bool IsLastTier = false;  // All tiers are reached, and the bar shows the last one.
};

class INimbraPassTier {  // One tier of the track, for the golden pass, which opens its locks.
public:
    virtual ~INimbraPassTier() = default;
    virtual Ref<Entity> Root() = 0;
    virtual void RefreshState(const NimbraPassTierData& tier, int currentScore, int targetScore) = 0;
    virtual void SetupClaimButtons() = 0;
    virtual void SetVipLockOpen(bool isOpen) = 0;
    virtual Task<> AnimateVipLockOpenAsync(CancelToken ct = {}) = 0;
};

class ITierViewportChecker {  // Knows which part of the track is on the screen.
public:
    virtual ~ITierViewportChecker() = default;
    virtual bool IsTierVisibleInViewport(INimbraPassTier& tier, float visibilityMargin = 0) = 0;
};

class INimbraPassVipPurchaseView {  // The part of the track that sells the golden pass, and celebrates its purchase.
public:
    struct Track {
        std::string EventId;
        std::vector<INimbraPassTier*> Tiers;  // By index. They live as long as the view.
        Func<bool> IsProgressSequenceInProgress;
        ITierViewportChecker* ViewportChecker = nullptr;
        CancelToken Closed;  // It is cancelled when the track closes.
    };

    virtual ~INimbraPassVipPurchaseView() = default;
    virtual void Setup(Track track) = 0;
    virtual void SetButtonsInteractable(bool interactable) = 0;
    virtual bool IsBlockingClose() = 0;  // The track stays open while the purchase is celebrated.
    virtual bool VipPromotionShown() = 0;
    virtual void ShowVipPurchasePopup(bool forcedOpen, Action<> onPurchased) = 0;
    virtual void OnClickBuyPass() = 0;
    virtual void SetCompletedPurchaseState(bool vipPurchased) = 0;
    virtual void OnEventEnded() = 0;
    virtual void HidePurchaseButton() = 0;
};

}  // namespace game::events::nimbrapass
