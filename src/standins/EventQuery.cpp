// No live event runs.
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class EventQuery : public Object, public IEventQuery {
public:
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

protected:
    AnyRef FindEventById(EventClass, const std::string&) override { return {}; }

    AnyRef FindActiveEvent(EventClass, std::optional<records::EventType>) override { return {}; }

    AnyRef FindCurrentEvent(EventClass, bool) override { return {}; }

    Ref<IEvent> FindEndedOrCurrentEvent(EventClass) override { return nullptr; }

    AnyRef FindFirstEvent(EventClass) override { return {}; }
};

void InstallEventQuery(Container& c) { c.Single<EventQuery, IEventQuery>(); }

STAND_IN(InstallEventQuery);

}  // namespace
}  // namespace game::standins
