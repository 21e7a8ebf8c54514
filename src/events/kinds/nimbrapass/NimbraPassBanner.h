// The banner of the Nimbra pass on the home screen. It shows the way to the next gift, a new picture of the story, or
// after the last tier the rank in the challenge. There is a second one for players below the pass's level.
#pragma once
#include "events/kinds/nimbrapass/NimbraPassBannerProgressBar.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"
#include "events/ui/PassBannerBase.h"
#include "shared/Forward.h"

namespace game::contracts {
struct OrbRevealSignal;
}  // namespace game::contracts

namespace game::orbroom {
class IOrbRoomDataProvider;
}

namespace game::events {

class DoublerTokenControl;

namespace nimbrapass {

class NimbraPassDataProvider;

class INimbraPassBanner {
public:
    virtual ~INimbraPassBanner() = default;
    virtual void Setup(const Ref<NimbraPassEvent>& pass) = 0;
    virtual Ref<Entity> SceneObject() = 0;

    virtual void OnEventUpdate() {}

    virtual Ref<Entity> FlyersTarget() { return nullptr; }

    virtual int ShownScore() { return 0; }

    virtual void UpdateProgress(int /*score*/, bool /*isFinal*/) {}  // It is not final while more tokens fly in.

    virtual bool IsProgressAnimating() { return false; }

    virtual void CompleteProgressAnimation() {}
};

class NimbraPassBanner : public PassProgressBanner, public INimbraPassBanner {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Setup(const Ref<NimbraPassEvent>& pass) override;

    Ref<Entity> SceneObject() override { return Owner(); }

    void OnEventUpdate() override;

    Ref<Entity> FlyersTarget() override { return m_flyersTarget; }

    int ShownScore() override { return m_shownScore; }

    void UpdateProgress(int score, bool isFinal) override;

    bool IsProgressAnimating() override { return m_progressBar->IsAnimating(); }

    void CompleteProgressAnimation() override { m_progressBar->CompleteAnimation(); }

    void OnBadgeClick();

private:
    Ref<NimbraPassEvent> Pass();
    bool IsStoryOrOrbPending(const NimbraPassEvent& pass);
    void UpdateMode();
    void SetChallengeScore(const Ref<NimbraPassEvent>& pass);
    void SetNotifications(const Ref<NimbraPassEvent>& pass);
    void ShowDoublerIfPossible();
    Routine ShowDoublerTutorial();
    void OnOrbReveal(contracts::OrbRevealSignal& reveal);
    Task<> FollowOrbAsync(contracts::OrbRevealSignal reveal);
    Ref<Entity> FindOwnPopup(const Ref<NimbraPassEvent>& pass);

    Ref<Entity> m_progressContainer, m_tierIndicator, m_storyBeatContainer;
    Ref<NimbraPassBannerProgressBar> m_progressBar;
    Ref<Entity> m_challengeContainer, m_challengeOfflineIcon;
    Ref<Entity> m_notificationBlip;
    Ref<RichText> m_notificationCounterText;
    Ref<DoublerTokenControl> m_doubler;
    Ref<Entity> m_doublerTutorial;

    std::string m_eventId;
    int m_shownScore = 0;
    bool m_challengeModeActive = false, m_storyBeatUnclaimed = false, m_orbRevealInProgress = false;

    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IPopupService> m_popupService;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<orbroom::IOrbRoomDataProvider> m_orbRoom{Optional};
};

class NimbraPassBannerLocked : public PassBannerLocked, public INimbraPassBanner {
public:
    void Setup(const Ref<NimbraPassEvent>& pass) override;

    Ref<Entity> SceneObject() override { return Owner(); }

private:
    Inject<NimbraPassDataProvider> m_dataProvider;
};

}  // namespace nimbrapass
}  // namespace game::events
