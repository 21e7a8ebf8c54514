#include "shared/sound/sessions/WinstreakRadioSession.h"

#include "engine/core/Game.h"

namespace game::sound {

using audio::IRadioSession;

void WinstreakRadioModule::UIStrings::Describe(Fields& f) {
    f("MeterIncrease", MeterIncrease)("MeterReset", MeterReset)("TokenGain", TokenGain)("TokenRemove", TokenRemove);
}

void WinstreakRadioModule::BoosterStrings::Describe(Fields& f) {
    f("BoosterAppear", BoosterAppear)("BoosterAttack", BoosterAttack);
}

void WinstreakRadioModule::Describe(Fields& f) {
    RemoteRadioModule::Describe(f);
    f("UIEvents", UIEvents)("BoosterEvents", BoosterEvents);
}

Ref<IRadioSession> WinstreakRadioModule::InstantiateSession() {
    return New<WinstreakRadioSession>(Ref<WinstreakRadioModule>(this));
}

void WinstreakRadioSession::Connect() {
    Bind<OnBoosterAppear>(Mod()->BoosterEvents.BoosterAppear);
    Bind<OnBoosterAttack>(Mod()->BoosterEvents.BoosterAttack);
    Bind<OnTokenGain>(Mod()->UIEvents.TokenGain);
    Bind<OnMeterIncrease>(Mod()->UIEvents.MeterIncrease);
    Bind<OnMeterReset>(Mod()->UIEvents.MeterReset);
    Bind<OnTokenRemove>(Mod()->UIEvents.TokenRemove);
}

CONFIG_ASSET(WinstreakRadioModule);

}  // namespace game::sound
