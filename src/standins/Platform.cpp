// Nothing asks the player for an opinion.
#include "shared/contracts/IPlatformServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Platform : public Object, public ISeamlessSurveyController {
public:
    bool TryToShowSurveyForPlacement(records::SurveyPlacement) override { return false; }
};

void InstallPlatform(Container& c) { c.Single<Platform, ISeamlessSurveyController>(); }

STAND_IN(InstallPlatform);

}  // namespace
}  // namespace game::standins
