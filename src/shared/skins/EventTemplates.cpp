/*
 * Lists the stored fields of the template assets, and registers each of those assets once at the
 * end. The classes mostly just hold references that screens read directly. SuperBombConfigs does a
 * little more: it pairs its puppet data with the matching materials on request.
 */
#include "shared/skins/EventTemplates.h"

#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/puppet/PuppetData.h"
#include "engine/render/Material.h"
#include "framework/data/StoredFields.h"
#include "shared/skins/LevelDifficultySkin.h"

namespace game::skins {

void GusksBalletTemplates::StickersData::Describe(Fields& f) { STORED(StickerUnrevealed, StickerRevealed); }

// Stickers is a list of StickersData, whose own Describe covers the two pictures of an entry.
void GusksBalletTemplates::Describe(Fields& f) { STORED(Stickers, ChestPopupTemplate); }

void FlockRushTemplates::Describe(Fields& f) {
    STORED(FlockRushJoinPopup, FlockRushMainPopup, FlockRushInfoPopup, FlockRushPreLevelToken,
           FlockRushIngameScoreAnimations, FlockRushChestTemplate, RuskSkeletonData, RuskMaterial, QuilloSkeletonData,
           QuilloMaterial, GuskSkeletonData, GuskMaterial);
}

void BoosterIconConfig::Describe(Fields& f) { STORED(BoosterType, Icon); }

// Entries of BoosterIcons and BoosterGameSprites go through BoosterIconConfig::Describe.
void WinStreakRefreshedTemplates::Describe(Fields& f) {
    STORED(WinStreakBoosterTemplate, WinStreakBoosterTemplateForPlayButton, BoosterIcons, BoosterGameSprites,
           HatchlingSprites, WinStreakBannerRefreshed, WinStreakInfoPopup, WinStreakPreLevelPopup,
           MultiTokenLossAversion);
}

// The call to the base comes first and must stay: without it the boosters, popups and pictures
// that this class inherits would not be described.
void HatchlingWinStreakRefreshedTemplates::Describe(Fields& f) {
    WinStreakRefreshedTemplates::Describe(f);
    STORED(WinStreakPreLevelHatchling, HatchlingExplosionParticles);
}

void KiteFestivalTemplates::Describe(Fields& f) { STORED(KiteFestivalChestPopup, KiteFestivalFlightDonePopup); }

void SeasonPassBundlesOverrides::Describe(Fields& f) {
    STORED(SeasonPassRewardPath, SeasonPassRewardChallengeWithBank, SeasonPassRewardChallengeNoBank,
           SeasonPassFinaleMainPopup, SeasonPassBannerNew, SeasonPassBannerLocked, SeasonPassBankEndPopup,
           SeasonPassFinaleJoinPopup, SeasonPassPurchasePopup);
}

void SuperBombConfigs::Describe(Fields& f) {
    STORED(SkeletonData, Material, WinStreakSkeletonData, WinStreakMaterial, BoosterParticles, PlayPopupTemplate);
}

// Makes a new object on each call, so two calls give two objects built from the same skeleton and
// material. Neither part is checked for null here.
Ref<records::SkeletalData> SuperBombConfigs::BoosterBomb() const {
    return New<records::SkeletalData>(SkeletonData, Material);
}

// Same as BoosterBomb, but from the WinStreak pair; mixing the pairs would put a material on a
// skeleton it was not stored with.
Ref<records::SkeletalData> SuperBombConfigs::WinStreakAnimation() const {
    return New<records::SkeletalData>(WinStreakSkeletonData, WinStreakMaterial);
}

void ExpertModeContent::Describe(Fields& f) {
    STORED(MainPopup, StartPopup, Infogram, EndPopup, ChallengeUnbeatenPopup, BadgeTemplate, Title, DifficultySkin,
           LossAversionTemplate);
}

// Every class here that derives from ConfigAsset has its line, including those whose Describe sits
// in the header. StickersData and BoosterIconConfig have none, since they are only parts of an
// asset.
CONFIG_ASSET(GusksBalletTemplates);
CONFIG_ASSET(FlockRushTemplates);
CONFIG_ASSET(FlowerCoopTemplates);
CONFIG_ASSET(WinStreakRefreshedTemplates);
CONFIG_ASSET(HatchlingWinStreakRefreshedTemplates);
CONFIG_ASSET(KiteFestivalTemplates);
CONFIG_ASSET(ReverOzuzTemplates);
CONFIG_ASSET(MilestoneTemplates);
CONFIG_ASSET(SeasonPassBundlesOverrides);
CONFIG_ASSET(SuperBombConfigs);
CONFIG_ASSET(ExpertModeContent);

}  // namespace game::skins
