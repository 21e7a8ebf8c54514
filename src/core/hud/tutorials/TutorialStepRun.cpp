#include "core/hud/tutorials/TutorialStepRun.h"

#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpButton.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/boosters/powerups/PowerUpTapArea.h"
#include "core/hud/tutorials/InputPassthrough.h"
#include "core/hud/tutorials/TutorialHandler.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Highlighting.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/ui/Canvas.h"

namespace game::hud {

using boosters::PowerUpButton;
using boosters::PowerUpTapArea;
using objects::TouchableObject;
using PowerUpItemID = records::InventoryEnums::PowerUpItemID;
using enum records::TutorialStepType;

static std::vector<Vec2> ScreenCentre() { return {Screen::Size() * 0.5f}; }

TutorialStepRun::TutorialStepRun(Ref<TutorialHandler> handler, TutorialStep step, Ref<CustomisableTutorialPopup> popup,
                                 bool isShootingStarTutorial)
    : m_handler(std::move(handler)),
      m_level(m_handler->TevikLevel()),
      m_step(std::move(step)),
      m_popup(std::move(popup)),
      m_isShootingStarTutorial(isShootingStarTutorial) {
    m_view.pointerTarget = m_step.PointerTargetSceneObjectScene.SceneObject();
    m_view.pointerTargetReferenceCamera = m_level->LevelCamera()->Camera();
}

void TutorialStepRun::SetUp() {
    m_level->LevelCamera()->HighlightCamera()->SetEnabled(true);
    switch (m_step.StepType) {
        case WaitForUserInput: return WaitForAnyPress();
        case MakeMatch:
        case CreateRusk:
        case CreateQuillo:
        case CreateGusk: return WaitForMatch();
        case ExplodeBooster: return WaitForBooster();
        case SelectPowerUp: return WaitForPowerUpButton();
        case TargetLevelObject: return WaitForPowerUpTarget();
        case FreeMove1:
        case FreeMove2:
        case FreeMove3: return WaitForFreeMoves();
        case records::TutorialStepType::TriggerSpawner: return TriggerSpawner();
        default: return Finish();
    }
}

void TutorialStepRun::TearDown() {
    for (auto& object : m_lifted)
        if (object) m_handler->RestoreOriginalLayer(object);
    if (m_step.StepType >= CreateRusk && m_step.StepType <= ExplodeBooster)
        m_level->Boosters()->SetLayerForBoosters("Booster");
    for (auto& canvas : m_canvasOverrides)
        if (canvas) Destroy(canvas);
    m_level->LevelCamera()->HighlightCamera()->SetEnabled(false);
    Physics::SetRunning(true);
    if (!m_popup) return;
    m_popup->InputPassthrough()->ClearCallbacks();
    m_popup->Close();
}

// --- What several kinds of step do.

void TutorialStepRun::ShowPopup(Image image) { m_popup->Setup(image, m_step, m_view); }

void TutorialStepRun::Lift(const Ref<Entity>& object) {
    m_handler->SetLayerAndSaveOriginal(object, TutorialHandler::HIGHLIGHT_LAYER);
    m_lifted.push_back(object);
}

void TutorialStepRun::LiftListedObjects() {
    if (!ListsObjects()) return;
    for (int id : m_step.HighlightedObjects) {
        auto object = m_handler->GetTargetLevelObject(id);
        if (!object) continue;
        m_liftedLevelObjects.push_back(object);
        Lift(object->Owner());
    }
}

// This is for parts of the HUD. Objects of the board are lifted by their layer.
void TutorialStepRun::LiftAbovePopup(const Ref<Entity>& control) {
    if (!control || !Canvas::Of(*control) || control->Find<Canvas>()) return;
    auto canvas = control->Add<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting("Popup"));
    canvas->SetOrder(1);
    m_canvasOverrides.push_back(canvas);
}

// --- The kinds of step.

void TutorialStepRun::WaitForAnyPress() {
    Physics::SetRunning(false);
    m_view.showTapToContinue = true;
    ShowPopup();
    LiftAbovePopup(m_view.pointerTarget);
    m_popup->InputPassthrough()->onTouchedScreen.Add(this, &TutorialStepRun::Finish);
    LiftListedObjects();
    m_handler->Announce(ScreenCentre());
}

void TutorialStepRun::WaitForMatch() {
    auto group = m_handler->GetTargetMatchables(m_step.TargetIndex);
    if (group.size() < (m_step.StepType == CreateRusk ? 4u : 2u)) return Finish();
    std::vector<Vec2> positions;
    std::vector<Ref<TouchableObject>> touchables;
    for (auto& bubble : group) {
        Lift(bubble->Owner());
        positions.push_back(bubble->Owner()->Position());
        touchables.push_back(bubble->Owner()->FindInParents<TouchableObject>());
    }
    if (m_step.StepType == CreateQuillo || m_step.StepType == CreateGusk)
        m_level->Boosters()->SetLayerForBoosters(TutorialHandler::HIGHLIGHT_LAYER);
    Physics::SetRunning(false);
    m_view.pointerTarget = m_handler->GetTargetLevelObject(m_step.TargetIndex)->Owner();
    ShowPopup();
    m_popup->InputPassthrough()->onTouchableObjectTapped.Add(
        [self = Ref<TutorialStepRun>(this), touchables](const Ref<TouchableObject>& tapped) {
            if (!self->m_waitForStep || !tapped || std::ranges::count(touchables, tapped) == 0) return;
            self->Finish();
            tapped->OnTouch();
        });
    m_handler->Announce(positions);
}

void TutorialStepRun::WaitForBooster() {
    auto& boosters = m_level->Boosters()->Boosters();
    auto found = std::ranges::find_if(
        boosters, [this](auto& booster) { return booster && booster->GetBoosterIntegerType() == m_step.TargetIndex; });
    if (found == boosters.end()) return Finish();
    auto bird = (*found)->Owner();
    Lift(bird);
    Physics::SetRunning(false);
    m_view.pointerTarget = bird;
    ShowPopup(static_cast<Image>(m_step.TargetIndex + 1));
    m_popup->InputPassthrough()->onTouchableObjectTapped.Add(
        [self = Ref<TutorialStepRun>(this), bird](const Ref<TouchableObject>& tapped) {
            if (!self->m_waitForStep || !tapped || tapped->Owner() != bird) return;
            self->Finish();
            tapped->OnTouch();
        });
    m_handler->Announce({bird->Position()});
}

void TutorialStepRun::WaitForPowerUpButton() {
    constexpr int LAST_INDEX = 2;
    if (m_step.TargetIndex < 0 || m_step.TargetIndex > LAST_INDEX) {
        LogError("Invalid power up target index: " + std::to_string(m_step.TargetIndex));
        return Finish();
    }
    auto button = m_level->PowerUps()->GetPowerUpButton(static_cast<PowerUpItemID>(m_step.TargetIndex + 1));
    if (!button || !button->Owner()->IsActive()) return Finish();  // Nobody could click a button that is hidden.
    button->TutorialMode = true;
    button->UpdatePowerUpAmount();
    m_view.pointerTarget = button->IconContainer();
    m_handler->Announce({});
    m_popup->InputPassthrough()->onPointerClick.Add(
        [self = Ref<TutorialStepRun>(this), button](const Ref<IPointerClick>& receiver, Pointer& pointer) {
            if (!self->m_waitForStep || receiver.As<PowerUpButton>() != button) return;
            self->Finish();
            InputPassthrough::Deliver<PowerUpButton>(receiver, pointer);
        });
    ShowPopup();
    LiftAbovePopup(m_view.pointerTarget);
}

void TutorialStepRun::WaitForPowerUpTarget() {
    auto& powerUps = m_level->PowerUps();
    m_target = m_handler->GetTargetLevelObject(m_step.TargetIndex);
    if (!powerUps->HasSelectedPowerUp() || (!m_target && m_step.TargetIndex >= 0)) return Finish();
    Physics::SetRunning(false);
    LiftPowerUpTargets();
    auto positions = ScreenCentre();
    if (m_target) {
        m_view.pointerTarget = m_target->Owner();
        positions.insert(positions.begin(), m_target->Owner()->Position());
    }
    m_view.additionalIndex = powerUps->SelectedPowerUpIndex();
    ShowPopup();
    LiftAbovePopup(m_view.pointerTarget);
    if (auto extra = powerUps->GetPowerUpButton(m_step.ExtraHightlightedPowerUp))
        LiftAbovePopup(extra->IconContainer());
    m_popup->InputPassthrough()->onPointerClick.Add(this, &TutorialStepRun::OnClickWhileAiming);
    m_handler->Announce(positions);
}

void TutorialStepRun::LiftPowerUpTargets() {
    if (ListsObjects()) return LiftListedObjects();
    if (!m_target) return;
    Lift(m_target->Owner());
    if (m_step.HighlightMode == records::HighlightMode::TargetGroup)
        for (auto& bubble : m_handler->GetTargetMatchables(m_step.TargetIndex)) Lift(bubble->Owner());
}

void TutorialStepRun::OnClickWhileAiming(const Ref<IPointerClick>& receiver, Pointer& pointer) {
    if (!m_waitForStep) return;
    if (auto button = receiver.As<PowerUpButton>()) {
        if (button->Kind() != m_step.ExtraHightlightedPowerUp) return;
        InputPassthrough::Deliver<PowerUpButton>(receiver, pointer);
        m_skipRestOfTutorial = true;
        return Finish();
    }
    auto tapped = m_popup->InputPassthrough()->GetObjectOnPointer<objects::LevelObject>(pointer);
    if (!receiver.As<PowerUpTapArea>() ||
        !IsClickAllowed(tapped, m_step, m_isShootingStarTutorial, m_liftedLevelObjects))
        return;
    Pointer click = pointer;  // The engine still follows the real finger by its id.
    click.id = PowerUpTapArea::SYNTHETIC_POINTER;
    if (m_isShootingStarTutorial && m_target && tapped != m_target)
        click.position = m_view.pointerTargetReferenceCamera->ToScreen(m_target->Owner()->Position());
    InputPassthrough::Deliver<PowerUpTapArea>(receiver, click);
    Finish();
}

bool TutorialStepRun::IsClickAllowed(const Ref<objects::LevelObject>& target, const TutorialStep& step,
                                     bool isShootingStarTutorial, const LevelObjects& highlightedObjects) {
    constexpr int ANY_TARGET = -1;
    if (!target) return false;
    if (step.TargetIndex == ANY_TARGET || step.TargetIndex == target->Data().InstanceId) return true;
    return isShootingStarTutorial && std::ranges::count(highlightedObjects, target) > 0;
}

// With a list of objects the overlay stays, so it has to hand the taps on them to the board.
void TutorialStepRun::WaitForFreeMoves() {
    m_view.clearBackground = !ListsObjects();
    ShowPopup();
    LiftAbovePopup(m_view.pointerTarget);
    m_movesLeft = static_cast<int>(m_step.StepType) - static_cast<int>(FreeMove1) + 1;
    auto& passthrough = *m_popup->InputPassthrough();
    passthrough.onStep.Add([self = Ref<TutorialStepRun>(this)] {
        if (--self->m_movesLeft <= 0) self->Finish();
    });
    passthrough.onTouchableObjectTapped.Add([](const Ref<TouchableObject>& tapped) {
        if (tapped) tapped->OnTouch();
    });
    LiftListedObjects();
    m_handler->Announce(ScreenCentre());
}

void TutorialStepRun::TriggerSpawner() {
    if (auto object = m_handler->GetTargetLevelObject(m_step.TargetIndex))
        for (auto& spawner : object->Owner()->FindAll<objects::ITutorialSpawner>()) spawner->SpawnForTutorial();
    Finish();
}

}  // namespace game::hud
