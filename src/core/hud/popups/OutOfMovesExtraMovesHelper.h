// How many extra moves are offered to a player without any: more after each failure, where the parameters say so.
#pragma once
#include "shared/contracts/IInventory.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::hud {

struct OutOfMovesExtraMovesHelper {
    using AttemptsSettings = parameters::ConsecutiveAttemptsProgressionConfig;
    static constexpr int DefaultFallbackMaxExtraMoves = 100;

    static bool PlayerMeetsPlusXMoveCriteria(const AttemptsSettings& settings, contracts::ICoreProgress& progress,
                                             int attemptsFailed, bool plusXMovesAllowed) {
        return plusXMovesAllowed && settings.Enabled && attemptsFailed >= settings.RequiredFailureCount &&
               progress.PlayerLevel() >= settings.RequiredPlayerLevel &&
               progress.CurrentSagaLevel() >= settings.RequiredSagaLevel;
    }

    static int AdditionalPlusXMovesToGive(int attemptsFailed, const AttemptsSettings& settings) {
        return settings.IncreaseInExtraMovesPerAttempt * (attemptsFailed - settings.RequiredFailureCount + 1);
    }

    static bool PlayerSeesPlusXMovesFirstTimeThisLevel(int attemptsFailed, const AttemptsSettings& settings) {
        return AdditionalPlusXMovesToGive(attemptsFailed, settings) == settings.IncreaseInExtraMovesPerAttempt;
    }

    static int TotalPlusMovesToGive(int attemptsFailed, const parameters::OutOfMovesProgressionParameters& parameters,
                                    contracts::ICoreProgress& progress, int basicMoveAmount, bool plusXMovesAllowed) {
        auto& settings = parameters.ConsecutiveAttemptsProgression;
        if (!PlayerMeetsPlusXMoveCriteria(settings, progress, attemptsFailed, plusXMovesAllowed))
            return basicMoveAmount;
        int most = settings.MaximumExtraMoves >= 1 ? settings.MaximumExtraMoves : DefaultFallbackMaxExtraMoves;
        return std::min(basicMoveAmount + AdditionalPlusXMovesToGive(attemptsFailed, settings),
                        std::max(most, basicMoveAmount));
    }
};

}  // namespace game::hud
