// The maker's account has no windows yet, so every sign-in counts as dismissed.
#include "shared/contracts/ICorvaneAccount.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class NoCorvaneAccount : public Object, public ICorvaneAccount {
public:
    Task<CorvaneAccountResult> ShowAuthenticationViewAsync(Ref<osprin::Session>, StartingScreen, std::string,
                                                           CancelToken) override {
        return FromResult(CorvaneAccountResult());
    }

    Task<CorvaneAccountResult> ShowProfileAsync(const osprin::IdentitySessionParameters&, std::string,
                                                CancelToken) override {
        return FromResult(CorvaneAccountResult());
    }

    void ClearAccountTokens() override {}

    void EnableLogging(bool) override {}
};

void InstallCorvaneAccount(Container& c) { c.Single<NoCorvaneAccount, ICorvaneAccount>(); }

STAND_IN(InstallCorvaneAccount);

}  // namespace
}  // namespace game::standins
