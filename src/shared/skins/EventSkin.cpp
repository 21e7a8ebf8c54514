/*
 * Lists the stored fields of an event's look and picks the token pictures out of them. The icons
 * are not fields of their own but come by position from TrophyFlier, through SpriteAt, and the
 * picture for the loss screens falls back on the first of them. The headers of the templates are
 * included here, so that EventSkin.h can do with declarations.
 */
#include "shared/skins/EventSkin.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "framework/data/StoredFields.h"
#include "shared/skins/AvatarFrames.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/EventTemplates.h"
#include "shared/skins/LeagueAssets.h"
#include "shared/skins/NimbraAlbumContent.h"
#include "shared/skins/NimbraPassContent.h"

namespace game::skins {

void LossAversion::Describe(Fields& f) { STORED(TokenSprite, TokenPreferredWidth, TextArgument, LossAversionAssets); }

void EventSkin::Describe(Fields& f) {
    STORED(m_bgState, MetaBackground, m_metaBgObj, LevelDecoration);
    // The name is spelled out because it differs from that of the member.
    f("LevelSkin", m_levelSkin);
    STORED(Leaderboard, Badge, InfoPopup, TrophyFlier, KiteFestivalTemplates, WinStreakRefreshedTemplates,
           ReverOzuzTemplates, MilestoneTemplates, GusksBalletTemplates, LeagueEventTemplates, LeagueAvatarFramesConfig,
           LeagueScoreIconsConfig, LeagueRanksConfig, FlockRushTemplates, SuperBombConfigs, FlowerCoopTemplates,
           TemplatePaths, NimbraPassContent, NimbraAlbumContent, ExpertModeContent);
    STORED(m_singleTokenSprite, m_smallBundleTokenSprite, m_mediumBundleTokenSprite, m_bigBundleTokenSprite,
           m_doublerTokenSprite, m_preLevelTokenSprites, m_tokenDoublerBackgroundSprite, m_lossAversion,
           m_boosterCollectEffect, m_lossAversionAnimation, m_matchableMadeEffect, m_hideTokenAmount);
    STORED(EventNameLocalizationKey, InfoTooltipLocalizationKey, InfoTooltipNoAvatarLocalizationKey,
           TokenNameLocalization, CustomLossAversionText);
}

// The conversion to the interface needs the full CoreLevelSkin type, which is why the body is not
// in the header.
Ref<contracts::ICoreLevelSkin> EventSkin::LevelSkin() { return m_levelSkin; }

// An index past the end gives null: a skin with one sprite answers index 0 and has nothing for
// index 1.
static Ref<Sprite> SpriteAt(const Skin& skin, std::size_t index) {
    return index < skin.Sprites.size() ? skin.Sprites[index].Sprite : nullptr;
}

Ref<Sprite> EventSkin::TokenIconSprite() const { return SpriteAt(TrophyFlier, 0); }

Ref<Sprite> EventSkin::TokenIconFirstTrySprite() const { return SpriteAt(TrophyFlier, 1); }

// The event's own picture goes first, then sprite 0 of TrophyFlier; with neither the result is
// null.
Ref<Sprite> EventSkin::LossAversionTokenSprite() const {
    return m_lossAversion.TokenSprite ? m_lossAversion.TokenSprite : TokenIconSprite();
}

CONFIG_ASSET(EventSkin);

}  // namespace game::skins
