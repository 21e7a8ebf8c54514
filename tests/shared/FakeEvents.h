// Live events for tests: one of each class that the test names.
//   events->running[&KeyName<events::SuperBombEvent>] = New<FakeEvent>("bomb");
#pragma once
#include <map>

#include "engine/core/Game.h"
#include "foundation/records/Items.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"

namespace game::contracts {

struct FakeEvent : Object, IEvent {
    std::string id, configuration;
    Json state;

    explicit FakeEvent(std::string id, std::string configuration = "")
        : id(std::move(id)), configuration(std::move(configuration)) {}

    std::string Id() const override { return id; }

    std::string Configuration() const override { return configuration; }

    void SetConfiguration(const std::string&) override {}

    std::string AssetBundle() const override { return ""; }

    std::string PlayerPrefsName() const override { return ""; }

    int Score() const override { return 0; }

    void SetScore(int) override {}

    int MovesLeftMax() const override { return 0; }

    int64_t End() const override { return 0; }

    void SetEnd(int64_t) override {}

    int RequiredPlayerLevel() const override { return 0; }

    int RequiredSagaLevel() const override { return 0; }

    records::EventType EventType() const override { return {}; }

    void SetEventType(records::EventType) override {}

    double GetTimeLeft(int64_t) const override { return 0; }

    void ClearState() override {}

    const Json& State() const override { return state; }

    std::optional<records::InventoryItemStacked> GetAvatarReward(
        Func<bool, const records::InventoryItemStacked&>) const override {
        return {};
    }

    int GetMaxScore() const override { return 0; }
};

struct FakeEventQuery : Object, IEventQuery {
    std::map<EventClass, Ref<IEvent>> running;

    AnyRef FindEventById(EventClass type, const std::string& id) override {
        for (auto& [eventClass, event] : running)
            if (event->Id() == id && (type == eventClass || type == &KeyName<IEvent>)) return event;
        return {};
    }

    Ref<IEvent> FindEndedOrCurrentEvent(EventClass type) override {
        auto found = running.find(type);
        return found == running.end() ? nullptr : found->second;
    }

    Ref<IEvent> GetActiveEvent(std::optional<records::EventType>) override { return nullptr; }

    bool IsParticipatingInAnyEvent() override { return false; }

    std::vector<Ref<events::Event>> GetAllParticipatingEvents(bool) override { return {}; }

    bool IsPartOfParticipatingEvents(const Ref<IEvent>&) override { return false; }

    bool IsConfigurationParticipating(const std::string&) override { return false; }

    bool HasEventStarted(const Ref<IEvent>&) override { return false; }

    bool HasEventEnded(const Ref<IEvent>&) override { return false; }

    bool IsWarmingUp(const Ref<IEvent>&) override { return false; }

    double GetTimeLeft(const Ref<IEvent>&) override { return 0; }

    bool HasEventInfoBeenShown(const Ref<IEvent>&) override { return false; }

    Ref<IEvent> GetNimbraPeakEventWithSpawnables() override { return nullptr; }

    std::vector<Ref<IEvent>> GetAllEventsWithMovesLeft() override { return {}; }

    AnyRef FindActiveEvent(EventClass, std::optional<records::EventType>) override { return {}; }

    AnyRef FindCurrentEvent(EventClass, bool) override { return {}; }

    AnyRef FindFirstEvent(EventClass) override { return {}; }
};

}  // namespace game::contracts
