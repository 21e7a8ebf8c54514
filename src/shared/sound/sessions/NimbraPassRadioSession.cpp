#include "shared/sound/sessions/NimbraPassRadioSession.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "shared/sound/sessions/MusicRadioSession.h"

namespace game::sound {

using audio::Core, audio::IRadioSession, audio::Packet, audio::RadioChannel;

void NimbraPassRadioModule::EventStrings::Describe(Fields& f) {
    f("BannerDoubler", BannerDoubler)("BannerDoublerRob", BannerDoublerRob)("BannerFill", BannerFill);
    f("BannerFillStop", BannerFillStop)("ClaimPrize", ClaimPrize)("Token", Token)("Unlock", Unlock);
    f("OrbToken", OrbToken)("OrbUnlock", OrbUnlock)("TierNode", TierNode)("TierSlideOpen", TierSlideOpen);
    f("TierSlideClose", TierSlideClose)("TierStop", TierStop)("TierUnlock", TierUnlock)("TierClaim", TierClaim);
}

void NimbraPassRadioModule::Describe(Fields& f) {
    RemoteRadioModule::Describe(f);
    f("MetaPlaylistOverride", MetaPlaylistOverride)("Events", Events);
}

Ref<IRadioSession> NimbraPassRadioModule::InstantiateSession() {
    return New<NimbraPassRadioSession>(Ref<NimbraPassRadioModule>(this));
}

void NimbraPassRadioSession::Connect() {
    Packet::Send(Mod()->MetaPlaylistOverride);
    auto& events = Mod()->Events;
    Bind<OnBannerFill>(this, &NimbraPassRadioSession::HandleBannerFill);
    Bind<OnBannerDoubler>(events.BannerDoubler);
    Bind<OnUnlockOrb>(events.OrbUnlock);
    Bind<OnOrbToken>(events.OrbToken);
    Bind<OnBannerDoublerFloaterReachTarget>(events.BannerDoublerRob);
    Bind<OnUnlock>(events.Unlock);
    Bind<OnToken>(events.Token);
    Bind<OnClaimTier>(events.TierClaim);
    Bind<OnClaimPrize>(events.ClaimPrize);
    Bind<OnTierNode>(events.TierNode);
    Bind<OnGateOpen>(this, &NimbraPassRadioSession::HandleGateOpen);
    Bind<OnGateClose>(this, &NimbraPassRadioSession::HandleGateClose);
    Bind<OnSetupOrbFloater>(this, &NimbraPassRadioSession::HandleSetupOrbFloater);
    Bind<OnSetupTokenFloater>(this, &NimbraPassRadioSession::HandleSetupTokenFloater);
}

void NimbraPassRadioSession::Disconnect() {
    if (Mod()) RadioChannel<MusicRadioSession::OnRemovePlaylistOverride>::Send({Mod()->MetaPlaylistOverride});
}

void NimbraPassRadioSession::HandleBannerFill(const OnBannerFill& signal) {
    Core::PostEvent(signal.IsFilling ? Mod()->Events.BannerFill : Mod()->Events.BannerFillStop);
}

void NimbraPassRadioSession::HandleGateOpen() {
    Core::PostEvent(Mod()->Events.TierSlideOpen);
    Core::PostEvent(Mod()->Events.TierUnlock);
}

void NimbraPassRadioSession::HandleGateClose() {
    Core::PostEvent(Mod()->Events.TierSlideClose);
    Core::PostEvent(Mod()->Events.TierStop);
}

void NimbraPassRadioSession::HandleSetupOrbFloater(const OnSetupOrbFloater& signal) {
    if (signal.Setter) signal.Setter(Mod()->Events.OrbToken);
}

void NimbraPassRadioSession::HandleSetupTokenFloater(const OnSetupTokenFloater& signal) {
    if (signal.Setter) signal.Setter(Mod()->Events.Token);
}

CONFIG_ASSET(NimbraPassRadioModule);

}  // namespace game::sound
