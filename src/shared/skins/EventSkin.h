// EventSkin: everything that a live event looks like; its configuration names it. An event leaves empty what it does
// not use.
//   auto skin = m_eventConfigurations->GetConfiguration(ev)->Skin();    skin->Badge.Apply(badge, true);
#pragma once
#include "engine/scene/Assets.h"
#include "shared/Forward.h"
#include "shared/contracts/ISkins.h"
#include "shared/skins/Skin.h"

namespace game::skins {

// Declarations are enough here because the skin only holds references to these types. Code that
// reaches into one of them has to include its header.
class ExpertModeContent;
class FlockRushTemplates;
class FlowerCoopTemplates;
class GusksBalletTemplates;
class KiteFestivalTemplates;
class LeagueAvatarFramesConfig;
class LeagueEventTemplates;
class LeagueRanksConfig;
class LeagueScoreIconsConfig;
class MilestoneTemplates;
class NimbraPassContent;
class ReverOzuzTemplates;
class SeasonPassBundlesOverrides;
class SuperBombConfigs;

// EventSkin keeps one of these by value and hands out its parts through the LossAversion
// accessors, so a part that the event lacks shows up there as null, 0, an empty text or no skin.
struct LossAversion {  // It is shown to players who are about to lose the event's tokens.
    Ref<Sprite> TokenSprite;
    float TokenPreferredWidth = 0;  // 0: as wide as usual
    std::string TextArgument;
    std::optional<Skin> LossAversionAssets;
    void Describe(Fields& f);
};

// One asset gathers the look of an event. Some fields are public and read directly, others are
// private behind accessors, but Describe lists both kinds: a new field has to be added there too,
// or it keeps its default.
class EventSkin : public ConfigAsset, public contracts::IEventSkin {
public:
    ENUM_MEMBER(BackgroundState, None, Texture2D, SeasonPass, SinglePlayer)
    void Describe(Fields& f) override;

    // --- the meta screen
    BackgroundState BgState() const { return m_bgState; }

    // Spelled differently from its field: it returns m_metaBgObj.
    const Ref<Entity>& MetaBagObj() const { return m_metaBgObj; }

    Ref<Sprite> MetaBackground;
    Skin Leaderboard, Badge, InfoPopup;

    // --- levels
    Ref<contracts::ICoreLevelSkin> LevelSkin() override;
    // Separate from the LevelDecoration inside CoreLevelSkin, which belongs to the asset that
    // LevelSkin returns.
    Skin LevelDecoration;

    // The field behind it is m_boosterCollectEffect.
    const Ref<Entity>& CollectEffect() const { return m_boosterCollectEffect; }

    const Ref<Entity>& MatchEffect() const { return m_matchableMadeEffect; }

    // --- tokens
    Skin TrophyFlier;                             // Its first two sprites are the token's icons.
    Ref<Sprite> TokenIconSprite() const;          // It may be null.
    // Null if TrophyFlier has fewer than two sprites; it does not fall back on TokenIconSprite.
    Ref<Sprite> TokenIconFirstTrySprite() const;  // It is for levels won at the first try.

    const Ref<Sprite>& SingleTokenSprite() const { return m_singleTokenSprite; }

    const Ref<Sprite>& SmallBundleTokenSprite() const { return m_smallBundleTokenSprite; }

    const Ref<Sprite>& MediumBundleTokenSprite() const { return m_mediumBundleTokenSprite; }

    const Ref<Sprite>& BigBundleTokenSprite() const { return m_bigBundleTokenSprite; }

    const Ref<Sprite>& DoublerTokenSprite() const { return m_doublerTokenSprite; }

    // Returned by reference, like the sprites above: copy the list if it must outlive the skin.
    const std::vector<Ref<Sprite>>& PreLevelTokenSprites() const { return m_preLevelTokenSprites; }

    const Ref<Sprite>& TokenDoublerBackgroundSprite() const { return m_tokenDoublerBackgroundSprite; }

    bool HideTokenAmount() const { return m_hideTokenAmount; }

    // --- before a loss
    Ref<Sprite> LossAversionTokenSprite() const;

    // Passes the stored number on unchanged, so the caller has to treat 0 as no override.
    float LossAversionTokenOverrideWidth() const { return m_lossAversion.TokenPreferredWidth; }

    const std::string& LossAversionArgument() const { return m_lossAversion.TextArgument; }

    // Empty if the event brings no such skin. LossAversionAssetData::GetAllSprites passes this on
    // as its answer.
    const std::optional<Skin>& LossAversionSprites() const { return m_lossAversion.LossAversionAssets; }

    // It is stored beside m_lossAversion, not in it.
    const Ref<Entity>& LossAversionAnimation() const { return m_lossAversionAnimation; }

    ui::LocalizationKey EventNameLocalizationKey, InfoTooltipLocalizationKey, InfoTooltipNoAvatarLocalizationKey;
    ui::LocalizationKey TokenNameLocalization, CustomLossAversionText;

    // --- of single kinds of events
    Ref<skins::KiteFestivalTemplates> KiteFestivalTemplates;
    // These members bear the names of their types, hence the skins:: in front: inside the class
    // the bare name would mean the member. The reference can also hold a
    // HatchlingWinStreakRefreshedTemplates, which derives from this type.
    Ref<skins::WinStreakRefreshedTemplates> WinStreakRefreshedTemplates;
    Ref<skins::ReverOzuzTemplates> ReverOzuzTemplates;
    Ref<skins::MilestoneTemplates> MilestoneTemplates;
    Ref<skins::GusksBalletTemplates> GusksBalletTemplates;
    Ref<skins::LeagueEventTemplates> LeagueEventTemplates;
    Ref<skins::LeagueAvatarFramesConfig> LeagueAvatarFramesConfig;
    Ref<skins::LeagueScoreIconsConfig> LeagueScoreIconsConfig;
    Ref<skins::LeagueRanksConfig> LeagueRanksConfig;
    Ref<skins::FlockRushTemplates> FlockRushTemplates;
    Ref<skins::SuperBombConfigs> SuperBombConfigs;
    Ref<skins::FlowerCoopTemplates> FlowerCoopTemplates;
    // The one member of this group that is named differently from its type, so it needs no skins::
    // in front.
    Ref<SeasonPassBundlesOverrides> TemplatePaths;
    Ref<skins::NimbraPassContent> NimbraPassContent;
    Ref<skins::NimbraAlbumContent> NimbraAlbumContent;
    Ref<skins::ExpertModeContent> ExpertModeContent;

private:
    // None is what an event has whose data set no state.
    BackgroundState m_bgState = BackgroundState::None;
    Ref<Entity> m_metaBgObj;
    // Kept as the concrete type, which Describe fills; LevelSkin hands it out as the interface.
    Ref<CoreLevelSkin> m_levelSkin;
    Ref<Sprite> m_singleTokenSprite, m_smallBundleTokenSprite, m_mediumBundleTokenSprite, m_bigBundleTokenSprite;
    Ref<Sprite> m_doublerTokenSprite, m_tokenDoublerBackgroundSprite;
    std::vector<Ref<Sprite>> m_preLevelTokenSprites;
    LossAversion m_lossAversion;
    Ref<Entity> m_boosterCollectEffect, m_lossAversionAnimation, m_matchableMadeEffect;
    // Token amounts are not hidden unless the data say so.
    bool m_hideTokenAmount = false;
};

}  // namespace game::skins
