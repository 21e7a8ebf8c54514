// Levels earn no event tokens.
#include "foundation/records/Tokens.h"
#include "shared/contracts/IEventTokens.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class EventTokens : public Object, public IEventTokenRewardHandler, public IEventTokenInfoProvider {
public:
    void SendLevelCompleteTokenRewardsAnalytics() override {}

    int GetLevelTokensForDifficulty(const Ref<events::Event>&, int, bool) override { return 1; }

    Tokens GetTokenEarnedData(const Ref<IPlayerStatistics>&) override { return {}; }

    Tokens GetTokenPreLevelData(bool, int) override { return {}; }

    Tokens GetTokenLossAversionData(const Ref<IPlayerStatistics>&) override { return {}; }

protected:
    void AddTokenRewardsTo(TypeKey, int, const std::string&) override {}

    bool HasActiveEventOf(TypeKey) override { return false; }
};

void InstallEventTokens(Container& c) { c.Single<EventTokens, IEventTokenRewardHandler, IEventTokenInfoProvider>(); }

STAND_IN(InstallEventTokens);

}  // namespace
}  // namespace game::standins
