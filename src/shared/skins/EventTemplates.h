// What single kinds of events bring along: the templates, popups and pictures of their screens. An EventSkin names
// them.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"
#include "foundation/records/Presentation.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::skins {

// Only a reference to it is held below, so its header is left to the source file.
class LevelDifficultySkin;

// The order of Stickers is the order in which they are stored; an entry has no id besides its
// position.
class GusksBalletTemplates : public ConfigAsset {
public:
    // The two looks of one sticker, before and after it is revealed.
    struct StickersData {
        Ref<Sprite> StickerUnrevealed, StickerRevealed;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    std::vector<StickersData> Stickers;
    Ref<Entity> ChestPopupTemplate;
};

// Holds popups and level pieces as templates, and three characters as skeletons with materials.
class FlockRushTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> FlockRushJoinPopup, FlockRushMainPopup, FlockRushInfoPopup;
    Ref<Entity> FlockRushPreLevelToken, FlockRushIngameScoreAnimations, FlockRushChestTemplate;
    // Each skeleton belongs to the material with the same prefix on the next line. A new character
    // needs both fields, and both in Describe.
    Ref<PuppetData> RuskSkeletonData, QuilloSkeletonData, GuskSkeletonData;
    Ref<Material> RuskMaterial, QuilloMaterial, GuskMaterial;
};

class FlowerCoopTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("FlowerCoopLossTemplate", FlowerCoopLossTemplate); }

    Ref<Entity> FlowerCoopLossTemplate;
};

// Ties a picture to a kind of booster.
struct BoosterIconConfig {
    // An entry starts as Rusk, so one that gets no type from the data counts as Rusk.
    records::BoosterType BoosterType = records::BoosterType::Rusk;
    Ref<Sprite> Icon;
    void Describe(Fields& f);
};

// The base of the hatchling variant below, so a field added here reaches both.
class WinStreakRefreshedTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> WinStreakBoosterTemplate, WinStreakBoosterTemplateForPlayButton;
    // Two lists of the same shape with different pictures. They are plain vectors, so nothing here
    // stops two entries from naming the same booster.
    std::vector<BoosterIconConfig> BoosterIcons, BoosterGameSprites;
    std::vector<Ref<Sprite>> HatchlingSprites;
    Ref<Entity> WinStreakBannerRefreshed, WinStreakInfoPopup, WinStreakPreLevelPopup, MultiTokenLossAversion;
};

// Adds a template and particles to what the base has. An EventSkin can hold it in its
// WinStreakRefreshedTemplates field; code that wants the additions has to cast to this type.
class HatchlingWinStreakRefreshedTemplates : public WinStreakRefreshedTemplates {
public:
    void Describe(Fields& f) override;
    Ref<Entity> WinStreakPreLevelHatchling;
    std::vector<Ref<ParticleSystem>> HatchlingExplosionParticles;
};

class KiteFestivalTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> KiteFestivalChestPopup, KiteFestivalFlightDonePopup;
};

class ReverOzuzTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("ReverOzuzLossTemplate", ReverOzuzLossTemplate); }

    Ref<Entity> ReverOzuzLossTemplate;
};

// Its single field is described in place, so this class has only its registration in the source
// file.
class MilestoneTemplates : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("MilestoneBarTemplate", MilestoneBarTemplate); }

    Ref<Entity> MilestoneBarTemplate;
};

// EventSkin refers to this asset as TemplatePaths.
class SeasonPassBundlesOverrides : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> SeasonPassRewardPath, SeasonPassRewardChallengeWithBank, SeasonPassRewardChallengeNoBank;
    Ref<Entity> SeasonPassFinaleMainPopup, SeasonPassBannerNew, SeasonPassBannerLocked, SeasonPassBankEndPopup;
    Ref<Entity> SeasonPassFinaleJoinPopup, SeasonPassPurchasePopup;
};

// Keeps skeletons and materials apart as they are stored, while the two methods give them joined
// as SkeletalData.
class SuperBombConfigs : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<records::SkeletalData> BoosterBomb() const;
    Ref<records::SkeletalData> WinStreakAnimation() const;
    Ref<PuppetData> SkeletonData, WinStreakSkeletonData;
    // Written as game::Material because the first member is called Material too, and would
    // otherwise clash with the type.
    Ref<game::Material> Material, WinStreakMaterial;
    std::vector<Ref<ParticleSystem>> BoosterParticles;
    Ref<Entity> PlayPopupTemplate;
};

class ExpertModeContent : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    Ref<Entity> MainPopup, StartPopup, Infogram, EndPopup, ChallengeUnbeatenPopup, BadgeTemplate;
    ui::LocalizationKey Title;
    // An asset of its own that is only referred to here, so it can be shared with others.
    Ref<LevelDifficultySkin> DifficultySkin;
    Ref<Entity> LossAversionTemplate;
};

}  // namespace game::skins
