// No river rush runs.
#include "shared/contracts/ICoreEvents.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class ReverOzuz : public Object, public IReverOzuzCoreEvent {
public:
    void SendEventActionAnalytics(const std::string&, const std::string&, int) override {}

    void FailEventRound() override {}

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }
};

void Install(Container& c) { c.Single<ReverOzuz, IReverOzuzCoreEvent>(); }

STAND_IN(Install);

}  // namespace
}  // namespace game::standins
