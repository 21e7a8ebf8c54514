#include "core/hud/tutorials/TutorialHandler.h"

#include "core/hud/tutorials/MechanicTutorialData.h"
#include "core/hud/tutorials/TutorialPopup.h"
#include "core/hud/tutorials/TutorialStepRun.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/objects/TouchableObject.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/match/MatchManager.h"
#include "engine/core/Game.h"
#include "engine/physics/Physics.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::hud {

using objects::TouchableObject;
using records::TutorialType;
using ui::PopupHost;

void TutorialHandler::Describe(Fields& f) {
    f("TevikLevel", m_tevikLevel)("m_mechanicTutorialData", m_mechanicTutorialData);
}

// Physics and touching are switched for the whole game, so a level that is left during a step switches them back.
void TutorialHandler::OnDestroyed() {
    if (m_isTutorialRunning) {
        Physics::SetRunning(true);
        TouchableObject::SetTouchingEnabled(true);
    }
    // Popups outlive the scene, so these would otherwise cover the next level or the home screen.
    PopupHost::CloseIfVisible<CustomisableTutorialPopup>(/*immediate=*/true);
    PopupHost::CloseIfVisible<TutorialPopup>(/*immediate=*/true);
    ClearOriginalLayerStorage();
    SceneBehaviour::OnDestroyed();
}

Ref<records::LevelGoalsData> TutorialHandler::GoalsData() const {
    return m_tevikLevel->LevelGoals() ? m_tevikLevel->LevelGoals()->Data() : nullptr;
}

// --- The scripted steps.

const Ref<records::TutorialData>& TutorialHandler::Data() {
    if (!m_tutorialData) m_tutorialData = New<records::TutorialData>();
    return m_tutorialData;
}

// A level that is played on its own, without the services of the game, teaches nothing.
bool TutorialHandler::ShowsScriptedSteps() const {
    return m_gameParameters && m_gameParameters->Data()->ShowNewTutorialFlow;
}

const contracts::TutorialStepStartedEvent* TutorialHandler::LastTutorialStepEvent() {
    return m_lastTutorialStepEvent ? &*m_lastTutorialStepEvent : nullptr;
}

Routine TutorialHandler::RunInteractiveTutorials() {
    co_await TryStartInteractiveTutorialSequence();
    co_await TryShowMechanicHighlights();
}

Routine TutorialHandler::TryStartInteractiveTutorialSequence() {
    StartRoutine(StartInteractiveTutorialSequence());
    while (m_isTutorialRunning) co_await Frames();
}

Routine TutorialHandler::StartInteractiveTutorialSequence() {
    if (!GoalsData() || !HasTutorial() || !ShowsScriptedSteps()) co_return;
    m_isTutorialRunning = true;
    int stepNumber = 0;
    for (auto& step : std::vector(Data()->TutorialSteps)) {
        m_lastTutorialStepEvent = contracts::TutorialStepStartedEvent{.CurrentTutorialStep = step};
        auto popup = PopupHost::Show<CustomisableTutorialPopup>();
        co_await DelayTutorialStep(step.StartingDelay);
        if (!popup || !m_tevikLevel->IsLevelRunning()) break;

        auto report = AnalyticsEvent(stepNumber++);
        Signals::Send(report);
        bool isShootingStarTutorial = report.TutorialKey.find("TUTORIAL/TutorialComet1") != std::string::npos;
        auto run = New<TutorialStepRun>(this, step, popup, isShootingStarTutorial);
        run->SetUp();
        while (run->IsWaiting() && m_tevikLevel->IsLevelRunning()) co_await Frames();
        run->TearDown();
        while (popup && popup->IsDissappearing()) co_await Frames();
        if (run->SkipsRestOfTutorial() || !m_tevikLevel->IsLevelRunning()) break;
    }
    PopupHost::CloseIfVisible<CustomisableTutorialPopup>();         // The level may have ended during a delay.
    if (stepNumber > 0) Signals::Send(AnalyticsEvent(stepNumber));  // This marks the end.
    m_isTutorialRunning = false;
    ClearOriginalLayerStorage();
}

Routine TutorialHandler::DelayTutorialStep(float seconds) {
    if (seconds <= 0) co_return;
    TouchableObject::SetTouchingEnabled(false);
    co_await Seconds(seconds);
    TouchableObject::SetTouchingEnabled(true);
}

contracts::TutorialStepEvent TutorialHandler::AnalyticsEvent(int stepNumber) {
    auto& first = Data()->TutorialSteps.front();
    if (first.StepType == records::TutorialStepType::SelectPowerUp)
        return {ToString(TutorialType::PowerTutorial), first.InfoTextLocalizationKey.Value, stepNumber};
    return {ToString(TutorialType::BasicCoreGameplay), ToString(GoalsData()->TutorialName), stepNumber};
}

void TutorialHandler::Announce(std::vector<Vec2> clickPositions) {
    m_lastTutorialStepEvent->ClickPositions = std::move(clickPositions);
    Signals::Send(*m_lastTutorialStepEvent);
}

// A placed object stays registered while it waits in its pool.
Ref<objects::LevelObject> TutorialHandler::GetTargetLevelObject(int instanceId) const {
    auto object = m_tevikLevel->LevelObjectInstances().Get(instanceId);
    return object && object->Owner()->IsActive() ? object : nullptr;
}

std::vector<Ref<objects::Matchable>> TutorialHandler::GetTargetMatchables(int instanceId) const {
    std::vector<Ref<objects::Matchable>> group;
    auto object = GetTargetLevelObject(instanceId);
    if (auto bubble = object ? object->Find<objects::Matchable>() : nullptr)
        m_tevikLevel->Matcher()->FindTouchingMatchables(bubble, group);
    return group;
}

// --- Lifting objects above the overlay.

static void ForEachActivePart(const Ref<Entity>& object, const std::function<void(const Ref<Entity>&)>& visit) {
    visit(object);
    for (auto& child : object->Children())
        if (child->IsActiveSelf()) ForEachActivePart(child, visit);
}

void TutorialHandler::SetLayerRecursively(const Ref<Entity>& object, int layer) {
    ForEachActivePart(object, [layer](auto& part) { part->SetLayer(layer); });
}

// Touchable colliders keep their layer, so that the object can still be tapped and matched.
void TutorialHandler::SetLayerAndSaveOriginal(const Ref<Entity>& object, const std::string& layerName) {
    int layer = Layers::Find(layerName), touchable = Layers::Find("Touchable");
    auto& record = m_originalChildLayers[object->Id()];
    ForEachActivePart(object, [&](const Ref<Entity>& part) {
        if (part->Layer() == touchable && part->Find<Collider>()) return;
        if (std::ranges::none_of(record, [&](auto& entry) { return entry.first == part; }))
            record.emplace_back(part, part->Layer());
        part->SetLayer(layer);
    });
}

void TutorialHandler::RestoreOriginalLayer(const Ref<Entity>& object) {
    auto record = m_originalChildLayers.extract(object->Id());
    if (!record) return;
    for (auto& [part, layer] : record.mapped())
        if (part) part->SetLayer(layer);
}

void TutorialHandler::SetLayerForLevelObjectsAndSaveOriginal(const std::string& layerName,
                                                             const std::vector<int>& instanceIds) {
    for (int id : instanceIds)
        if (auto object = GetTargetLevelObject(id)) SetLayerAndSaveOriginal(object->Owner(), layerName);
}

void TutorialHandler::RestoreOriginalLayersForLevelObjects(const std::vector<int>& instanceIds) {
    for (int id : instanceIds)
        if (auto object = m_tevikLevel->LevelObjectInstances().Get(id)) RestoreOriginalLayer(object->Owner());
}

COMPONENT(TutorialHandler);

}  // namespace game::hud
