#include "core/hud/widgets/FirstTryMoveInfo.h"

#include "core/level/facade/CoreManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::hud {

using LevelLoadingCompleted = contracts::CoreSignals::LevelLoadingCompleted;

void FirstTryMoveInfo::Describe(Fields& f) {
    f("m_regularBorder", m_regularBorder)("m_firstTryBorder", m_firstTryBorder)("m_movesText", m_movesText);
}

void FirstTryMoveInfo::OnAwake() {
    SceneBehaviour::OnAwake();
    Signals::Connect<LevelLoadingCompleted>(this, &FirstTryMoveInfo::SetupMoveBadge);
}

void FirstTryMoveInfo::OnDestroyed() {
    Signals::Disconnect<LevelLoadingCompleted>(this, &FirstTryMoveInfo::SetupMoveBadge);
    SceneBehaviour::OnDestroyed();
}

int FirstTryMoveInfo::Difficulty() const {
    auto level = m_coreManager ? m_coreManager->TevikLevelInstance() : nullptr;
    auto label = level && level->LevelGoals() ? level->LevelGoals()->Data()->DifficultyLabel
                                              : records::DifficultyLabelType::Normal;
    return label == records::DifficultyLabelType::Tutorial ? 0 : static_cast<int>(label);
}

bool FirstTryMoveInfo::BringsTokens() const {
    return m_playerStatistics && m_coreManager && m_gameParametersBase && m_eventTokenInfoProvider &&
           m_playerStatistics->IsFirstTryAttempt(m_coreManager->CurrentLevelNumber(), /*zeroBased=*/true) &&
           m_gameParametersBase->Data()->firstTryBonusEnabled &&
           !m_eventTokenInfoProvider->GetTokenPreLevelData(/*firstAttempt=*/true, 0).empty();
}

static void Show(Image& badge, const std::vector<Ref<Sprite>>& borders, int difficulty) {
    if (!borders.empty()) badge.SetSprite(borders[std::min(static_cast<std::size_t>(difficulty), borders.size() - 1)]);
}

void FirstTryMoveInfo::SetupMoveBadge() {
    auto badge = Find<Image>();
    Show(*badge, m_regularBorder, Difficulty());
    if (!BringsTokens()) return;
    Show(*badge, m_firstTryBorder, Difficulty());
    if (std::exchange(m_isLarger, true)) return;
    constexpr float LOWER = 10, TEXT_HIGHER = 8, TEXT_SIZE = 90;
    auto& rect = Owner()->Rect();
    rect.SetOffsets(rect.OffsetMin() - Vec2(0, LOWER), rect.OffsetMax());
    m_movesText->SetSize(TEXT_SIZE);
    auto& text = m_movesText->Owner()->Rect();
    text.SetAnchoredPosition(text.AnchoredPosition() + Vec2(0, TEXT_HIGHER));
}

COMPONENT(FirstTryMoveInfo);

}  // namespace game::hud
