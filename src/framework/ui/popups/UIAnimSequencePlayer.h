// UIAnimSequencePlayer: plays UI sequences on its object by name, and can put everything back when one has ended.
//   player->Play("PopupAppearAnimSequence", true);      co_await Until([=] { return !player->Animating(); });
#pragma once
#include "framework/ui/popups/UIAnimSequence.h"

namespace game {
class Tween;
class TweenSequence;
}  // namespace game

namespace game::ui {

class UIAnimSequencePlayer : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Play();                                                       // the current one; nothing while one runs
    void Play(const std::string& animationName, bool resetAfterPlay);  // nothing when no sequence has the name
    void Prepare();  // shows how the current one begins. Play sets it going, else it is undone after its length

    bool Animating() const { return m_animating; }

    bool HasDefaultState() const { return !m_saved.empty(); }  // what was there before can be put back

    Actions<>& OnAnimationCompleted() { return m_onAnimationCompleted; }

    Ref<UIAnimSequence> CurrentAnimSequence() const;

    const std::vector<Ref<UIAnimSequence>>& AnimSequences() const { return m_animSequences; }

    const Ref<UIAnimSequence>& DefaultAnimSequence() const { return m_defaultAnimSequence; }

    Ref<Entity> FindTargetFromPath(const std::string& path) const;

private:
    using SequenceAction = UIAnimSequence::SequenceAction;

    struct Saved {  // what one action changes, as it was before the sequence
        Saved(const Ref<Entity>& target, UIAnimSequence::ActionType type);
        void Restore() const;
        Ref<Entity> target;
        UIAnimSequence::ActionType type;
        Vec2 vector;
        float number = 0;
    };

    bool Build();  // the timeline, not yet going; false when there is nothing to play
    Ref<Entity> FindTarget(const UIAnimSequence::SequenceStep& step) const;  // null when it is no rectangle
    bool SaveAll(const UIAnimSequence& sequence);
    void Add(const SequenceAction& action, const Saved& rest, float start, float duration);
    void OnCompleteTheWholeThing();

    Ref<UIAnimSequence> m_defaultAnimSequence, m_selectedAnimSequence;
    std::vector<Ref<UIAnimSequence>> m_animSequences;
    bool m_playOnAwake = true, m_setToInitialStateOnAwake = true, m_resetAfterPlay = true;

    bool m_animating = false;
    std::vector<Saved> m_saved;
    Ref<TweenSequence> m_timeline;
    Ref<Tween> m_undo;  // of a sequence that was prepared and is not played
    Actions<> m_onAnimationCompleted;
};

}  // namespace game::ui
