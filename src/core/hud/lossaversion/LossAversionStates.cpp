#include "core/hud/lossaversion/LossAversionStates.h"

#include "engine/core/Game.h"
#include "foundation/records/Display.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::hud {

bool LossAversionStateBase::IsFirstTryAttempt() const {
    return m_playerStatistics->IsFirstTryAttempt(m_coreManager->CurrentLevelNumber(), /*zeroBased=*/false);
}

bool LossAversionStateBase::HasFirstTryBonus() const {
    return IsFirstTryAttempt() && m_gameParameters->Data()->firstTryBonusEnabled;
}

bool LossAversionStateBase::NeedsShowingEventProgress(int lossAversionShownAmount,
                                                      const EventsShown& eventsShown) const {
    return lossAversionShownAmount < MaxScreens &&
           m_lossAversionChecker->CheckForLossAversion(m_playerStatistics, eventsShown);
}

bool LossAversionStateFirstAttempt::CanBeShown() {
    return !m_lossAversionChecker->GetFirstAttemptLossAversion(m_playerStatistics).empty();
}

bool LossAversionStateEventReward::CanBeShown() {
    return !m_lossAversionChecker->GetRewardLossAversion(m_playerStatistics).empty();
}

bool LossAversionStateEventReward::NeedToShowFirstTry(int lossAversionShownAmount, const EventsShown& eventsShown) {
    return NeedsShowingEventProgress(lossAversionShownAmount, eventsShown) && HasFirstTryBonus();
}

bool LossAversionStateEventProgress::CanBeShown() {
    return m_lossAversionChecker->CheckForLossAversion(m_playerStatistics, *m_eventsShown);
}

bool LossAversionStateMultiToken::CanBeShown() {
    return m_gameParameters->Data()->MultiTokenLossAversionEnabled &&
           !m_tokenInfoProvider->GetTokenLossAversionData(m_playerStatistics).empty();
}

static void InstallLossAversionStates(Container& c) {
    using State = records::LossAversionState;
    assets::InjectionIndexedFactory<State, contracts::IState> states(c);
    states.BindFor<LossAversionStateNone>(State::None).FromNew();
    states.BindFor<LossAversionStateOutOfMoves>(State::OutOfMoves).FromNew();
    states.BindFor<LossAversionStateExitLevel>(State::ExitLevel).FromNew();
    states.BindFor<LossAversionStateFirstAttempt>(State::FirstAttempt).FromNew();
    states.BindFor<LossAversionStateEventReward>(State::EventReward).FromNew();
    states.BindFor<LossAversionStateEventProgress>(State::EventProgress).FromNew();
    states.BindFor<LossAversionStateMultiToken>(State::MultiToken).FromNew();
    states.BindFor<LossAversionStateEnd>(State::End).FromNew();
    states.BindIndexedDictionary();
    states.BindFinalFactory();
}

INSTALLER("App", InstallLossAversionStates);

}  // namespace game::hud
