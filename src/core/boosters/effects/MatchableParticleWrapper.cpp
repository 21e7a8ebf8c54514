/*
 * Ties the particle templates, sprites and index of one colour to their field names. The strings
 * differ from the member names, for example "index" for Index, so renaming a member does not
 * require changing its string.
 */
#include "core/boosters/effects/EffectHelpers.h"
#include "engine/core/Game.h"

namespace game::boosters {

void MatchableParticleWrapper::Describe(Fields& f) {
    f("m_matchableBoosterMerge", MatchableBoosterMerge)("m_targetMatchableBoostMerge", TargetMatchableBoostMerge);
    f("m_boosterLine", BoosterLine)("m_bubbly", Bubbly)("m_magicJuicy", MagicJuicy)("m_electric", Electric);
    f("m_tovinStreakBot", TovinStreakBot)("m_tnt", Tnt)("m_fireSpiritExplosion", FireSpiritExplosion)("m_gem", Gem);
    f("m_hatchling", Hatchling)("m_boomClam", BoomClam)("m_megaBomb", MegaBomb);
    f("m_chainSprite", ChainSprite)("m_chainMagicSprite", ChainMagicSprite)("index", Index);
}

CONFIG_ASSET(MatchableParticleWrapper);

}  // namespace game::boosters
