// ChargedBoosterPowerUpButton: shows the charge of the charged booster as a gauge, and fires without being aimed.
#pragma once
#include "core/boosters/powerups/PowerUpButton.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"

namespace game::boosters {

class ChargedBoosterPowerUpButton : public PowerUpButton {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;

    void OnDisabled() override { m_subscriptions.Clear(); }

    void OnFrame() override;
    void OnPointerClick(Pointer& pointer) override;

    void UpdatePowerUpAmount() override;
    bool HasPowerUps(PowerUpItemID type) override;

    void ShowAdviceHighlight(bool) override {}  // The advice is about the power-ups that can be bought.

    void SetFill(float fill);
    bool TriggerAutomaticActivation();  // Returns whether the button clicked itself.

private:
    void ShowFullCharge(bool show);

    Ref<Image> m_chargesFillIndicator;
    Ref<Entity> m_fillProgressIndicator, m_fullChargeIndicator;
    float m_fillDuration = 1;  // Seconds from empty to full.
    Ref<ParticleSystem> m_collectParticles, m_activationParticles, m_fullChargeParticles;

    Ref<parameters::ChargedBoosterConfig> m_chargedBoosterConfig;
    bool m_initialized = false;  // The first count has been shown.
    float m_targetFill = 0;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::boosters
