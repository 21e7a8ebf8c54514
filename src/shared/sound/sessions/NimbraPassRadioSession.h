// NimbraPassRadioSession: the sounds of the pass, and its music on the meta screens while the pass is loaded.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::sound {

class PlaylistRadioPacket;

class NimbraPassRadioModule : public audio::RemoteRadioModule {
public:
    struct EventStrings {
        void Describe(Fields& f);

        std::string BannerDoubler = "ui_nimbrapass_banner_doubler";
        std::string BannerDoublerRob = "ui/ui_eventitem_gain";
        std::string BannerFill = "ui_nimbrapass_banner_fill";
        std::string BannerFillStop = "ui_nimbrapass_banner_fill_stop";
        std::string ClaimPrize = "ui_nimbrapass_claim_prize";
        std::string Token = "ui_nimbrapass_token";
        std::string Unlock = "ui_nimbrapass_unlock";
        std::string OrbToken = "ui_nimbrapass_orb_token";
        std::string OrbUnlock = "ui_nimbrapass_orb_unlock";
        std::string TierNode = "ui_nimbrapass_tier_node";
        std::string TierSlideOpen = "ui_nimbrapass_tier_slide_open";
        std::string TierSlideClose = "ui_nimbrapass_tier_slide_close";
        std::string TierStop = "ui_nimbrapass_tier_stop";
        std::string TierUnlock = "ui_nimbrapass_tier_unlock";
        std::string TierClaim = "ui/ui_reward_claim";
    };

    void Describe(Fields& f) override;
    Ref<audio::IRadioSession> InstantiateSession() override;

    Ref<PlaylistRadioPacket> MetaPlaylistOverride;
    EventStrings Events;
};

class NimbraPassRadioSession : public audio::RadioSession<NimbraPassRadioModule> {
public:
    struct OnGateOpen {};

    struct OnGateClose {};

    struct OnBannerFill {
        bool IsFilling = false;
    };

    struct OnSetupOrbFloater {
        Action<const std::string&> Setter;  // Receives the sound that the flyer plays when it arrives.
    };

    struct OnSetupTokenFloater {
        Action<const std::string&> Setter;
    };

    struct OnBannerDoubler {};

    struct OnBannerDoublerFloaterReachTarget {};

    struct OnClaimTier {};

    struct OnTierNode {};

    struct OnUnlockOrb {};

    struct OnClaimPrize {};

    struct OnOrbToken {};

    struct OnToken {};

    struct OnUnlock {};

    using RadioSession::RadioSession;

private:
    void Connect() override;
    void Disconnect() override;
    void HandleBannerFill(const OnBannerFill& signal);
    void HandleGateOpen();
    void HandleGateClose();
    void HandleSetupOrbFloater(const OnSetupOrbFloater& signal);
    void HandleSetupTokenFloater(const OnSetupTokenFloater& signal);
};

}  // namespace game::sound
