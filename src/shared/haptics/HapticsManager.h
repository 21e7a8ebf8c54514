// HapticsManager: turns what happens in the game into vibrations, and keeps the player's choice to feel them or not.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/services/HapticsWrapper.h"

namespace game::haptics {

class HapticsManagerBase : public Object, public runtime::IInitializableWithInit {
public:
    virtual bool IsFeatureEnabled() const = 0;  // A game parameter can switch vibrations off for everybody.
    virtual void ClearUserPrefs() = 0;
};

class HapticsManager : public HapticsManagerBase {
public:
    using Effect = services::HapticsWrapper::Effect;

    struct ToggleHapticsEvent {};

    static constexpr auto HapticsEnabledKey = "HapticsEnabled";

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    bool IsFeatureEnabled() const override;
    void Init() override;
    void Reset() override;
    void ClearUserPrefs() override;
    void Vibrate(Effect effect);
    Task<> VibrateDouble(float delay, Effect firstEffect, Effect secondEffect);

private:
    template <class Signal, class F> void On(F handler);
    template <class Signal> void VibrateOn(Effect effect);
    void ConnectRequests();
    void ConnectLevel();
    void ConnectInterface();
    void Setup();
    void Toggle();
    void Choose(bool enabled);
    bool IsLevelRunning() const;

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::ICoreManager> m_coreManager;
    std::vector<Token> m_connections;
    double m_lastVibrationTime = 0;  // Game time, which runs on when a scene is loaded.
    bool m_isInit = false;
};

}  // namespace game::haptics
