#include "meta/shell/widgets/ProgressAnimator.h"

#include "engine/core/Random.h"
#include "shared/parameters/StoredFields.h"

namespace game::shell {

void ProgressAnimator::Animations::Describe(Fields& f) {
    STORED(move, greet, idle, treasure, idleVariations, celebrate, reward);
}

void ProgressAnimator::Describe(Fields& f) {
    f("m_animations", m_animations)("idleVariationChance", m_idleVariationChance);
}

void ProgressAnimator::OnUpdate() {
    if (!IsAnimating()) Play(ProgressAnimationType::idle, /*clear=*/true);
}

void ProgressAnimator::Play(ProgressAnimationType sequence, bool clear) {
    using enum ProgressAnimationType;
    if (clear) ClearStack();
    switch (sequence) {
        case idle:
            if (!Random::Shared().Chance(m_idleVariationChance)) return SetAnimation(m_animations.idle);
            return PickRandomAnimation(m_animations.idleVariations);
        case move: return PickRandomAnimation(m_animations.move);
        case treasure: return SetAnimation(m_animations.treasure);
        case celebrate: return SetAnimation(m_animations.celebrate);
        case reward: return SetAnimation(m_animations.reward);
        case greet: return SetAnimation(m_animations.greet);
    }
}

COMPONENT(ProgressAnimator);

}  // namespace game::shell
