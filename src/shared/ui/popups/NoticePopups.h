// Small popups with little logic of their own: notices of updates and permissions, and the input blocker.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"

namespace game::ui {

// An invisible popup that swallows taps while a scripted sequence runs. Only CloseImmediate removes it.
class InputBlockerPopup : public Popup {
public:
    void Describe(Fields& f) override;

    void Close() override {}

    void BackButtonPress() override {}

    bool DismissesToolTips() const override { return false; }

    void SetBlockingActive(bool active);

private:
    Ref<Graphic> m_blockerImage;
};

// The base of the popups that ask for a newer version. Opening the store does not close them.
class UpdatePopup : public Popup {
public:
    void Describe(Fields& f) override;
    void OpenStore();

private:
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class ForceUpdatePopup : public UpdatePopup {  // The start-up waits behind it for ever.
public:
    void BackButtonPress() override {}
};

class SoftUpdatePopup : public UpdatePopup {
public:
    static constexpr const char* PrefsKey = "SoftUpdateData";

    struct PrefsData {  // Counts how often the popup was due for one minimum version.
        std::string VersionNumber;
        int ShowCount = 0;

        void Describe(Fields& f) { f("VersionNumber", VersionNumber)("ShowCount", ShowCount); }
    };
};

class SoftForceUpdatePopup : public UpdatePopup {  // The next levels need a newer version.
public:
    void BackButtonPress() override {}
};

class NewSagaLevelsAvailablePopup : public Popup {};

// Explains the platform's tracking prompt before it appears. The first button goes on, and the second declines.
class TrackingPermissionPopup : public TwoButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;
    void SetupLayout(bool showCloseButton);

private:
    Ref<Entity> m_closeButton;
    bool m_allowDecline = false;
};

}  // namespace game::ui
