// PreLevelBoosterButton: one booster on the play popup. A tap selects it for the coming level, or offers more of it.
#pragma once
#include "engine/core/Curve.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::contracts {
class IOutOfPreLevelBoostersPopup;
class IPreLevelChoice;
}  // namespace game::contracts

namespace game::ui {

// The state decides what a tap does and what is drawn, while m_preLevelChoice holds what the level
// will actually use. The two must change together, so select through ToggleSelect() rather than by
// setting the state. UpdateVisuals() only draws; after a change of level or stock, UpdateState()
// is the one to call.
class PreLevelBoosterButton : public runtime::SceneBehaviour {
public:
    // Locked is 0 and Unlimited is 4. ShowMore means no stock with purchasing enabled, and
    // ShowCount can also stand for a stock of 0 when purchasing is off. Disabled is set only by
    // SetStateDisabled().
    ENUM_MEMBER(ButtonState, Disabled = -1, Locked, ShowMore, ShowCount, Selected, Unlimited)

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    std::string BoosterType() const { return ToString(m_preLevelBoosterItemID); }

    // The inventory's timed items are looked up by this ID, and the play popup compares it with
    // item names to find the button, so the prefix has to match those names.
    std::string UnlimitedPreLevelBoosterID() const { return "Unlimited" + BoosterType(); }

    ButtonState State() const { return m_currentState; }

    int GetCurrentBoosterCount() const;
    Ref<Sprite> GetCurrentBoosterImage() const;

    void OnClicked();
    void ToggleSelect();
    Routine AutoSelect();
    void SetStateDisabled();
    void UpdateState(bool updateVisuals);
    void UpdateVisuals();
    void SetButtonsActions();

private:
    using Offer = Ref<contracts::IOutOfPreLevelBoostersPopup>;

    int64_t UnlimitedSecondsLeft() const;  // Returns -1 if there is no unlimited booster.
    Routine WatchUnlimited();
    void ShowUnlimitedLook(bool unlimited);
    bool IsSuperBombActive() const;
    const std::string& AnimationName(const std::string& usual, const std::string& superBomb) const;
    void PlaySelectedAnimation();
    void SetIconStatic();
    Routine SelectionPulse();
    void ShowLockedTooltip();

    // These are in PreLevelBoosterPurchase.cpp.
    void OfferPurchase();
    void SelectOwned();
    void Refresh();
    void OnOfferAccepted(const Offer& offer, const parameters::IngameProduct& product);
    void PurchaseWithCoins(const Offer& offer, const parameters::IngameProduct& product);
    void SendPurchaseAnalytics(const parameters::IngameProduct& product);
    void OfferCoins(const std::string& landingScreen);
    void OpenShop(const std::string& landingScreen);

    records::PreLevelBoosterID m_preLevelBoosterItemID = records::PreLevelBoosterID::Undefined;
    // Looked up in the game parameters when an offer is made. If no product has this ID, the offer
    // is not shown.
    std::string m_ingameProductID;
    // The booster image is kept inactive and serves as the holder of the icon sprite.
    Ref<Image> m_boosterImage, m_buttonImage;
    Ref<Puppet> m_boosterAnimation;
    std::string m_idleAnimationName, m_selectedAnimationName, m_deselectedAnimationName;
    std::string m_idleAnimationSuperBombName, m_selectedAnimationSuperBombName, m_deselectedAnimationSuperBombName;
    Ref<Sprite> m_buttonSelectedSprite, m_buttonUnselectedSprite;
    Ref<RichText> m_countLabel;
    Ref<ParticleSystem> m_particle;
    Curve m_curve;
    ui::LocalizationKey m_unlockTooltipLocalizationKey;
    Ref<TimeCounter> m_counter;
    std::vector<Ref<Entity>> m_unlimitedBg, m_unlimitedSuperBombBg;
    Ref<Entity> m_buttonLockedState, m_buttonPurchaseMoreState, m_buttonShowCountState, m_buttonSelectedState,
        m_unlimitedIcon;

    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IPreLevelChoice> m_preLevelChoice;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkinHandler;
    Inject<contracts::ICheckout> m_checkout;
    Inject<contracts::IEventQuery> m_eventQuery;

    Ref<Button> m_button;
    Ref<Popup> m_popup;
    // Kept so that Refresh() can close the offer once it is no longer needed.
    Offer m_offer;
    // Each handle is stopped before its routine is started again, so at most one of each kind
    // runs.
    RoutineHandle m_unlimitedWatch, m_pulse;
    ButtonState m_currentState = ButtonState::Locked;
    // The stock as of the last UpdateState() above the lock. Refresh() compares it with the
    // inventory to see whether anything has changed.
    int m_currentCount = 0;
    // Read from the parameters each time the button is enabled.
    bool m_purchasingEnabled = false;
};

}  // namespace game::ui
