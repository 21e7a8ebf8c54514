/*
 * Dresses a honey block in its colour and ties it into chain reactions. UpdateVisuals takes the
 * sprites and particles for the current match index from a config asset, and a change of colour
 * calls it again. A fitting match beside the block passes the chain on and kills the block
 * whatever its health. A chain hit that arrives from a neighbour costs only ordinary damage and
 * makes the picture pulse.
 */
#include "core/mechanics/honey/HoneyBlockColor.h"

#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {

void HoneyBlockColorVisualData::Describe(Fields& f) {
    f("m_honeyBlockSprite", HoneyBlockSprite)("m_overlayAdditive", OverlayAdditive)("m_overlayFrame", OverlayFrame);
    f("m_hp2", Hp2)("m_hp3", Hp3)("m_matchSymbolHp1", MatchSymbolHp1)("m_matchSymbolHp2", MatchSymbolHp2);
    f("m_hp2DamageParticleSystem", Hp2DamageParticleSystem)("m_hp3DamageParticleSystem", Hp3DamageParticleSystem);
    f("m_onDestroyParticleSystem", OnDestroyParticleSystem);
}

void HoneyBlockColorVisualDatas::Describe(Fields& f) {
    // The position in the array is the match index, from 0 for red to 5 for pink. A change of
    // order here would give blocks the wrong look.
    f("m_colorRedHoneyBlockSpriteData", m_byColor[0])("m_colorGreenHoneyBlockSpriteData", m_byColor[1]);
    f("m_colorBlueHoneyBlockSpriteData", m_byColor[2])("m_colorOrangeHoneyBlockSpriteData", m_byColor[3]);
    f("m_colorPurpleHoneyBlockSpriteData", m_byColor[4])("m_colorPinkHoneyBlockSpriteData", m_byColor[5]);
}

const HoneyBlockColorVisualData& HoneyBlockColorVisualDatas::Of(int color) const {
    // The cast turns a negative colour into a very large number, so the one comparison below
    // catches both ends: -1 and 6 each give entry 0.
    auto index = static_cast<std::size_t>(color);
    return m_byColor[index < m_byColor.size() ? index : 0];
}

void HoneyBlockColor::Describe(Fields& f) {
    HoneyBlock::Describe(f);
    f("m_colorVisualDatas", m_colorVisualDatas)("m_overlayAdditive", m_overlayAdditive);
    f("m_overlayFrame", m_overlayFrame)("m_starSpriteRenderer", m_starSpriteRenderer);
}

void HoneyBlockColor::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // A block that left the level in the middle of a pulse would otherwise come back at scale 1.2.
    m_visuals->Owner()->SetLocalScale(1);
    HoneyBlock::LevelDataLoaded(level);
}

void HoneyBlockColor::SetMatchIndex(int index) {
    // The index is stored first, because UpdateVisuals reads it back through MatchIndex.
    JellyLike::SetMatchIndex(index);
    UpdateVisuals();
}

void HoneyBlockColor::UpdateVisuals() {
    HoneyBlock::UpdateVisuals();
    auto& look = m_colorVisualDatas->Of(MatchIndex());
    // TakeDamage and GetPrewarmedParticles of the base class read these fields, so replacing them
    // here is enough to give both the right colour.
    m_hp2DamageParticleSystem = look.Hp2DamageParticleSystem;
    m_hp3DamageParticleSystem = look.Hp3DamageParticleSystem;
    m_destroyParticles = look.OnDestroyParticleSystem;
    m_renderer->SetSprite(look.HoneyBlockSprite);
    m_overlayAdditive->SetSprite(look.OverlayAdditive);
    m_overlayFrame->SetSprite(look.OverlayFrame);
    m_beeHealthVisualHp2Addon->SetSprite(look.Hp2);
    m_beeHealthVisualHp3Addon->SetSprite(look.Hp3);
    // Only health 1 has its own symbol. Health 2 and 3 share the other one.
    m_starSpriteRenderer->SetSprite(CurrentHealth() == 1 ? look.MatchSymbolHp1 : look.MatchSymbolHp2);
    m_starSpriteRenderer->Owner()->SetAngle(0);
}

void HoneyBlockColor::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    // A block of colour 2 ignores a match of colour 3, while a block with a negative index reacts
    // to any match.
    if (MatchIndex() >= 0 && MatchIndex() != data.MatchIndex) return;
    PostAudio(records::AudioGameplayTrigger::Custom, "match");
    // The neighbours are told before Kill, since the block may be gone afterwards.
    Reaction()->NotifyNeighbors(data.TimeKey, MatchIndex());
    Kill();
}

void HoneyBlockColor::OnChainHit(const ChainHit&) {
    TakeDamage(/*blast=*/false);
    // The damage may have switched the block off, so its activity is checked only now. While the
    // handle is set, no second pulse starts over the first.
    if (!m_jellyAnimRoutine && Owner()->IsActive()) m_jellyAnimRoutine = StartRoutine(Pulse());
}

// Only the picture swells. A larger collider would throw the bubbles around it away.
Routine HoneyBlockColor::Pulse() {
    m_visuals->Owner()->SetLocalScale(1.2f);
    co_await Seconds(0.1f);
    m_visuals->Owner()->SetLocalScale(1);
}

CONFIG_ASSET(HoneyBlockColorVisualDatas);
COMPONENT(HoneyBlockColor);

}  // namespace game::mechanics
