// Slows the game down and speeds it up, by a button on the screen or the key T.
#pragma once
#include <array>

#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::devtools {

// Holds the three speeds by index: 0 is slow, 1 is normal, 2 is fast. The clock follows the
// selected one only while the cheat is enabled.
class TimeScaleCheats : public Object {
public:
    // Static, so a button can subscribe without an instance of this class. The list is cleared by
    // a static reset.
    static inline Actions<> OnTimeScaleToggleSettingsChanged;
    static constexpr float DefaultTimeScale0 = 0.3f, DefaultTimeScale2 = 3;
    // Settings of the device.
    static constexpr const char *ShowTimeScaleCheatPrefsKey = "ShowTimeScaleCheat",
                                *ShowTimeScaleAlternative0PrefsKey = "TimeScaleAlternative0",
                                *ShowTimeScaleAlternative2PrefsKey = "TimeScaleAlternative2";

    bool IsTimeScaleCheatEnabled() const;
    void SetTimeScaleCheatEnabled(bool enabled);

    float TimeScaleAlternative0() const { return m_timeScaleOptions[0]; }

    float TimeScaleAlternative2() const { return m_timeScaleOptions[2]; }

    void SetTimeScaleAlternative0(float scale) { SetOption(0, ShowTimeScaleAlternative0PrefsKey, scale); }

    void SetTimeScaleAlternative2(float scale) { SetOption(2, ShowTimeScaleAlternative2PrefsKey, scale); }

    void SetTimeScale();
    void Toggle();  // Slow follows fast, and fast follows the normal speed.

private:
    // The index and the key must belong together, 0 with the first setting and 2 with the last.
    // Otherwise the speed in memory and the stored one would differ after a restart.
    void SetOption(std::size_t option, const char* key, float scale);
    void Apply();

    // Read from the device once, at construction. Later changes go to both places through
    // SetOption.
    std::array<float, 3> m_timeScaleOptions = Stored();
    // Not stored, so each new instance begins at normal speed.
    std::size_t m_selectedTimeScaleIndex = 1;

    static std::array<float, 3> Stored();
};

class TimeScaleCheatButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void Toggle();

private:
    void Refresh();
    void RefreshText();

    Ref<RichText> m_timeScaleText;
    Inject<TimeScaleCheats> m_timeScaleCheats;
};

}  // namespace game::devtools
