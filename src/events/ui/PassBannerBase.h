// What the banners of both passes share: the countdown, and the banner that makes players curious who are still below
// the pass's level.
#pragma once
#include "foundation/records/LocalizationKey.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class ClipPlayer;
class ParticleSystem;
}  // namespace game

namespace game::ui {
class LocalizedRichText;
class TimerAsync;
}  // namespace game::ui

namespace game::events {

class Event;
class EventManager;

class PassBannerBase : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

protected:
    // Shows the time left from three days before the end on. When it has run out, the badges and banners are made anew.
    void SetAsyncTimer(const Ref<Event>& ev);

    Inject<EventManager> m_eventManager;

private:
    void OnTimerExpired();

    Ref<ui::TimerAsync> m_asyncTimer;
    Ref<Entity> m_timerContainer;
    Ref<IDisposable> m_timerSubscription;
    std::string m_timedId;  // The event of the timer.
};

class PassBannerLocked : public PassBannerBase {  // Its template starts from ui/events/PassBannerLocked.
public:
    void Describe(Fields& f) override;

protected:
    void ShowLocked(const Ref<Event>& ev, bool isNew);  // A new one comes in with a burst.

private:
    Task<> PlayShowAnimation(CancelToken ct);

    Ref<ui::LocalizedRichText> m_bannerDescription;
    records::LocalizationKey m_descriptionKey;  // Its argument "0" is the level at which the pass opens.
    Ref<ClipPlayer> m_showAnimation;
    Ref<ParticleSystem> m_burstParticle;
    float m_particleDelay = 0.18f;
};

}  // namespace game::events
