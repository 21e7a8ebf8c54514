#include "events/tokens/PassRules.h"

#include "foundation/records/enums/LevelEnums.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventTokens.h"

namespace game::events {

int PassRules::Points(const Ref<Event>& ev, const Stats&) {
    int difficulty = m_coreManager->IsTevikLevelLoaded() ? Bits(m_coreManager->CurrentDifficultyLabel()) : 0;
    bool isFirstAttempt = m_coreManager->GetLastCompletedLevelAttemptCount() < 2;
    return m_tokenRewardHandler->GetLevelTokensForDifficulty(ev, difficulty, isFirstAttempt);
}

// A doubler that runs out during a level still doubles what the level brings.
int PassRules::PointsFactor(const Event&, bool atEndOfLevel) {
    bool isDoubled = m_passDoublerService->IsDoublerEnabled() ||
                     (atEndOfLevel && m_passDoublerService->WasDoublerEnabledAtLevelStart());
    return isDoubled ? 2 : 1;
}

}  // namespace game::events
