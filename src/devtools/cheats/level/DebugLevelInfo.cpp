/*
 * Shows two debug texts while a level is present: one identifies the level and the build, the
 * other tells how its goals stand. Signals drive both: the start of a level fills them, the
 * loading of the meta scene hides them, and changes of moves or difficulty refresh the goal text
 * alone. Nothing is polled, so a text stays as it is until the next signal or a direct call of an
 * update method.
 */
#include "devtools/cheats/level/DebugLevelInfo.h"

#include <fmt/format.h>

#include "core/level/analytics/SingleLevelProgressionStatistics.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "platform/recommendation/MachineLearning.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/difficulty/CoreModifiersManager.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {

using parameters::BuildConfig;

void DebugLevelInfo::OnStart() {
    SceneBehaviour::OnStart();
    using Self = DebugLevelInfo;
    Signals::Connect<contracts::BeforeStartLevelEvent>(this, &Self::OnLevelStart);
    Signals::Connect<contracts::LoadMetaSceneEvent>(this, &Self::OnLevelEnd);
    Signals::Connect<contracts::MovesThresholdReachedEvent>(this, &Self::OnMovesThresholdReached);
    Signals::Connect<difficulty::CoreModifiersUpdatedSignal>(this, &Self::UpdateLevelProgressText);
    // Hiding comes first, because the update methods may return early and leave the texts as they
    // are. Without a level, both then stay hidden.
    OnLevelEnd();
    OnLevelStart();  // The level may have started before the controls were there.
}

void DebugLevelInfo::OnLevelStart() {
    UpdateLevelInfoText();
    UpdateLevelProgressText();
}

void DebugLevelInfo::OnLevelEnd() {
    m_levelInfoText->SetEnabled(false);
    m_levelProgressText->SetEnabled(false);
}

void DebugLevelInfo::OnMovesThresholdReached() {
    // Reading the statistics a frame later keeps the text independent of the order in which the
    // receivers of this signal run.
    runtime::SceneBehaviourExt::DoNextFrame(this, {this, &DebugLevelInfo::UpdateLevelProgressText});
}

void DebugLevelInfo::UpdateLevelInfoText() {
    if (!Scenes::Find<level::TevikLevel>()) return;
    auto rule = m_machineLearning->GetCurrentRuleRecommendationLabel();
    m_levelInfoText->SetEnabled(true);
    m_levelInfoText->SetText(fmt::format(
        "Tag: {}\nPath: {}\nLevelNumber: {}   Version: {}.{}\nML Rule: {}", m_coreManager->GetCurrentLevelTagDebug(),
        m_analytics->GetLastLoadedLevelPath(), m_coreManager->LastLoadedLevelNumber(), BuildConfig::BuildVersion(),
        BuildConfig::GitRevision, rule.empty() ? "NONE" : rule));
}

void DebugLevelInfo::UpdateLevelProgressText() {
    auto level = Scenes::Find<level::TevikLevel>();
    if (!level || !level->LevelGoals()->CompletionStats()) return;  // They are there when the level has started.
    // The preference is read at each update, so a switch takes effect with the next signal or
    // call.
    bool isEnabled = m_userPrefs->GetBool(DEBUG_LEVEL_PROGRESS_INFO_ENABLED);
    m_levelProgressText->SetEnabled(isEnabled);
    m_levelProgressText->SetText(isEnabled ? level->LevelGoals()->CompletionStats()->GetLevelDebugInfo() : "");
}

COMPONENT(DebugLevelInfo);

}  // namespace game::devtools
