// What shows that tokens are multiplied: the countdown of a pass's doubler, the banner for first attempts, and the
// badge of a special event.
#pragma once
#include "events/ui/EventBanner.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::ui {
class EventTokenIcon;
class MultiplierIcon;
}  // namespace game::ui

namespace game::events {

class DoublerTimerAnimation;
class DoublerTokenHandler;

class DoublerTokenControl : public ui::ModelControlBase<Event> {  // Its template is ui/events/DoublerTimer.
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;

    // Returns whether it is shown. The callback runs only when the countdown is seen for the first time.
    bool ShowDoublerTimerIfPossible(bool claimButtonActive, const Action<>& onAnimatedShow);
    void HideDoubler();

protected:
    void OnModelUpdate(const Ref<Event>&) override {}

private:
    void UpdateAsyncTimer(double timeLeft, const Action<>& onAnimatedShow);
    Task<> StartCountdownAsync(double timeLeft, CancelToken ct);
    void StopCountdown();

    Ref<DoublerTimerAnimation> m_doublerTimerAnimation;
    Ref<ui::TimerAsync> m_doublerTimerNew;
    Ref<Image> m_doublerTimerBG;
    Ref<Sprite> m_doublerTimerVipBG;
    Inject<DoublerTokenHandler> m_doublerTokenHandler;
    Inject<contracts::IPassDoublerService> m_passDoublerService;

    CancelSource m_timerCancellation;
    Ref<IDisposable> m_countdown;
};

class DoubleTokensEventBanner : public EventBanner {  // Its template is ui/events/DoubleTokensBanner.
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<events::Event>& ev, Location bannerLocation) override;
    bool CanShow(const Ref<events::Event>& ev, EventManager& eventManager, Location bannerLocation) override;

    Ref<events::Event> Event() override { return m_event; }

private:
    Ref<ui::EventTokenIcon> m_bonusTokenIconParent;
    Ref<ui::LocalizedRichText> m_bonusTokensTitleText, m_bonusTokensDescriptionText;
    Ref<events::Event> m_event;
};

class EventMultiplierTrigger : public Component {  // Shows the multiplier of the running special event on a badge.
public:
    void Describe(Fields& f) override;
    void OnStart() override;

private:
    Ref<ui::MultiplierIcon> m_multiplierIcon;
    Inject<EventManager> m_eventManager;
};

}  // namespace game::events
