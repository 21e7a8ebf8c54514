/*
 * Follows the total of moves with a counter that runs behind it. Events and SetTargetMovesAmount
 * only set the target, and OnUpdate brings the shown number closer by one step at a time.
 * UpdateMovesAmount is the one place that changes the shown number, along with its colour and
 * clip.
 */
#include "core/hud/widgets/MovesInfo.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

using contracts::MoveCountEvent;

void MovesInfo::Describe(Fields& f) {
    f("m_highlightLimit", m_highlightLimit)("m_highlightColor", m_highlightColor);
    f("m_highlightScale", m_highlightScale)("m_highlightInRewardLevels", m_highlightInRewardLevels);
    f("m_clips", m_clips);
}

void MovesInfo::OnAwake() {
    SceneBehaviour::OnAwake();
    m_text = Find<RichText>();
}

void MovesInfo::OnEnabled() {
    Signals::Connect<MoveCountEvent>(this, &MovesInfo::OnMovesChanged);
    RegisterUpdate();
    // Makes IsRewardLevel ask the core manager again, as its answer is cached.
    m_isRewardLevel.reset();
    FirstPlusMovesFlyerSpawned = false;
}

void MovesInfo::OnDisabled() {
    Signals::Disconnect<MoveCountEvent>(this, &MovesInfo::OnMovesChanged);
    UnregisterUpdate();
}

void MovesInfo::OnMovesChanged(MoveCountEvent& data) {
    if (data.Type != records::MoveEventType::Total) return;
    m_target = data.Moves;
    // The first total is shown at once instead of being counted up from 0. The exchange stands
    // first so that the flag is cleared in any case.
    if (std::exchange(m_firstUpdate, false) || data.InstantUpdateUI) UpdateMovesAmount(m_target);
    // A single step waits the full interval from this event on.
    if (std::abs(m_shown - m_target) == 1) m_lastTimeUpdatedMoves = Time::Real();
}

void MovesInfo::OnUpdate() {
    constexpr double STEP = 0.1;  // In real seconds.
    // From 10 to 7 the counter shows 9, 8 and 7, more than 0.1 seconds apart. The pulse rests
    // during the wait, too.
    if (Time::Real() <= m_lastTimeUpdatedMoves + STEP) return;
    if (m_target < m_shown) {
        UpdateMovesAmount(m_shown - 1);
    } else if (m_target > m_shown) {
        UpdateMovesAmount(m_shown + 1);
        audio::Core::PostEvent("ui/ui_moves_add");
    }
    Pulse();
}

void MovesInfo::UpdateMovesAmount(int moves) {
    int before = std::exchange(m_shown, std::max(moves, 0));
    m_text->SetText(std::to_string(m_shown));
    m_lastTimeUpdatedMoves = Time::Real();
    m_text->SetTint(m_shown <= m_highlightLimit ? m_highlightColor : Color(1, 1, 1, 1));
    // Pulse stops above the limit and would leave the scale wherever the wave was.
    if (m_shown > m_highlightLimit) Owner()->SetLocalScale(1);
    if (m_clips && m_shown != before) m_clips->Play("Bump");
}

void MovesInfo::Pulse() {
    if (m_shown > m_highlightLimit || (IsRewardLevel() && !m_highlightInRewardLevels)) return;
    // One wave takes 2 seconds. A highlight scale of 1.15 swings between 0.85 and 1.15.
    auto wave = static_cast<float>(std::sin(Time::Real() * std::numbers::pi));
    Owner()->SetLocalScale(1 + wave * (m_highlightScale - 1));
}

bool MovesInfo::IsRewardLevel() {
    if (!m_isRewardLevel) m_isRewardLevel = m_coreManager && m_coreManager->IsRewardLevel();
    return *m_isRewardLevel;
}

COMPONENT(MovesInfo);

}  // namespace game::hud
