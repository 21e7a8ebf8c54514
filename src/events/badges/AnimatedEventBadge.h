// A badge with an animated character in place of its icon. A configuration asks for it by naming a "BadgeAnimation".
#pragma once
#include "events/badges/EventBadge.h"
#include "shared/Forward.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::events {

// Maps the states "Idle", "Collecting" and "Full" to the animations of the SkeletalGraphicAnimator on its object.
class EventBadgeAnimationController : public Component {
public:
    using Animation = ui::SkeletalGraphicAnimator::Animation;

    struct BadgeAnimation {
        std::string Name;
        EventBadgeAnimationController::Animation Animation;
        float WaitTime = 0;  // The seconds before the state starts.

        void Describe(Fields& f) { f("Name", Name)("Animation", Animation)("WaitTime", WaitTime); }
    };

    void Describe(Fields& f) override { f("m_badgeAnimations", m_badgeAnimations); }

    void Setup(const Ref<Event>& ev);
    Task<> PlayAnimation(Ref<Event> ev, std::string state);
    void Play(const Ref<Event>& ev, const std::string& state);  // The current state is not started again.

    bool HasFullAnimation() const { return FindEntry("Full"); }

protected:
    virtual Animation GetIdle(const Ref<Event>& ev);
    virtual Animation GetCollecting(const Ref<Event>& ev);
    Animation GetFull(const Ref<Event>& ev);

private:
    const BadgeAnimation* FindEntry(const std::string& state) const;
    Animation AnimationOf(const std::string& state) const;

    std::vector<BadgeAnimation> m_badgeAnimations;
    Ref<ui::SkeletalGraphicAnimator> m_animator;
    std::string m_currentState;
};

class AnimatedEventBadge : public EventBadge {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Setup(const Ref<Event>& ev) override;
    void UpdateProgressBar(int score, bool animate) override;
    void UpdateTrophies(Action<> callback) override;

    void PlayDefaultAnimation() { Play("Idle"); }

protected:
    bool ShouldSpawnFliers(const Ref<Event>& ev) override;

private:
    void Play(const std::string& state);
    bool IsFull();
    void OnPopupClosed(const Ref<ui::Popup>& popup);
    Routine FloatText(int coins);

    Ref<Entity> m_animatorContainer;
    Ref<ui::LocalizedRichText> m_floatingTextContainer;
    Ref<EventBadgeAnimationController> m_animator;
    Token m_popupClosed;
};

}  // namespace game::events
