/*
 * Writes the active level's text into the label once, at the start; without a core manager or a
 * level source the label is left empty.
 */
#include "core/hud/widgets/LevelNumberIndicator.h"

#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "shared/contracts/IGameMode.h"

namespace game::hud {

void LevelNumberIndicator::Describe(Fields& f) { f("m_levelNumberText", m_levelNumberText); }

void LevelNumberIndicator::OnStart() {
    auto source = m_coreManager ? m_coreManager->ActiveLevelSource() : nullptr;
    m_levelNumberText->SetText(source ? source->GetHudLevelText() : "");
}

COMPONENT(LevelNumberIndicator);

}  // namespace game::hud
