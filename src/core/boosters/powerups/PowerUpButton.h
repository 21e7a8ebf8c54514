// PowerUpButton: shows the stock of one power-up. A click aims it, cancels the aiming, or offers to buy more.
#pragma once
#include "engine/ui/Pointer.h"
#include "foundation/records/Items.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
class IPowerUpsTutorialController;
}  // namespace game::contracts

namespace game::level {
class CoreManager;
}

namespace game::ui {
class ButtonAnimator;
}  // namespace game::ui

namespace game::boosters {

class CoreLevelPowerUpFreeAdapter;
class PowerUp;
class PowerUpManager;

class PowerUpButton : public runtime::SceneBehaviour, public IPointerClick, public IPointerUp {
public:
    using PowerUpItemID = records::InventoryEnums::PowerUpItemID;
    ENUM_MEMBER(State, Idle, OnButton, TappingMode)

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnPointerClick(Pointer& pointer) override;
    void OnPointerUp(Pointer& pointer) override;

    // --- Its look.
    virtual void UpdatePowerUpAmount();
    virtual bool HasPowerUps(PowerUpItemID type);
    virtual void ShowAdviceHighlight(bool show);
    void SetLockedState(bool locked, bool showFree);
    void ToggleButtonActive(bool active);
    void ToggleSelected(bool selected);

    // --- Aiming and using. Positions are in screen pixels.
    void SetTappingMode(bool enabled);
    void HighlightObjects(bool highlight);
    void ShowTutorial(bool enabled);
    void SetDragging(bool dragging);
    void Cancel();
    bool ActivatePowerUp(Vec2 screenPosition, const Action<Ref<boosters::PowerUp>>& onActivated);
    void OnTapRegular(Vec2 screenPosition);
    void OnTapTutorial(Vec2 screenPosition);

    // --- Buying (PowerUpPurchase.cpp).
    void OpenMorePowerUpsPopup();

    const Ref<boosters::PowerUp>& PowerUp() const { return m_powerUp; }

    PowerUpItemID Kind() const;

    const Ref<Entity>& IconContainer() const { return m_unlockedContainer; }

    State CurrentState() const { return m_currentState; }

    bool IsLocked() const { return m_isLocked; }

    bool ButtonDisabled() const { return m_buttonDisabled; }  // Another power-up is being aimed.

    bool ForwardedEvent = false;  // The current click came through the tap area.
    bool TutorialMode = false;    // The power-up works without stock, and nothing is consumed.
    Vec2 DragPosition;

protected:
    Ref<PowerUpManager> m_manager;
    Ref<Entity> m_purchaseIcon, m_infiniteIcon;
    Ref<RichText> m_amount;  // Its parent is the badge.

private:
    bool IsFree(PowerUpItemID type) const;
    void ShowUnlockLevel();
    void EndAiming();
    void PreviewTargets();
    void ConfirmPurchase(const parameters::IngameProduct& product, const Ref<ui::IPopup>& offer);
    void Purchase(const parameters::IngameProduct& product, const Ref<ui::IPopup>& offer);
    void OfferCoins();
    void OpenShop();

    Ref<boosters::PowerUp> m_powerUp;
    Ref<Entity> m_iconTransform, m_shine, m_cancelIndicator, m_lockedContainer, m_unlockedContainer;
    Ref<Entity> m_areaIndicator;
    Vec2 m_dragIconOffset;  // From the finger to the area indicator, in world units.
    Ref<ParticleSystem> m_adviceParticles;
    Ref<ui::CompositeStateSwitcher> m_compoiteStateSwitcher;
    std::string m_productID, m_tutorialID;
    float m_rotationSpeed = 30;      // Degrees per second.
    float m_highlightFrequency = 1;  // Seconds between two pulses of the targets.

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<level::CoreManager> m_coreManager;
    Inject<CoreLevelPowerUpFreeAdapter> m_freePowerUpProvider;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_difficultySkinHandler;
    Inject<contracts::IPowerUpsTutorialController> m_powerUpsTutorialController;
    Inject<contracts::ICheckout> m_checkout;
    Inject<contracts::IXDayOfferDataProvider> m_xDayOfferDataProvider;

    State m_currentState = State::Idle;
    Ref<Image> m_areaIndicatorImage;
    Ref<ui::ButtonAnimator> m_buttonAnimator;
    bool m_isLocked = false, m_buttonDisabled = false, m_dragging = false;
    float m_updateTimer = 0;
};

}  // namespace game::boosters
