/*
 * Shows one goal as a picture with either the missing amount or a check mark. Init fills the
 * counter and places it; later changes come through UpdateGoalInfo, which decides whether the goal
 * is done and leaves text, check mark and clip to Show.
 */
#include "core/hud/widgets/LevelGoalItem.h"

#include "core/level/format/LevelGoalsDataRuntime.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"

namespace game::hud {

using records::GoalType;

void LevelGoalItem::Describe(Fields& f) {
    f("m_text", m_text)("m_checkmark", m_checkmark)("m_image", m_image)("m_clips", m_clips);
    f("mapping", m_mapping)("equalityMapping", m_equalityMapping);
}

void LevelGoalItem::OnDestroyed() {
    // Set before the base class cleans up, so that a late update can't activate the entity again.
    m_beingDestroyed = true;
    SceneBehaviour::OnDestroyed();
}

void LevelGoalItem::Init(const Goal& goal, float position) {
    UpdateGoalInfo(goal);
    ManuallySetSprite(GetGoalSprite(goal));
    Owner()->Rect().SetAnchoredPosition({position, 0});
    // UpdateGoalInfo activates the counter only for amounts above 0, so the others depend on this
    // line.
    Owner()->SetActive(true);
    m_checkmark->Owner()->SetActive(false);
}

void LevelGoalItem::UpdateGoalInfo(const Goal& newGoal) {
    if (!Owner()->IsActive() && newGoal->Amount > 0 && !m_beingDestroyed) Owner()->SetActive(true);
    // A reward goal is never done: at 0 it shows "0" and no check mark.
    bool isDone = newGoal->Amount < 1 && newGoal->Type != GoalType::Reward;
    Show(isDone ? "" : std::to_string(newGoal->Amount), isDone);
}

void LevelGoalItem::Show(const std::string& amount, bool isDone) {
    // Compared before the text is replaced. From 5 to 4 plays "Bump", from 1 to 0 plays "Done",
    // and a repeated 4 plays nothing.
    bool changed = amount != m_text->Text();
    m_text->SetText(amount);
    m_checkmark->Owner()->SetActive(isDone);
    if (changed && m_clips && m_clips->IsActiveAndEnabled()) m_clips->Play(isDone ? "Done" : "Bump");
}

Ref<Sprite> LevelGoalItem::GetGoalSprite(const Goal& goal) const {
    if (goal->Target != records::LevelGoalsData::GoalTarget::Matchable) {
        // The mapping replaces the guid by the first of its equals, so that they share one sprite.
        // Without a mapping the goal's own guid is used.
        auto guid =
            m_equalityMapping ? m_equalityMapping->GetEqualObjectsListFirst(goal->TargetGuid) : goal->TargetGuid;
        return m_mapping->GetGoalSprite(guid, goal->TargetId, 1);
    }
    return goal->Type == GoalType::Rescue ? m_mapping->GenericMatchableSprite()
                                          : m_mapping->GetMatchableSprite(goal->TargetId, /*magic=*/false);
}

void LevelGoalItem::ManuallySetSprite(const Ref<Sprite>& sprite) { m_image->SetSprite(sprite); }

void LevelGoalItem::AddTouchCallback(Action<> callback) {
    auto button = Owner()->FindOrAdd<Button>();
    // The button gets one listener, with the first callback. Another one for each callback would
    // run all of them several times per tap.
    if (m_touchCallback.Empty()) button->OnClick().Add([this] { m_touchCallback(); });
    m_touchCallback.Add(std::move(callback));
}

COMPONENT(LevelGoalItem);

}  // namespace game::hud
