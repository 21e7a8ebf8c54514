#include "meta/shell/widgets/ProgressAnimator.h"

#include "engine/scene/Entity.h"
#include "framework/data/StoredFields.h"

namespace game::shell {

void ProgressAnimator::Animations::Describe(Fields& f) {
    STORED(move, greet, idle, treasure, idleVariations, celebrate, reward);
}

void ProgressAnimator::Describe(Fields& f) {
    f("m_animations", m_animations)("idleVariationChance", m_idleVariationChance);
}

void ProgressAnimator::OnEnabled() {
    m_random.Seed(m_random.Next() + static_cast<uint64_t>(Owner()->DrawOrder()));  // Neighbours must not move in step.
    RegisterUpdate();
}

void ProgressAnimator::OnUpdate() {
    if (!IsAnimating()) Play(ProgressAnimationType::idle, /*clear=*/true);
}

void ProgressAnimator::Play(ProgressAnimationType sequence, bool clear) {
    using enum ProgressAnimationType;
    if (clear) ClearStack();
    switch (sequence) {
        case idle:
            if (!m_random.Chance(m_idleVariationChance)) return SetAnimation(m_animations.idle);
            return SetAnyOf(m_animations.idleVariations);
        case move: return SetAnyOf(m_animations.move);
        case treasure: return SetAnimation(m_animations.treasure);
        case celebrate: return SetAnimation(m_animations.celebrate);
        case reward: return SetAnimation(m_animations.reward);
        case greet: return SetAnimation(m_animations.greet);
    }
}

void ProgressAnimator::SetAnyOf(const std::vector<Animation>& animations) {
    if (animations.empty()) return;
    SetAnimation(animations[static_cast<std::size_t>(m_random.Range(0, static_cast<int>(animations.size())))]);
}

COMPONENT(ProgressAnimator);

}  // namespace game::shell
