// No heist runs.
#include "shared/contracts/ICoreEvents.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class NimbraHeist : public Object, public INimbraHeistCoreEvent {
public:
    void SaveCrossroadChoice(int) override {}

    void SetLastShownDetails(const std::string&) override {}

    void ClearStateAfterFailure(const std::string&) override {}

    bool ShouldShowLossAversion() override { return false; }

    void SendRoundEndAnalytics(const std::string&) override {}

    void FailSafeCrossroads(const Ref<IEvent>&, const Ref<events::NimbraHeistEventState>&, bool) override {}

    Ref<events::CoreEventState> GetEventState(const std::string&) override { return nullptr; }

    void SendEventActionAnalytics(const std::string&, const std::string&) override {}
};

void Install(Container& c) { c.Single<NimbraHeist, INimbraHeistCoreEvent>(); }

STAND_IN(Install);

}  // namespace
}  // namespace game::standins
