/*
 * Shows up to four unfinished goals as counters and picks the message that goes with them. OnStart
 * judges the closeness from all goals, finished ones included, and then passes only the open ones
 * to Show. Without a level or its progress nothing is changed.
 */
#include "core/hud/widgets/OpenGoals.h"

#include <numeric>

#include "core/hud/widgets/LevelGoalItem.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::hud {

void OpenGoals::Describe(Fields& f) { f("goal", m_goal)("message", m_message)("messageWhenFar", m_messageWhenFar); }

void OpenGoals::OnStart() {
    auto level = m_coreManager->TevikLevelInstance();
    if (!level || !level->LevelGoals()->Progress()) return;
    auto& goals = level->LevelGoals()->Progress()->Goals();
    // Players who are close keep the message that is already set.
    if (!IsCloseToWinning(goals)) m_message->SetKey(m_messageWhenFar);
    Goals open;
    std::ranges::copy_if(goals, std::back_inserter(open), [](auto& goal) { return goal->Amount > 0; });
    Show(open);
}

bool OpenGoals::IsCloseToWinning(const Goals& goals) {
    constexpr int FEW = 4;
    int missing = 0, all = 0;
    for (auto& goal : goals) {
        missing += std::max(goal->Amount, 0);
        all += goal->OriginalAmount;
    }
    // A quarter or less missing is close: 25 of 100. Up to 4 pieces may also be half of the total:
    // 4 of 8 is close, 4 of 6 is not.
    return missing * 4 <= all || (missing <= FEW && missing * 2 <= all);
}

// One goal is large, two stand side by side, and more form two rows.
void OpenGoals::Show(const Goals& goals) {
    constexpr float SCALES[] = {1.35f, 1.08f, 0.9f, 0.9f};
    constexpr Vec2 CELL{134, 164};
    std::size_t count = std::min(goals.size(), std::size(SCALES));
    for (std::size_t i = 0; i < count; ++i) {
        auto counter = Instantiate(m_goal, Owner());
        counter->Find<LevelGoalItem>()->Init(goals[i], 0);
        // With three goals, the first two stand at x -67 and 67, y 82, and the third is alone in
        // its row at x 0, y -82.
        std::size_t row = i / 2, inRow = std::min<std::size_t>(count - row * 2, 2);
        float x = static_cast<float>(i % 2) - static_cast<float>(inRow - 1) / 2,
              y = count > 2 ? 0.5f - static_cast<float>(row) : 0;
        counter->Rect().SetAnchoredPosition({x * CELL.x, y * CELL.y});
        counter->SetLocalScale(SCALES[count - 1]);
    }
}

COMPONENT(OpenGoals);

}  // namespace game::hud
