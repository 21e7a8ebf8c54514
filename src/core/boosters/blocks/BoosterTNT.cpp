/*
 * Runs a block that is plain, behind glass or chained. A plain one leaves matches and activation
 * to BoosterBlock, while a covered one has to be freed first: glass breaks by a match or a blast,
 * chains by a blast alone. Free makes the state plain, and ShowState then brings the sprites into
 * line.
 */
#include "core/boosters/blocks/BoosterTNT.h"

#include "core/boosters/BoosterBlock.h"
#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::boosters {

using level::BoosterTNTData;

void BoosterTNT::Describe(Fields& f) {
    BoosterBlock::Describe(f);
    f("m_glassSprite", m_glassSprite)("m_chainSprite", m_chainSprite);
    f("m_glassBreakParticle", m_glassBreakParticle)("m_chainBreakParticle", m_chainBreakParticle);
}

void BoosterTNT::OnEnabled() {
    BoosterBlock::OnEnabled();
    ShowState();
}

void BoosterTNT::SetCurrentState(int state) {
    // Clamping keeps a number from outside within the enum: 7 becomes chained and -1 becomes
    // plain.
    m_state = static_cast<State>(Clamp(state, 0, static_cast<int>(State::chained)));
}

void BoosterTNT::Apply(const BoosterTNTData& data) {
    SetCurrentState(data.State);
    SetIndex(data.State);
}

void BoosterTNT::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // Apply sets the state without touching the sprites, so they are updated here.
    ShowState();
    ClearTargeters();
    BoosterBlock::LevelDataLoaded(level);
}

void BoosterTNT::ShowState() {
    if (m_glassSprite) m_glassSprite->SetEnabled(m_state == State::glassTrapped);
    if (m_chainSprite) m_chainSprite->SetEnabled(m_state == State::chained);
}

void BoosterTNT::Free() {
    // The old state chooses particles and sound, while the new one must be in place before
    // ShowState. The exchange provides both.
    bool isChained = std::exchange(m_state, State::plain) == State::chained;
    EmitParticles(isChained ? m_chainBreakParticle : m_glassBreakParticle);
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Custom,
                                              isChained ? "unchained" : "unfrozen");
    ShowState();
}

void BoosterTNT::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    // The match that breaks the glass does not also set the block off. In chains a match has no
    // effect.
    if (m_state == State::plain)
        BoosterBlock::OnMatchInNeighbor(data);
    else if (m_state == State::glassTrapped)
        Free();
}

void BoosterTNT::OnBlast(const OnBlastData& data) {
    BoosterBlock::OnBlast(data);
    // The base goes first, so a block that is activated by then is not freed as well. Its own
    // blast does not free it either.
    if (m_state != State::plain && !Activated() && data.Booster != Ref(this)) Free();
}

bool BoosterTNT::Activate(bool initial, Action<> callback) {
    // A covered block refuses without reaching the base, and the callback is not passed on.
    return m_state == State::plain && BoosterBlock::Activate(initial, std::move(callback));
}

bool BoosterTNT::AllowTargeting() {
    // A covered block has room for two targeters, one to free it and one to set it off.
    return !Activated() && !IsExploding() && Targeters().size() < (m_state == State::plain ? 1u : 2u);
}

COMPONENT(BoosterTNT);
LEVEL_DATA_KIND(BoosterTNT, BoosterTNTData, BoosterTNTDatas, 16, 17, 18);

}  // namespace game::boosters
