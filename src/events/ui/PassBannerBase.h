// What the banners of both passes share: the countdown, the golden look, the rank in the challenge after the last tier,
// and the banner that makes players curious who are still below the pass's level.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::events {

class EventManager;
class MedalSpriteMapping;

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

class PassProgressBanner : public PassBannerBase {
public:
    void Describe(Fields& f) override;

protected:
    void ShowGoldenLook(bool isPurchased);   // A purchase since the last call adds a burst.
    void ShowRank(int score, int position);  // A position below 1 is none.

    Ref<Entity> m_flyersTarget;

private:
    Ref<Entity> m_vipBurstParticles;
    std::vector<Ref<Entity>> m_vipDecorations;
    Ref<RichText> m_scoreText, m_rankText;
    Ref<Image> m_rankImage;
    Ref<Sprite> m_defaultRankImage;
    Ref<MedalSpriteMapping> m_medalSpriteMapping;
    std::optional<bool> m_isGolden;
};

class PassBannerLocked : public PassBannerBase {  // Its template starts from ui/events/PassBannerLocked.
public:
    void Describe(Fields& f) override;

protected:
    void ShowLocked(const Ref<Event>& ev, bool isNew);  // A new one comes in with a burst.

private:
    Task<> PlayShowAnimation(CancelToken ct);

    Ref<ui::LocalizedRichText> m_bannerDescription;
    ui::LocalizationKey m_descriptionKey;  // Its argument "0" is the level at which the pass opens.
    Ref<ClipPlayer> m_showAnimation;
    Ref<ParticleSystem> m_burstParticle;
    float m_particleDelay = 0.18f;
};

}  // namespace game::events
