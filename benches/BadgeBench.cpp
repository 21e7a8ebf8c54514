// An idle frame of the home screen with twelve badges of events may take twice as long as one with none.
#include "Compare.h"
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "events/MadeUpEvents.h"
#include "events/badges/EventBadge.h"
#include "events/framework/EventClass.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IInventory.h"

using namespace game;
using namespace game::events;

namespace {

constexpr float STEP = 1 / 60.0f;
constexpr std::array NAMES = {"Wager", "Rusk",   "Quillo", "Gusk",    "January",  "SoloRace",
                              "Slam",  "Jigsaw", "Baking", "Balloon", "SagaPath", "MiniGame"};
constexpr std::array LOOKS = {
    R"("BadgeTemplate":"ui/events/badges/CallToAction")", R"("BadgeTemplate":"ui/events/badges/Plain")",
    R"("BadgeTemplate":"ui/events/badges/Plain","BadgeAnimation":"ui/events/badges/Character")"};

class BadgedEvent : public Event {
public:
    bool ShowProgressRingInBadge() const override { return true; }
};

class BadgedManager : public EventManagerBase<BadgedEvent, CoreEventState> {
public:
    BadgedManager() : EventManagerBase("BadgedManager", records::EventType::Slam) {}

protected:
    bool IsEventJoined(const Event&) override { return true; }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

bool s_isInstalled = false;

void InstallBadged(Container& c) {
    if (s_isInstalled) c.Single<BadgedManager, EventKindManager>();
}

EVENT_CLASS(BadgedEvent);
EVENT_LIST(97, "badgedEvents", BadgedEvent);
INSTALLER("App", InstallBadged, 1097);

// In its last hour an event's countdown changes every second, which is the costly case.
Json MakeEvent(const std::string& name, const std::string& look) {
    AddConfiguration(R"({"IsSinglePlayer":true,"Name":")" + name + "\"," + look + "}");
    Json event = Json::Parse(R"({"eventType":"Slam","score":3,"position":7,"start":1})");
    event.Set("id", name);
    event.Set("configuration", name);
    event.Set("end", int64_t((Time::Utc() + 1800) * 1000));
    return event;
}

template <std::size_t BADGES> void IdleFrame(benchmark::State& s) {
    StaticReset::RunAll();
    ScratchFolder folder;
    App app;
    s_isInstalled = true;
    {
        root::Application application;
        Scenes::Services()->Resolve<contracts::ICoreProgress>()->SetCurrentLevelNumber(9);
        application.Play();
        while (Scenes::Active()->Name() != "DezeroRava") Frame::Run(STEP);
        app.Run(2);
        std::size_t others = Scenes::FindAll<EventBadge>().size();
        Json events = Json().MakeArray();
        for (std::size_t i = 0; i < BADGES; ++i) events.Add(MakeEvent(NAMES[i], LOOKS[i % LOOKS.size()]));
        EditPlayerStates([events](Json& state) { state.Set("badgedEvents", events); });
        Scenes::Services()->Resolve<EventManager>()->RefreshData({});
        for (int i = 0; i < 10; ++i) {
            ui::PopupHost::CloseAll();
            app.Run(1);
        }
        if (Scenes::FindAll<EventBadge>().size() != others + BADGES) s.SkipWithError("Badges are missing.");
        if (ui::PopupHost::AnyPopupVisible()) s.SkipWithError("A popup is open.");
        for (auto _ : s) Frame::Run(STEP);
    }
    s_isInstalled = false;
    StaticReset::RunAll();
}

const Compare s_badges("an idle home frame with full badge columns", &IdleFrame<NAMES.size()>, "one with none",
                       &IdleFrame<0>, /*rounds=*/600);

}  // namespace
