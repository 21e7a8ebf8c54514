// What the track of the season pass shows besides its tiers: the friend who cheers and greets, and the way to the
// challenge at its end.
#pragma once
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::events {

class EventManager;
class SeasonPassChallengeModeAvatarsContainer;
class SeasonPassEvent;

namespace seasonpass {

class SeasonPassRewardAnimation : public Component {  // It is hidden until it cheers.
public:
    void Describe(Fields& f) override;

    Routine AnimateReward(bool spJustUnlocked);

    bool WasSkipped() const { return m_wasSkipped; }  // By a touch, during the last time.

private:
    std::string GetAnimationName(bool spJustUnlocked) const;

    Ref<Puppet> m_skeleton;
    Ref<Entity> m_container;
    std::vector<std::string> m_animationNames;  // One is drawn each time.
    bool m_wasSkipped = false;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

class SeasonPassRuskAnimation : public Component {  // Greets, and then idles, whenever its puppet appears.
public:
    void OnEnabled() override;
};

class SeasonPassRewardChallenge : public Component {
public:
    void Describe(Fields& f) override;

    void Setup(const Ref<SeasonPassEvent>& ev, bool challengeUnlocked);
    void SetUnlockedButtonAction(Action<> action);
    void SetLockedButtonAction(Action<> action);
    void ShowInfogram(const Ref<Entity>& infogramTemplate);  // With the avatars that can be won.

private:
    Ref<Entity> m_challengeLockedContainer, m_challengeUnlockedContainer, m_challengeInfogram;
    Ref<Button> m_unlockedButton, m_lockedButton, m_infogramButton;
    Ref<SeasonPassChallengeModeAvatarsContainer> m_challengeAvatar;

    std::string m_challengeEventId;
    Inject<EventManager> m_eventManager;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace seasonpass
}  // namespace game::events
