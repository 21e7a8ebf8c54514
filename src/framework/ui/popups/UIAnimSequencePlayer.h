// UIAnimSequencePlayer: plays UI sequences on its object by name, and can put everything back when one has ended.
//   player->Play("PopupAppearAnimSequence", true);      co_await Until([=] { return !player->Animating(); });
#pragma once
#include "engine/Forward.h"
#include "framework/ui/popups/UIAnimSequence.h"

namespace game::ui {

class UIAnimSequencePlayer : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Play();                                                       // Plays the current one, unless one is running.
    void Play(const std::string& animationName, bool resetAfterPlay);  // An unknown name does nothing.
    void SetPaused(bool paused);
    void Prepare();  // Shows how the current one begins. Without Play, this is undone after its length.

    bool Animating() const { return m_animating; }

    bool HasDefaultState() const { return !m_saved.empty(); }  // The old state can be restored.

    Actions<>& OnAnimationCompleted() { return m_onAnimationCompleted; }

    Ref<UIAnimSequence> CurrentAnimSequence() const;

    const std::vector<Ref<UIAnimSequence>>& AnimSequences() const { return m_animSequences; }

    const Ref<UIAnimSequence>& DefaultAnimSequence() const { return m_defaultAnimSequence; }

    Ref<Entity> FindTargetFromPath(const std::string& path) const;

private:
    using SequenceAction = UIAnimSequence::SequenceAction;

    struct Saved {  // What one action changes, as it was before the sequence.
        Saved(const Ref<Entity>& target, UIAnimSequence::ActionType type);
        void Restore() const;
        Ref<Entity> target;
        UIAnimSequence::ActionType type;
        Vec2 vector;
        float number = 0;
    };

    bool Build();  // Makes the timeline. Returns false if there is nothing to play.
    Ref<Entity> FindTarget(const UIAnimSequence::SequenceStep& step) const;  // Returns null for no rectangle.
    bool SaveAll(const UIAnimSequence& sequence);
    void Add(const SequenceAction& action, const Saved& rest, float start, float duration);
    void OnCompleteTheWholeThing();

    Ref<UIAnimSequence> m_defaultAnimSequence, m_selectedAnimSequence;
    std::vector<Ref<UIAnimSequence>> m_animSequences;
    bool m_playOnAwake = true, m_setToInitialStateOnAwake = true, m_resetAfterPlay = true;

    bool m_animating = false;
    std::vector<Saved> m_saved;
    Ref<TweenSequence> m_timeline;
    Ref<Tween> m_undo;  // It undoes a prepared sequence that nobody plays.
    Actions<> m_onAnimationCompleted;
};

}  // namespace game::ui
