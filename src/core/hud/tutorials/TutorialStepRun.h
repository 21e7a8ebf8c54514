// TutorialStepRun: one scripted step while it is played. It lifts what the step is about, lets the one expected action
// through the overlay, and puts everything back afterwards.
#pragma once
#include "core/hud/tutorials/CustomisableTutorialPopup.h"
#include "engine/ui/Pointer.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class LevelObject;
}

namespace game::hud {

class TutorialHandler;

class TutorialStepRun : public Object {
public:
    using LevelObjects = std::vector<Ref<objects::LevelObject>>;

    TutorialStepRun(Ref<TutorialHandler> handler, TutorialStep step, Ref<CustomisableTutorialPopup> popup,
                    bool isShootingStarTutorial);

    void SetUp();  // A step that cannot be played, for instance because its target is gone, does not wait.
    void TearDown();

    bool IsWaiting() const { return m_waitForStep && m_popup && !m_popup->IsDissappearing(); }

    bool SkipsRestOfTutorial() const { return m_skipRestOfTutorial; }

    static bool IsClickAllowed(const Ref<objects::LevelObject>& target, const TutorialStep& step,
                               bool isShootingStarTutorial, const LevelObjects& highlightedObjects);

private:
    using Image = CustomisableTutorialPopup::Image;

    void WaitForAnyPress();
    void WaitForMatch();
    void WaitForBooster();
    void WaitForPowerUpButton();
    void WaitForPowerUpTarget();
    void WaitForFreeMoves();
    void TriggerSpawner();

    void LiftPowerUpTargets();
    void OnClickWhileAiming(const Ref<IPointerClick>& receiver, Pointer& pointer);
    void ShowPopup(Image image = Image::None);
    void Lift(const Ref<Entity>& object);
    void LiftListedObjects();
    void LiftAbovePopup(const Ref<Entity>& control);

    void Finish() { m_waitForStep = false; }

    bool ListsObjects() const { return m_step.HighlightMode == records::HighlightMode::ListOfObjects; }

    Ref<TutorialHandler> m_handler;
    Ref<level::TevikLevel> m_level;
    TutorialStep m_step;
    Ref<CustomisableTutorialPopup> m_popup;
    CustomisableTutorialPopup::StepView m_view;
    bool m_isShootingStarTutorial;

    bool m_waitForStep = true, m_skipRestOfTutorial = false;
    int m_movesLeft = 0;
    Ref<objects::LevelObject> m_target;
    LevelObjects m_liftedLevelObjects;
    std::vector<Ref<Entity>> m_lifted;
    std::vector<Ref<Component>> m_canvasOverrides;
};

}  // namespace game::hud
