// Holders of templates and anchors that several screens share. The asset is config/TemplatesConfig.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Display.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::ui {

class TemplatesConfig : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    Ref<RewardObjectFloater> rewardObjectFloater;
    Ref<Entity> preLevelTokenDefault, levelCompletedTokenDefault;
    Ref<Entity> RuskLineParticles, YellowLineParticles, GuskParticles;
    Ref<Entity> PrePurchasePopup, PlusMovesReward, LeaguesMaintenanceOfflineTab;

    // The multi-day offer's templates are in its content bundle.
    records::AssetBundleTemplatePath XDayPurchaseControlPath, XDayRewardItemsHolderPath, XDayNewRewardsItemsHolderPath,
        XDayInGamePowerUpPath, XDayRewardItemsShopHolderPath, XDayOffersPurchasePopup, XDayOfferSlingShotIconPath,
        XDayOfferShuffleIconPath, XDayOfferShootingStarIconPath, XDayRewardClaimTutorialPopupPath,
        XDayPurchaseSucceedPopupPath, XDayOfferClaimedPopupPath, XDayCompletePopupPath, XDayPowerUpTokenPath;
};

// Marks where the trophies of a screen start their flight, and below which object they fly.
class TrophyFlierConfig : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    const Ref<Entity>& FlierParent() const { return m_flierParent; }

    const Ref<Entity>& TrophyStartPosition() const { return m_trophyStartPosition; }

    const Ref<Entity>& DoubleEventTokensIndicator() const { return m_doubleEventTokensIndicator; }

private:
    Ref<Entity> m_flierParent, m_trophyStartPosition, m_doubleEventTokensIndicator;
};

}  // namespace game::ui
