/*
 * Runs a jelly, whose look follows its colour and its health of one to three. A match of its own
 * colour pops it whole and starts a chain, while a chain hit from a neighbour goes through
 * TakeDamage. Damage and collisions with moving bodies make it wiggle. Loading gives a jelly
 * without a colour a random one, which its spawnable then shares.
 */
#include "core/mechanics/jelly/Jelly.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/tween/Tween.h"

namespace game::mechanics {

void Jelly::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_sprite", m_sprite)("m_pinSprite", m_pinSprite)("m_twinkleParticle", m_twinkleParticle);
    f("m_colorHP1Sprites", m_colorHP1Sprites)("m_colorHP2Sprites", m_colorHP2Sprites);
    f("m_colorHP3Sprites", m_colorHP3Sprites)("m_colorPin2Sprites", m_colorPin2Sprites);
    f("m_colorPin4Sprites", m_colorPin4Sprites)("m_colorDeathParticles", m_colorDeathParticles);
    f("m_instaPopParticles", m_instaPopParticles);
}

void Jelly::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Jelly);
}

void Jelly::OnStart() {
    Destroyable::OnStart();
    // These are the particles for an ordinary end. OnMatchInNeighbor replaces them when the jelly
    // pops through a match.
    if (auto particles = OfColor(m_colorDeathParticles, MatchIndex())) m_destroyParticles = particles;
    UpdateVisuals();
}

// A jelly that goes in the middle of a wiggle must not begin its next life squeezed.
void Jelly::OnDisabled() {
    Destroyable::OnDisabled();
    for (auto& renderer : {m_sprite, m_pinSprite})
        if (renderer) renderer->Owner()->SetLocalScale(1);
}

// A jelly without a rigid body counts as static too, and so as critical for the camera.
bool Jelly::IsStatic() const { return !RigidBody2D() || RigidBody2D()->Type() == BodyType::Static; }

void Jelly::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // The colour is settled first, so that the spawnable and the base class's loading below both
    // work with the final one.
    if (MatchIndex() < 0) SetMatchIndex(rules::SpawnDefinitions::GetRandomMatchableColor(level));
    if (auto spawnable = GetSpawnable()) {
        spawnable->SetIndex(MatchIndex());
        if (LevelObject()) spawnable->IsPrePlaced = true;
    }
    Destroyable::LevelDataLoaded(level);
}

void Jelly::Become(int color, int health) {
    if (auto spawnable = GetSpawnable()) spawnable->SetIndex(color);
    // The health is kept between 1 and 3: a given 0 becomes 1 and a given 5 becomes 3.
    SetCurrentHealth(Clamp(health, 1, EDITOR_MAX_HEALTH));
    SetMatchIndex(color);
}

void Jelly::UpdateVisuals() {
    int health = CurrentHealth();
    if (m_twinkleParticle) m_twinkleParticle->Owner()->SetActive(health > 1);
    auto show = [&](const Ref<SpriteRenderer>& renderer, const std::vector<Ref<Sprite>>& sprites) {
        // If the list has no sprite for this colour, the renderer keeps the one it shows.
        if (auto sprite = OfColor(sprites, MatchIndex()); sprite && renderer) renderer->SetSprite(sprite);
    };
    show(m_sprite, health > 2 ? m_colorHP3Sprites : health == 2 ? m_colorHP2Sprites : m_colorHP1Sprites);
    // The pin changes only once: health 3 uses the first list, and health 2 and 1 share the
    // second.
    show(m_pinSprite, health > 2 ? m_colorPin2Sprites : m_colorPin4Sprites);
}

void Jelly::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    // A jelly without a colour cannot pop through a match, so any match beside it counts as one
    // ordinary hit.
    if (MatchIndex() < 0) return TakeDamage(/*blast=*/false);
    if (data.MatchIndex != MatchIndex()) return;
    PostAudio(records::AudioGameplayTrigger::Custom, "match");
    if (auto particles = OfColor(m_instaPopParticles, MatchIndex())) m_destroyParticles = particles;
    // NotifyNeighbors passes over elements without health. Setting 0 before the chain starts
    // therefore keeps it from coming back to this jelly.
    SetCurrentHealth(0);
    Reaction()->NotifyNeighbors(data.TimeKey, MatchIndex());
    DestroySelf();
}

void Jelly::OnChainHit(const ChainHit&) {
    // The pop particles stand in for the damage particles during this one hit, and the usual ones
    // are put back after it.
    auto usual = std::exchange(m_damageParticles, OfColor(m_instaPopParticles, MatchIndex()));
    TakeDamage(/*blast=*/false);
    m_damageParticles = usual;
}

void Jelly::OnDamaged() { Wiggle(1); }

void Jelly::PlayInstaPopParticles() { EmitParticles(OfColor(m_instaPopParticles, MatchIndex())); }

void Jelly::OnCollisionEnter(const Contact& contact) {
    constexpr float SLOWEST = 0.2f;
    auto body = contact.other ? contact.other->GetBody() : nullptr;
    // The speed is that of the other body. A contact without a body counts as speed 0 and causes
    // no wiggle.
    if (float speed = body ? body->Velocity().Length() : 0; speed > SLOWEST) Wiggle(speed);
    Destroyable::OnCollisionEnter(contact);
}

void Jelly::Wiggle(float magnitude) {
    constexpr float STEP_SECONDS = 0.05f;
    if (!m_sprite) return;
    // The stretch is a quarter of the magnitude, up to 0.0625. A speed of 0.2 would give 0.05, and
    // from 0.25 on the limit holds, so Wiggle(1) from OnDamaged is always at full strength.
    float m = std::min(magnitude * 0.25f, 0.0625f);
    // Two sequences running together would both write the scale, so the old one is stopped first.
    if (m_wiggleSequence) m_wiggleSequence->Kill();
    auto sequence = TweenSequence::Make(Owner());
    // The jelly goes wide and flat, then large, then back to its normal size, in three steps of
    // 0.05 seconds. The last step must be scale 1, or the jelly would stay deformed.
    for (Vec2 scale : {Vec2(1 + m, 1 - m), Vec2(1 + m, 1 + m), Vec2(1, 1)}) {
        sequence->Append(ScaleTo(m_sprite->Owner(), scale, STEP_SECONDS)->SetEase(Ease::InOutSine));
        // Join runs the pin's step together with the sprite's step, where Append would put it
        // after.
        if (m_pinSprite) sequence->Join(ScaleTo(m_pinSprite->Owner(), scale, STEP_SECONDS)->SetEase(Ease::InOutSine));
    }
    m_wiggleSequence = sequence;
}

std::vector<Ref<ParticleSystem>> Jelly::GetPrewarmedParticles(int index, int extraIndex) {
    auto all = Destroyable::GetPrewarmedParticles(index, extraIndex);
    // A negative index asks for the jelly's own colour.
    if (auto pop = OfColor(m_instaPopParticles, index < 0 ? MatchIndex() : index)) all.push_back(pop);
    return all;
}

COMPONENT(Jelly);

}  // namespace game::mechanics
