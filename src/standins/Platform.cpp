// Nothing asks the player for permission or for an opinion.
#include "shared/contracts/IPlatformServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Platform : public Object, public IServicePaymentActProvider, public ISeamlessSurveyController {
public:
    bool IsServicePaymentActEnabled() override { return false; }

    void ShowCoinBalancePopup(const std::string&) override {}

    bool TryToShowSurveyForPlacement(records::SurveyPlacement) override { return false; }
};

void InstallPlatform(Container& c) { c.Single<Platform, IServicePaymentActProvider, ISeamlessSurveyController>(); }

STAND_IN(InstallPlatform);

}  // namespace
}  // namespace game::standins
