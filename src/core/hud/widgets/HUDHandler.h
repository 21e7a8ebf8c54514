// HUDHandler: the top of the screen of a level. It shows the goals, or in their place what the chosen power-up does.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::contracts {
struct TutorialActivatedEvent;
}  // namespace game::contracts

namespace game::level {
class CoreManager;
}

namespace game::hud {

class TutorialBanner;

class HUDHandler : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(State, Objective, TutorialComing, Tutorial, TutorialGoing)
    static inline const std::string BONUS_LEVEL_UI_APPLIED_EVENT = "BonusLevelSkinApplied";

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void OnUpdate() override;

    State CurrentState() const { return m_state; }

    void RefreshSkin();   // The level's difficulty decides.
    void EnableGoldUI();  // It is for bonus levels.
    // Offers the tutorial of the level's new mechanic once more. The button works once.
    void ShowMechanicTutorialButton(Action<> runTutorial);

private:
    void OnTutorialActivated(contracts::TutorialActivatedEvent& data);
    Routine RefreshSkinSoon();
    Routine ShowMechanicTutorialButtonWithDelay();
    // One panel comes down while the other leaves; true when it has arrived.
    bool Slide(const Ref<Entity>& coming, const Ref<Entity>& going);

    Ref<Entity> m_objectiveContainer, m_tutorialContainer;  // Both are at 0 while they are shown.
    float m_offset = 300;                                   // Hidden ones are this much higher.
    float m_moveDuration = 0.25f;                           // In seconds.
    Ref<TutorialBanner> m_tutorialBanner;
    Ref<Entity> m_mechanicTutorialButtonContainer;
    Ref<Image> m_levelObjectives;
    Ref<Material> m_goldUIOverrideMaterial;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_difficultySkinHandler;
    Inject<level::CoreManager> m_coreManager;
    State m_state = State::Objective;
    bool m_mechanicTutorialButtonVisible = false;
};

}  // namespace game::hud
