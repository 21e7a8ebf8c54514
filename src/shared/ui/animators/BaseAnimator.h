// The base of components that animate with tween sequences. The sequences are killed when it is disabled or destroyed.
#pragma once
#include "engine/tween/Tween.h"

namespace game::ui {

class BaseAnimator : public Component {
public:
    void OnDisabled() override { KillAllSequences(); }

    void OnDestroyed() override { KillAllSequences(); }

    virtual void Animate() {}

    virtual void CompleteAllSequences();
    void KillAllSequences();

    // Ends the current sequence and returns a new, empty one that replaces it.
    Ref<TweenSequence> GetSequence(bool complete = false);

protected:
    Ref<TweenSequence> Sequence;
    std::vector<Ref<TweenSequence>> Sequences;  // Subclasses list here what runs beside the current sequence.
};

}  // namespace game::ui
