// The controls that show and switch the colour-blind mode.
#pragma once
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::ui {

class AccessibilityManagerBase;

// A picture of a switch in its two positions.
struct ColorBlindnessSwitch {
    Ref<Sprite> on, off;
    Ref<Image> image;

    void Describe(Fields& f);
    void Show(bool isOn) const;
};

// A row of a settings screen. It notes that a change only takes effect with the next level.
class AccessibilityToggles : public Component {
public:
    void Describe(Fields& f) override;
    void Setup();  // Takes the present mode as the one that is in effect.
    void ToggleColorBlindness();

private:
    void Refresh();

    ColorBlindnessSwitch m_switch;
    LocalizationKey m_colorBlindnessPendingKey;
    Ref<LocalizedRichText> m_colorBlindnessSubText;
    Inject<contracts::IAccessibilityManager> m_accessibilityManager;
    bool m_appliedColorBlindness = false;
};

class AccessibilityPopup : public Popup {
public:
    void Describe(Fields& f) override;
    void Init(const Ref<PopupHost>& host, const Content& content) override;
    void ToggleColorBlindness();

private:
    void Refresh();

    ColorBlindnessSwitch m_switch;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

// A button that is only shown to players who have the mode on.
class ColorBlindnessButton : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnPressed();

private:
    Ref<Image> m_disabledImage;
    Inject<AccessibilityManagerBase> m_accessibilityManager;
};

}  // namespace game::ui
