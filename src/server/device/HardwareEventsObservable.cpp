// Turns the device's back key, pause, focus and quit into events that services can observe.
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/data/InputBridge.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IHardwareEventsObservable.h"

namespace game::server {
namespace {

struct DeviceEvents {
    signals::ReactiveActionEvent<> back, quit;
    signals::ReactiveActionEvent<bool> pause, focus;
};

// The engine tells only components about the device.
class DeviceListener : public Component {
public:
    void OnFrame() override {
        if (data::InputBridge::EscapeKeyUp()) events->back.Invoke();
    }

    void OnApplicationPause(bool paused) override { events->pause.Invoke(paused); }

    void OnApplicationFocus(bool focused) override { events->focus.Invoke(focused); }

    void OnApplicationQuit() override { events->quit.Invoke(); }

    Ref<DeviceEvents> events = New<DeviceEvents>();
};

class HardwareEventsObservable : public Object, public contracts::IHardwareEventsObservable {
public:
    HardwareEventsObservable() {
        auto listener = Entity::Make("HardwareEvents");
        Scenes::Keep(listener);
        m_events = listener->Add<DeviceListener>()->events;
    }

    Ref<signals::IObservableFromEvent<>> OnBackButtonClick() override { return m_events->back.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppPause() override { return m_events->pause.AsObservable(); }

    Ref<signals::IObservableFromEvent<bool>> OnAppFocus() override { return m_events->focus.AsObservable(); }

    Ref<signals::IObservableFromEvent<>> OnAppQuit() override { return m_events->quit.AsObservable(); }

private:
    Ref<DeviceEvents> m_events;
};

void InstallHardwareEvents(Container& c) { c.Single<HardwareEventsObservable, contracts::IHardwareEventsObservable>(); }

INSTALLER("App", InstallHardwareEvents);

}  // namespace
}  // namespace game::server
