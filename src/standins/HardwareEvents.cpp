// The device's notices, as the engine gives them to components.
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "foundation/signals/Reactive.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

struct Notices {
    signals::ReactiveActionEvent<> back, quit;
    signals::ReactiveActionEvent<bool> pause, focus;
};

class NoticeListener : public Component {
public:
    void OnFrame() override {
        if (Input::WasBackReleased()) notices->back.Invoke();
    }

    void OnApplicationPause(bool paused) override { notices->pause.Invoke(paused); }

    void OnApplicationFocus(bool focused) override { notices->focus.Invoke(focused); }

    void OnApplicationQuit() override { notices->quit.Invoke(); }

    Ref<Notices> notices = New<Notices>();
};

class HardwareEvents : public Object, public contracts::IHardwareEventsObservable {
public:
    HardwareEvents() {
        auto listener = Entity::Make("HardwareEvents");
        Scenes::Keep(listener);
        listener->Add<NoticeListener>()->notices = m_notices;
    }

    Ref<signals::IObservableFromEvent<>> OnBackButtonClick() override { return m_notices->back.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppPause() override { return m_notices->pause.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppFocus() override { return m_notices->focus.AsObservable(); }

    Ref<signals::IObservableFromEvent<>> OnAppQuit() override { return m_notices->quit.AsObservable(); }

private:
    Ref<Notices> m_notices = New<Notices>();
};

void InstallHardwareEvents(Container& c) { c.Single<HardwareEvents, contracts::IHardwareEventsObservable>(); }

STAND_IN(InstallHardwareEvents);

}  // namespace
}  // namespace game::standins
