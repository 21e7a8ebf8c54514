#include "shared/ui/animators/BaseAnimator.h"

#include "engine/core/Game.h"

namespace game::ui {

Ref<TweenSequence> BaseAnimator::GetSequence(bool complete) {
    if (auto old = Sequence) {
        if (complete) old->Complete();
        old->Kill();
    }
    return Sequence = TweenSequence::Make(Owner());
}

void BaseAnimator::CompleteAllSequences() {
    if (auto current = Sequence) current->Complete();
    // The callbacks of a sequence may list further ones, so the loop uses an index.
    for (std::size_t i = 0; i < Sequences.size(); ++i)
        if (auto listed = Sequences[i]) listed->Complete();
}

void BaseAnimator::KillAllSequences() {
    if (auto current = Sequence) current->Kill();
    for (auto& listed : std::exchange(Sequences, {}))
        if (listed) listed->Kill();
}

COMPONENT(BaseAnimator);

}  // namespace game::ui
