// WinstreakRadioSession: the sounds of the win streak's meter, tokens and booster balls.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::sound {

class WinstreakRadioModule : public audio::RemoteRadioModule {
public:
    struct UIStrings {
        void Describe(Fields& f);

        std::string MeterIncrease = "ui_winstreak_meter_increase";
        std::string MeterReset = "ui_winstreak_meter_reset";
        std::string TokenGain = "ui_winstreak_token_gain";
        std::string TokenRemove = "gameplay/matchable_pop";
    };

    struct BoosterStrings {
        void Describe(Fields& f);

        std::string BoosterAppear = "gp_boosterball_winstreak_appear";
        std::string BoosterAttack = "gp_boosterball_winstreak_attack";
    };

    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    UIStrings UIEvents;
    BoosterStrings BoosterEvents;
};

class WinstreakRadioSession : public audio::RadioSession<WinstreakRadioModule> {
public:
    struct OnBoosterAppear {};

    struct OnBoosterAttack {};

    struct OnMeterIncrease {};

    struct OnMeterReset {};

    struct OnTokenGain {};

    struct OnTokenRemove {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
};

}  // namespace game::sound
