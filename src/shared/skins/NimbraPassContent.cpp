#include "shared/skins/NimbraPassContent.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/UIView.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::skins {

void NimbraPassContent::Describe(Fields& f) {
    STORED(NimbraPassBanner, NimbraPassBannerLocked, NimbraPassJoinPopup, NimbraPassChallengeUnlockedPopup,
           NimbraPassChallengePopup, NimbraPassEndPopup, NimbraPassPurchasePopup, BookRevealPopup, BookRevealControl,
           NimbraPassLeaderboardRowTemplate, SplashScreen, IllustrationMain, IllustrationLeaderboard, IllustrationJoin,
           IllustrationOrb);
    STORED(Title, TitlePartnership, ChallengeTitle, JoinDescription);
}

void NimbraPassContent::Apply(const Ref<Component>& target, const Ref<parameters::GameParametersBase>& gameParameters) {
    if (!target) return;
    auto parameters = gameParameters ? gameParameters->Data() : nullptr;
    bool popupNamesPartner = parameters && parameters->NimbraPassPopupUsePartnershipTitle;
    bool bannerNamesPartner = parameters && parameters->NimbraPassBannerUsePartnershipTitle;
    const std::map<std::string_view, ui::AnyValue> content{
        {"title", (popupNamesPartner ? TitlePartnership : Title).Value},
        {"title_banner", (bannerNamesPartner ? TitlePartnership : Title).Value},
        {"challenge_title", ChallengeTitle.Value},
        {"join_description", JoinDescription.Value},
        {"illustration_main", IllustrationMain},
        {"illustration_leaderboard", IllustrationLeaderboard},
        {"illustration_join", IllustrationJoin},
        {"illustration_orb", IllustrationOrb},
    };
    for (auto& tag : target->Owner()->FindAllInChildren<ui::ContentTag>())
        if (auto found = content.find(tag->Tag()); found != content.end()) tag->SetContent(found->second);
}

CONFIG_ASSET(NimbraPassContent);

}  // namespace game::skins
