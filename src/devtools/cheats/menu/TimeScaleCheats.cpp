/*
 * Switches the game's clock between a slow, a normal and a fast speed, and keeps the on-screen
 * button in step. Changes to the settings are stored, applied to the clock and then announced to
 * the buttons. Toggling only moves the selection and sets the clock, so the button refreshes
 * itself afterwards. The selection lives in memory, while the switch and the two adjustable speeds
 * are stored on the device.
 */
#include "devtools/cheats/menu/TimeScaleCheats.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/core/Statics.h"
#include "engine/files/DeviceSettings.h"
#include "engine/text/RichText.h"
#include "framework/data/InputBridge.h"

namespace game::devtools {

std::array<float, 3> TimeScaleCheats::Stored() {
    // The middle speed is fixed at 1 and has no setting.
    return {DeviceSettings::GetFloat(ShowTimeScaleAlternative0PrefsKey, DefaultTimeScale0), 1,
            DeviceSettings::GetFloat(ShowTimeScaleAlternative2PrefsKey, DefaultTimeScale2)};
}

bool TimeScaleCheats::IsTimeScaleCheatEnabled() const {
    return DeviceSettings::GetInt(ShowTimeScaleCheatPrefsKey) == 1;
}

void TimeScaleCheats::SetTimeScaleCheatEnabled(bool enabled) {
    DeviceSettings::SetInt(ShowTimeScaleCheatPrefsKey, enabled ? 1 : 0);
    Apply();
}

void TimeScaleCheats::SetOption(std::size_t option, const char* key, float scale) {
    DeviceSettings::SetFloat(key, scale);
    m_timeScaleOptions[option] = scale;
    Apply();
}

// The clock is set before the listeners run, because they show the scale they read from it.
void TimeScaleCheats::Apply() {
    DeviceSettings::Save();
    SetTimeScale();
    OnTimeScaleToggleSettingsChanged();
}

void TimeScaleCheats::SetTimeScale() {
    // Switched off, the clock runs at 1, but the selection is kept and applies again when the
    // cheat is switched on.
    Time::SetScale(IsTimeScaleCheatEnabled() ? m_timeScaleOptions[m_selectedTimeScaleIndex] : 1);
}

void TimeScaleCheats::Toggle() {
    // From the start at 1 the selection goes to 2, then 0, then 1 again.
    m_selectedTimeScaleIndex = (m_selectedTimeScaleIndex + 1) % m_timeScaleOptions.size();
    SetTimeScale();
}

STATIC_RESET(ForgetTimeScaleListeners) { TimeScaleCheats::OnTimeScaleToggleSettingsChanged.Clear(); }

static void InstallTimeScaleCheats(Container& c) { c.Single<TimeScaleCheats>(); }

INSTALLER("App", InstallTimeScaleCheats);

void TimeScaleCheatButton::Describe(Fields& f) {
    f("m_timeScaleText", m_timeScaleText);
    f.Operation("Toggle", this, &TimeScaleCheatButton::Toggle);
}

void TimeScaleCheatButton::OnAwake() {
    // Subscribed until destruction, not just while enabled: Refresh deactivates the owner when the
    // cheat is off, and this call must still reach it to bring it back.
    TimeScaleCheats::OnTimeScaleToggleSettingsChanged.Add(this, &TimeScaleCheatButton::Refresh);
}

void TimeScaleCheatButton::OnEnabled() { Refresh(); }

void TimeScaleCheatButton::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    TimeScaleCheats::OnTimeScaleToggleSettingsChanged.Remove(this, &TimeScaleCheatButton::Refresh);
}

void TimeScaleCheatButton::OnFrame() {
    if (data::InputBridge::KeyPressedThisFrame("T")) Toggle();
    // Read anew each frame, since other code may change the clock as well.
    RefreshText();
}

void TimeScaleCheatButton::Toggle() {
    m_timeScaleCheats->Toggle();
    Refresh();
}

void TimeScaleCheatButton::Refresh() {
    Owner()->SetActive(m_timeScaleCheats->IsTimeScaleCheatEnabled());
    RefreshText();
}

void TimeScaleCheatButton::RefreshText() { m_timeScaleText->SetText(fmt::format("{:.1f}X", Time::Scale())); }

COMPONENT(TimeScaleCheatButton);

}  // namespace game::devtools
