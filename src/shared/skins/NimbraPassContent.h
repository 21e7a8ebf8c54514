// NimbraPassContent: what the event pass shows this season: its banners, popups, pictures and titles.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/contracts/ISkins.h"

namespace game::skins {

class NimbraPassContent : public ConfigAsset, public contracts::IPopupContent {
public:
    void Describe(Fields& f) override;
    // Fills the active tags below the target: "title", "title_banner", "challenge_title", "join_description" with keys
    // of texts, "illustration_main", "..._leaderboard", "..._join" and "..._orb" with pictures.
    void Apply(const Ref<Component>& target, const Ref<parameters::GameParametersBase>& gameParameters) override;

    Ref<Entity> NimbraPassBanner, NimbraPassBannerLocked;
    Ref<Entity> NimbraPassJoinPopup, NimbraPassChallengeUnlockedPopup, NimbraPassChallengePopup, NimbraPassEndPopup;
    Ref<Entity> NimbraPassPurchasePopup, BookRevealPopup, BookRevealControl, NimbraPassLeaderboardRowTemplate;
    Ref<Sprite> SplashScreen;  // It is shown while the game loads.
    Ref<Sprite> IllustrationMain, IllustrationLeaderboard, IllustrationJoin, IllustrationOrb;
    ui::LocalizationKey Title, TitlePartnership, ChallengeTitle, JoinDescription;
};

}  // namespace game::skins
