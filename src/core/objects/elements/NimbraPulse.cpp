/*
 * Moves from inert through armed to active, one step for each match nearby or blast. The destroy
 * type decides at which step a colour is chosen. A blast brings no colour, so the types that take
 * theirs from a match draw one instead. The last step hands colour, amount and radius to the paint
 * system, whose callback removes the object.
 */
#include "core/objects/elements/NimbraPulse.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/paint/PaintSystem.h"
#include "core/objects/Destroyable.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/InThisLife.h"
#include "foundation/records/enums/AudioEnums.h"
#include "framework/data/ListExt.h"

namespace game::objects {

void NimbraPulse::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_destroyType", m_destroyType)("m_destroyAmount", m_destroyAmount)("m_destroyRadius", m_destroyRadius);
    f("m_placeholderPreactivationNotifier", m_preactivationNotifier)("m_colorSprites", m_colorSprites);
}

void NimbraPulse::OnStart() {
    Destroyable::OnStart();
    OnReset();
}

void NimbraPulse::OnReset() {
    Destroyable::OnReset();
    m_preactivationNotifier->SetEnabled(false);
    m_state = State::Inert;
    if (auto spawnable = GetSpawnable()) spawnable->SetIndex(m_matchIndex);
    // The list starts with the sprite for no colour, so -1 takes entry 0 and colour 2 takes entry
    // 3.
    if (auto sprite = data::ListExt::At(m_colorSprites, m_matchIndex + 1); sprite && m_renderer)
        m_renderer->SetSprite(sprite);
}

void NimbraPulse::SetMatchIndexByActivation(int matchIndex) {
    auto colors = Level()->SpawnDefinitions()->GetMatchableIndeces();
    // If the level has no colours to draw from, a negative index stays as it is.
    SetMatchIndex(matchIndex >= 0 || colors.empty() ? matchIndex : data::ListExt::GetRandomElement(colors));
}

// Setting the colour resets the pulse, so the state and the sign are set after it.
void NimbraPulse::AdvanceState(int matchIndex) {
    if (m_state == State::Inert) {
        if (m_destroyType == DestroyType::FirstMatchColor) SetMatchIndexByActivation(matchIndex);
        m_preactivationNotifier->SetEnabled(true);
        m_state = State::Preactivation;
        EmitParticles(m_damageParticles);
        PostAudio(records::AudioGameplayTrigger::Damaged);
    } else if (m_state == State::Preactivation) {
        if (m_destroyType == DestroyType::RandomColor) SetMatchIndexByActivation(-1);
        if (m_destroyType == DestroyType::LastMatchColor) SetMatchIndexByActivation(matchIndex);
        // The state changes before the pulse starts, so a hit that arrives meanwhile matches
        // neither branch and cannot start a second pulse.
        m_state = State::Activation;
        mechanics::PaintSystem::Pulse(Level(), m_matchIndex, Owner()->Position(), m_destroyAmount, m_destroyRadius,
                                      [self = Ref(this), life = InThisLife(Owner())] {
                                          // The callback can come late, so it acts only while the
                                          // owner's life in which the pulse began still lasts.
                                          if (life) self->DestroySelf();
                                      });
    }
}

COMPONENT(NimbraPulse);

}  // namespace game::objects
