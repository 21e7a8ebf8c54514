// LevelGoalItem: the counter of one goal: what is asked for and how much of it is missing.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
struct SingleGoalRuntime;
}

namespace game::rules {
class GoalSpriteMapping;
class LevelElementEqualityMapping;
}  // namespace game::rules

namespace game::hud {

class LevelGoalItem : public runtime::SceneBehaviour {
public:
    using Goal = Ref<level::SingleGoalRuntime>;
    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void Init(const Goal& goal, float position);  // The position counts from the middle of the row.
    void UpdateGoalInfo(const Goal& newGoal);
    void ManuallySetSprite(const Ref<Sprite>& sprite);
    void AddTouchCallback(Action<> callback);

private:
    Ref<Sprite> GetGoalSprite(const Goal& goal) const;
    void Show(const std::string& amount, bool isDone);

    Ref<RichText> m_text;
    Ref<Image> m_checkmark, m_image;
    Ref<rules::GoalSpriteMapping> m_mapping;
    Ref<rules::LevelElementEqualityMapping> m_equalityMapping;
    Ref<ClipPlayer> m_clips;  // "Bump" when the amount changes, "Done" when none is missing any more
    bool m_beingDestroyed = false;
    Actions<> m_touchCallback;
};

}  // namespace game::hud
