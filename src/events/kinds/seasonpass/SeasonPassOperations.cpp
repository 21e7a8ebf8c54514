#include "events/kinds/seasonpass/SeasonPassOperations.h"

#include "server/queue/ClientOperations.h"

namespace game::events::seasonpass {

OPERATION(SeasonPassBankClaimRewardsOperation, "m_seasonPassBankClaimRewardsOperations");
OPERATION(SeasonPassUnlockOperation, "m_seasonPassUnlockOperations");

}  // namespace game::events::seasonpass
