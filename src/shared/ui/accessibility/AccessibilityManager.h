// AccessibilityManager keeps the player's choice of the colour-blind mode.
//   Signals::Send<AccessibilityManagerBase::ToggleColorBlindnessEvent>();
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::ui {

class AccessibilityManagerBase : public Object,
                                 public runtime::IInitializableWithInit,
                                 public contracts::IAccessibilityManager {
public:
    struct ToggleColorBlindnessEvent {};

    static constexpr const char* ColorBlindnessEnabledKey = "ColorBlindnessEnabled";

    virtual void ClearUserPrefs() = 0;

protected:
    bool m_colorBlindnessDefault = false;
};

class AccessibilityManager : public AccessibilityManagerBase {
public:
    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;
    void ClearUserPrefs() override;

    bool ColorBlindnessEnabled() override { return m_colorBlindnessEnabled; }

    void Setup();  // Reads the player's choice. Until then the mode is off.

private:
    void OnToggleColorBlindness();
    void Store(bool enabled);

    Inject<contracts::IUserPrefs> m_userPrefs;
    bool m_isInit = false, m_colorBlindnessEnabled = false;
};

}  // namespace game::ui
