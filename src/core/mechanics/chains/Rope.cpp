/*
 * Hits reach a rope through its links: RopePiece receives the blast or the neighbouring match and
 * calls TakeDamage on the rope that it found among its parents. The count in m_currentHP is filled
 * from the level record on load and selects the damage state that UpdateVisuals puts on the links.
 * When the last point goes, the rope announces its destruction and then calls Remove, which frees
 * the anchors. CleanUp is a second way to that same end.
 */
#include "core/mechanics/chains/Rope.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "foundation/records/enums/AudioEnums.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

using records::AudioGameplayTrigger;

void Rope::HPState::Describe(Fields& f) {
    f("sprite", sprite)("particle", particle)("colliderThickness", colliderThickness);
}

void Rope::Describe(Fields& f) {
    Chain::Describe(f);
    f("m_matchImmune", m_matchImmune)("m_defaultDamageParticle", m_defaultDamageParticle);
    f("m_destroyParticle", m_destroyParticle)("m_damageStates", m_damageStates)("m_audioData", m_audioData);
}

// The count must be set before UpdateVisuals, which picks the damage state by it.
void Rope::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Chain::LevelDataLoaded(level);
    m_currentHP = std::max(1, Data().Hp);  // The record's default of 0 would make a rope that cannot be cut.
    UpdateVisuals();
}

// This changes the record alone, so m_currentHP and the looks stay as they are until the level
// data is loaded again. A request for 0 is stored as 1, and one for 9 as 5.
void Rope::EditorSetHealth(int health) { Data().Hp = Clamp(health, 1, MAX_HEALTH); }

// A rope with 3 hit points accepts a new targeter while it has 0, 1 or 2 of them, and refuses once
// it has 3.
bool Rope::AllowTargeting() { return std::ssize(Targeters()) < m_currentHP; }

// The division rounds down, so 5 links give index 2, the exact middle, and 4 links also give index
// 2, just past it. A rope without links answers with its own entity.
Ref<Entity> Rope::GetMiddlePieceTransform() const { return Links().empty() ? Owner() : Links()[Links().size() / 2]; }

// --- Damage

void Rope::TakeDamage() {
    // A blast can touch several links in one frame, and each of them calls in here. The exchange
    // stores the current frame and compares the previous one, so the first call counts and the
    // others return. A spent rope returns before that.
    if (m_currentHP < 1 || std::exchange(m_frameOfLastHit, Time::Frame()) == Time::Frame()) return;
    // The state is looked up with the count from before the hit. Going from 3 to 2 yields
    // m_damageStates[2], the state that is being lost.
    auto* lost = StateFor(m_currentHP--);
    SetSelected(false);
    if (m_currentHP == 0) {
        EmitParticles(m_destroyParticle);
        PostAudio(AudioGameplayTrigger::Destroyed);
        // The event carries the owner and reads its LevelObject, so it has to go out before Remove
        // destroys the chain.
        SendDestroyed();
        return Remove();
    }
    PostAudio(AudioGameplayTrigger::Damaged);
    EmitParticles(lost && lost->particle ? lost->particle : m_defaultDamageParticle);
    UpdateVisuals();
}

// An active rope stays as it is while the level is not running. In a running level it announces
// its destruction, but only if it still had hit points, so a rope that was already cut sends no
// second event. An inactive rope is removed without an event.
void Rope::CleanUp() {
    if (Owner()->IsActive()) {
        if (!Level()->IsLevelRunning()) return;
        if (std::exchange(m_currentHP, 0) > 0) SendDestroyed();
    }
    Remove();
}

void Rope::SendDestroyed() {
    Signals::Send(contracts::DestroyedEvent{.TemplateGuid = Find<objects::LevelObject>()->Data().TemplateGuid,
                                            .MatchIndex = -1,
                                            .DestroyableObject = Owner()});
}

// --- Looks and sounds

const Rope::HPState* Rope::StateFor(int hitPoints) const {
    // Hit points count from 1 and the vector from 0. With 3 authored states, 3 hit points give
    // index 2, while 0 or 4 give null.
    bool isAuthored = hitPoints >= 1 && hitPoints <= std::ssize(m_damageStates);
    return isAuthored ? &m_damageStates[static_cast<std::size_t>(hitPoints - 1)] : nullptr;
}

void Rope::UpdateVisuals() {
    auto* state = StateFor(m_currentHP);
    // Without an authored state the links keep their present sprite and collider.
    if (!state) return;
    for (auto& link : Links()) {
        // Going through the piece reaches the graphics even while they hang under another parent,
        // where a search among the link's children would miss them.
        if (auto graphics = link->Find<RopePiece>()->PowerUpVisuals())
            graphics->Find<SpriteRenderer>()->SetSprite(state->sprite);
        auto box = link->Find<BoxCollider>();
        // Only the thickness changes. The x size is the length of the link and is kept.
        if (box && state->colliderThickness > 0) box->SetSize({box->Size().x, state->colliderThickness});
    }
}

void Rope::EmitParticles(const Ref<ParticleSystem>& particles) {
    if (!particles || !Level()->ParticleManagerRef()) return;
    for (auto& link : Links()) Level()->ParticleManagerRef()->EmitParticles(particles, link->Position(), /*delay=*/0);
}

void Rope::PostAudio(AudioGameplayTrigger trigger) {
    if (m_audioSystem) m_audioSystem->OnProcessEvent(this, trigger);
}

std::vector<Ref<ParticleSystem>> Rope::GetPrewarmedParticles(int, int) {
    return {m_destroyParticle, m_defaultDamageParticle};
}

// --- Counting

objects::ILevelGoal::OverrideCountResult Rope::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // The total is added to and not reset, since the caller passes in its running count.
    if (data.Targeting && data.Targeting->Find<Rope>()) ++totalFound;
    return OverrideCountResult::Successful;
}

void Rope::AddRemainingWork(level::ProgressCount& count) {
    if (m_currentHP > 0) count.AddRope(Find<objects::LevelObject>()->Data().TemplateGuid);
}

COMPONENT(Rope);
LEVEL_OBJECT_PART(Rope, objects::ComponentType::Rope);

// --- RopePiece

void RopePiece::OnAwake() {
    m_rope = Owner()->FindInParents<Rope>();
    // The first child of a link has to be its graphics. A link without children leaves m_graphics
    // null, and the methods below check for that.
    if (Owner()->ChildCount() > 0) m_graphics = Owner()->Child(0);
}

// While a power-up is aimed, the graphics are in the highlight layer and do not follow by themselves.
void RopePiece::OnFrame() {
    if (m_graphics && m_graphics->Parent() != Owner())
        m_graphics->SetPositionAndAngle(Owner()->Position(), Owner()->Angle());
}

void RopePiece::OnDestroyed() {
    // Graphics under another parent would outlive the link, so they are destroyed by hand.
    if (m_graphics && m_graphics->Parent() != Owner()) Destroy(m_graphics);
    ChainLink::OnDestroyed();
}

// Match immunity is not asked about here, so a blast also hurts a rope that ignores matches.
void RopePiece::OnBlast(const OnBlastData&) {
    if (m_rope) m_rope->TakeDamage();
}

void RopePiece::OnMatchInNeighbor(const OnMatchInNeighborData&) {
    if (m_rope && !m_rope->MatchImmune()) m_rope->TakeDamage();
}

COMPONENT(RopePiece);

}  // namespace game::mechanics
