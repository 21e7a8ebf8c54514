// Opens web addresses in the system's browser until the platform has a browser of its own.
#include "engine/app/Machine.h"
#include "shared/contracts/IBrowser.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class SystemBrowser : public Object, public contracts::IBrowser {
public:
    void Open(const std::string& url) override { Machine::OpenUrl(url); }
};

void InstallBrowser(Container& c) { c.Single<SystemBrowser, contracts::IBrowser>(); }

STAND_IN(InstallBrowser);

}  // namespace
}  // namespace game::standins
