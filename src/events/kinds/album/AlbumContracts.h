// The contracts by which the parts of the album call each other: the book, the envelopes, the flow of its popups, the
// chests and the emblems.
#pragma once
#include "engine/core/Task.h"
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::events::album {

class NimbraAlbumEvent;

// --- the book

struct NimbraAlbumSnapModel {  // What a card shows.
    Ref<Sprite> SnapSprite;
    std::string SnapNameKey, SnapId;
    bool IsDuplicate = false, Owned = false, IsNew = false;
    int StarsGained = 0;  // For this double.
    int Rarity = 1;
    Action<> OnTap;
};

ENUM(NimbraSnapAnimationType, None, Appear, Disappear)

class INimbraAlbumSnapCard {
public:
    virtual ~INimbraAlbumSnapCard() = default;
    virtual Ref<Entity> Root() = 0;
    virtual Task<> PlayAnimationAsync(NimbraSnapAnimationType type, CancelToken ct = {}) = 0;
    virtual void Release() = 0;  // Gives the card back to its pool.
};

class INimbraAlbumSnapCards {  // The pool of cards.
public:
    virtual ~INimbraAlbumSnapCards() = default;
    // The card is active. It is null if the album has no template for cards.
    virtual Ref<INimbraAlbumSnapCard> Spawn(const Ref<NimbraAlbumSnapModel>& model, const Ref<Entity>& parent) = 0;
    // Describes a snap that was just drawn. Without a picture, it still has its id as a name.
    virtual Ref<NimbraAlbumSnapModel> CreateModel(const std::string& snapId, bool isDuplicate, int starsGained,
                                                  int rarity) = 0;
};

class INimbraAlbumTab {
public:
    virtual ~INimbraAlbumTab() = default;
    virtual void UpdateTab() = 0;  // Call it when another album may have become the current one.
};

// --- envelopes

class INimbraAlbumEnvelopeRecovery {
public:
    virtual ~INimbraAlbumEnvelopeRecovery() = default;
    // Shows and claims the envelope whose opening was interrupted, if there is one.
    virtual Task<> ResumePendingEnvelopeAsync(CancelToken ct = {}) = 0;
};

// --- the flow of popups

// The steps run in this order. After each one, the search begins again at the top.
ENUM(NimbraAlbumFlowOrder, NimbraPassEnded, TabRefresh, PendingEnvelope, SetCompleted, AlbumCompleted, EmblemRestore,
     EmblemPopup, PendingOrbReveal, AlbumStartPopup, Infographics, AlbumEnded)

class INimbraAlbumFlowStep {  // Bind a step as this contract, and the flow finds it.
public:
    virtual ~INimbraAlbumFlowStep() = default;
    virtual NimbraAlbumFlowOrder Order() const = 0;
    virtual bool HasPendingWork(const Ref<NimbraAlbumEvent>& evt) = 0;  // It is asked often, and shows nothing.
    virtual Task<int> RunAsync(CancelToken ct = {}) = 0;                // Returns how many popups it has shown.
};

class INimbraAlbumFlowService {
public:
    virtual ~INimbraAlbumFlowService() = default;
    virtual bool IsRunning() const = 0;
    virtual Task<int> RunFlowAsync(CancelToken ct = {}) = 0;  // Returns 0 at once while another run goes on.
};

// --- chests and feasts

class INimbraAlbumBigRewardChestPopupController {
public:
    virtual ~INimbraAlbumBigRewardChestPopupController() = default;
    virtual void ShowPopup() = 0;
};

class INimbraAlbumChestPurchases {
public:
    virtual ~INimbraAlbumChestPurchases() = default;
    virtual void ResumePendingChestPurchase(const Ref<NimbraAlbumEvent>& evt) = 0;
    // Claims the chests that were bought before the game was started, one after another.
    virtual Task<> ClaimUnclaimedChestBundlesAsync(CancelToken ct = {}) = 0;
};

class INimbraAlbumFeast {  // The screen of a full set or album. Its parts are called in this order.
public:
    virtual ~INimbraAlbumFeast() = default;
    virtual Task<> PlayAsync(CancelToken ct = {}) = 0;  // It ends when the player has tapped to claim.
    virtual Task<> FlyRewardsAndCloseAsync(CancelToken ct = {}) = 0;
};

class INimbraAlbumFeasts {
public:
    virtual ~INimbraAlbumFeasts() = default;
    // Both return null if the screen cannot open. Then nothing must be claimed yet.
    virtual Ref<INimbraAlbumFeast> OpenSetCompleted(const Ref<NimbraAlbumEvent>& evt, int setIndex) = 0;
    virtual Ref<INimbraAlbumFeast> OpenAlbumCompleted(const Ref<NimbraAlbumEvent>& evt) = 0;
};

// --- emblems and first steps

class INimbraAlbumInfogramOpener {  // All three return null if the popup cannot open.
public:
    virtual ~INimbraAlbumInfogramOpener() = default;
    virtual Ref<ui::Popup> ShowInfogram() = 0;  // Of the present tier.
    virtual Ref<ui::Popup> ShowInfogram(int tierIndex) = 0;
    virtual Ref<ui::Popup> ShowBigRewardChestInfogram() = 0;
};

class INimbraAlbumGuidedRun {
public:
    virtual ~INimbraAlbumGuidedRun() = default;
    virtual Task<> RunGuidedFtueAsync(CancelToken ct = {}) = 0;  // Leads a new player through the album's tab.
};

}  // namespace game::events::album
