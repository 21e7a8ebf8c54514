// ExpertModeRadioSession: the sounds of the expert mode, and its music while its popup is open.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::sound {

// The header holds this type only through a Ref, so a declaration is enough.
class PlaylistRadioPacket;

class ExpertModeRadioModule : public audio::RemoteRadioModule {
public:
    // The values below are the defaults. Connect binds each name to the signal of the same ending,
    // so Complete belongs to OnExpertModeComplete.
    struct UIStrings {
        void Describe(Fields& f);

        std::string Complete = "ui_expertmode_complete";
        std::string Fail = "ui_expertmode_fail";
        std::string Checkmark = "ui_expertmode_check";
        std::string Steps = "ui_expertmode_steps";
        std::string Unlock = "ui_expertmode_unlock";
        std::string ChestReached = "ui_expertmode_chest_reached";
        std::string TryAgain = "ui_expertmode_tryagain";
        std::string LevelFail = "ui_expertmode_level_fail";
    };

    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    // The same packet is bound to the popup's opening and named again in the removal, so it should
    // not be exchanged while the popup is open.
    Ref<PlaylistRadioPacket> MetaPlaylistOverride;
    UIStrings UIEvents;
};

class ExpertModeRadioSession : public audio::RadioSession<ExpertModeRadioModule> {
public:
    struct OnPopupOpened {};

    struct OnPopupClosed {
        bool LaunchingLevel = false;
    };

    // This signal and the seven after it carry no data: each one just stands for an event name in
    // UIEvents.
    struct OnExpertModeComplete {};

    struct OnExpertModeFail {};

    struct OnExpertModeCheckmark {};

    struct OnExpertModeSteps {};

    struct OnExpertModeUnlock {};

    struct OnExpertModeChestReached {};

    struct OnExpertModeTryAgain {};

    struct OnExpertModeLevelFail {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void Disconnect() override;
    // Serves both the closing of the popup and Disconnect.
    void RemoveOverrides();
};

}  // namespace game::sound
