/*
 * Tells which game mode is active and which rules apply, with a default of Saga or NimbraPeak
 * while none is set. SetActiveMode and ResetActiveMode change that state and announce it by
 * signal. The default is worked out on each call, so joining or leaving the event can change the
 * answer without a signal from here.
 */
#include "shared/difficulty/GameModeService.h"

#include "engine/core/Game.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::difficulty {

using records::GameModeRules;
using records::LevelType;

LevelType GameModeService::ActiveMode() { return m_activeMode ? *m_activeMode : DefaultLaunchMode(); }

LevelType GameModeService::DefaultLaunchMode() {
    return m_nimbraPeakManager->IsParticipatingInEvent() ? LevelType::NimbraPeak : LevelType::Saga;
}

LevelType GameModeService::AnalyticsMode() {
    if (m_activeMode) return *m_activeMode;
    // Saga and NimbraPeak do not count as special, since DefaultLaunchMode chooses between them: a
    // player who last touched Saga but takes part in the event is reported under NimbraPeak.
    bool special = m_lastInteractedMode && m_lastInteractedMode != LevelType::Saga &&
                   m_lastInteractedMode != LevelType::NimbraPeak;
    return special ? *m_lastInteractedMode : DefaultLaunchMode();
}

const GameModeRules& GameModeService::RulesFor(LevelType mode) {
    auto changed = m_rulesOverrides.find(mode);
    return changed == m_rulesOverrides.end() ? records::GameModeRulesTable::For(mode) : changed->second;
}

void GameModeService::SetRulesOverride(const GameModeRules& rules) {
    m_rulesOverrides.insert_or_assign(rules.Mode, rules);
}

bool GameModeService::AffectsOtherEvents() {
    // Falls back to Saga and not to ActiveMode, which could be NimbraPeak during the event.
    return RulesFor(m_activeMode.value_or(LevelType::Saga)).AffectsOtherEvents;
}

void GameModeService::SetActiveMode(LevelType mode) {
    // Recorded before the early return, so launching the active mode again still replaces an
    // interaction marked in between.
    m_lastLaunchedMode = m_lastInteractedMode = mode;
    if (m_activeMode == mode) return;
    m_activeMode = mode;
    TellActiveMode();
}

void GameModeService::ResetActiveMode() {
    if (!m_activeMode) return;
    m_activeMode.reset();
    TellActiveMode();
}

// Must follow the change of m_activeMode, because the signal carries the new state; after a reset
// that is the default mode and its rules.
void GameModeService::TellActiveMode() { Signals::Send(contracts::ActiveGameModeChangedSignal{ActiveMode(), Rules()}); }

std::string GameModeService::DescribeActiveMode() const { return m_activeMode ? ToString(*m_activeMode) : "none"; }

static void InstallGameModes(Container& c) {
    c.Single<GameModeService, contracts::IGameModeService, contracts::IGameModeWriter>();
}

INSTALLER("App", InstallGameModes);

}  // namespace game::difficulty
