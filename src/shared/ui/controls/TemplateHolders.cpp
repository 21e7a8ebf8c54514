#include "shared/ui/controls/TemplateHolders.h"

#include "engine/core/Game.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::ui {

void TemplatesConfig::Describe(Fields& f) {
    f("rewardObjectFloater", rewardObjectFloater);
    f("preLevelTokenDefault", preLevelTokenDefault);
    f("levelCompletedTokenDefault", levelCompletedTokenDefault);
    f("RuskLineParticles", RuskLineParticles);
    f("YellowLineParticles", YellowLineParticles);
    f("GuskParticles", GuskParticles);
    f("PrePurchasePopup", PrePurchasePopup);
    f("PlusMovesReward", PlusMovesReward);
    f("LeaguesMaintenanceOfflineTab", LeaguesMaintenanceOfflineTab);
    f("XDayPurchaseControlPath", XDayPurchaseControlPath);
    f("XDayRewardItemsHolderPath", XDayRewardItemsHolderPath);
    f("XDayNewRewardsItemsHolderPath", XDayNewRewardsItemsHolderPath);
    f("XDayInGamePowerUpPath", XDayInGamePowerUpPath);
    f("XDayRewardItemsShopHolderPath", XDayRewardItemsShopHolderPath);
    f("XDayOffersPurchasePopup", XDayOffersPurchasePopup);
    f("XDayOfferSlingShotIconPath", XDayOfferSlingShotIconPath);
    f("XDayOfferShuffleIconPath", XDayOfferShuffleIconPath);
    f("XDayOfferShootingStarIconPath", XDayOfferShootingStarIconPath);
    f("XDayRewardClaimTutorialPopupPath", XDayRewardClaimTutorialPopupPath);
    f("XDayPurchaseSucceedPopupPath", XDayPurchaseSucceedPopupPath);
    f("XDayOfferClaimedPopupPath", XDayOfferClaimedPopupPath);
    f("XDayCompletePopupPath", XDayCompletePopupPath);
    f("XDayPowerUpTokenPath", XDayPowerUpTokenPath);
}

void TrophyFlierConfig::Describe(Fields& f) {
    f("m_flierParent", m_flierParent)("m_trophyStartPosition", m_trophyStartPosition);
    f("m_doubleEventTokensIndicator", m_doubleEventTokensIndicator);
}

static void InstallTemplatesConfig(Container& c) {
    c.TransientFrom<TemplatesConfig>([](Container&) { return Assets::Get<TemplatesConfig>("config/TemplatesConfig"); });
}

INSTALLER("App", InstallTemplatesConfig);
CONFIG_ASSET(TemplatesConfig);
COMPONENT(TrophyFlierConfig);

}  // namespace game::ui
