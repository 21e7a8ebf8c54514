// The buttons that spin the wheel: a tap spins once, and holding them spins on and on.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "shared/Forward.h"
#include "shared/ui/controls/HoldableButtonBase.h"

namespace game::events {
class EventManager;
}

namespace game::events::flowercoop {

class FlowerCoopEventWheel;

class FlowerCoopHoldableButtonBase : public ui::HoldableButtonBase {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

protected:
    Task<> HoldCheckAsync(CancelToken token) override;
    void ResetState() override;

private:
    Task<> FillBarsAsync(CancelToken token);

    float m_holdVisibilityDelay = 0.25f;  // A tap is shorter, and shows no bar. In seconds.
    std::vector<Ref<Image>> m_fillImages;
};

class FlowerCoopEventSpinWheelButton : public FlowerCoopHoldableButtonBase {
public:
    void Describe(Fields& f) override;

    void Setup(const Ref<FlowerCoopEventWheel>& wheel);
    void RefreshButtonUI(bool isSuperSpin, bool hasEnoughTokens);
    void SetEnabledForPlayer(bool enabled);  // It is off while the player's own spin runs.
    void ForceAutoSpin();                    // Acts like holding it.

protected:
    void OnHoldAction() override;
    void OnClickAction() override;
    bool CanPlayerClick() override;

private:
    Ref<Button> m_spinButton;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    Ref<ui::LocalizedRichText> m_spinButtonText;
    std::string m_normalSpinKey, m_superSpinKey, m_stopAutoSpinKey, m_offlineNotificationKey;
    float m_offlineNotificationDelay = 3;  // The least time between two of these texts, in seconds.
    Ref<ParticleSystem> m_buttonCircleStars;
    Ref<FlowerCoopEventWheel> m_wheel;
    bool m_isEnabled = true, m_isSuperSpin = false;
    OfflineNotice m_offlineNotice;
    Inject<EventManager> m_eventManager;
};

class FlowerCoopEventAutoSpinTutorialButton : public FlowerCoopHoldableButtonBase {  // A tap does nothing.
public:
    Action<> OnTutorialComplete;

protected:
    void OnHoldAction() override {
        if (OnTutorialComplete) OnTutorialComplete();
    }

    void OnClickAction() override {}
};

}  // namespace game::events::flowercoop
