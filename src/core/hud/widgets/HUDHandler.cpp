#include "core/hud/widgets/HUDHandler.h"

#include "core/hud/widgets/TutorialBanner.h"
#include "core/level/facade/CoreManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/IPhoneDuoInset.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::hud {

using contracts::TutorialActivatedEvent;

static void MoveUp(const Ref<Entity>& panel, float way) {
    panel->Rect().SetAnchoredPosition(panel->Rect().AnchoredPosition() + Vec2(0, way));
}

void HUDHandler::Describe(Fields& f) {
    f("m_objectiveContainer", m_objectiveContainer)("m_tutorialContainer", m_tutorialContainer)("m_offset", m_offset);
    f("m_moveDuration", m_moveDuration)("m_tutorialBanner", m_tutorialBanner);
    f("m_mechanicTutorialButtonContainer", m_mechanicTutorialButtonContainer);
    f("m_levelObjectives", m_levelObjectives)("m_goldUIOverrideMaterial", m_goldUIOverrideMaterial);
}

void HUDHandler::OnAwake() {
    SceneBehaviour::OnAwake();
    ui::IPhoneDuoInset::AddTo(m_objectiveContainer);
    m_tutorialContainer->Rect().SetAnchoredPosition({0, m_offset});
    MoveUp(m_mechanicTutorialButtonContainer, -m_offset);
    m_mechanicTutorialButtonContainer->SetActive(false);
    RegisterUpdate();
    Signals::Connect<TutorialActivatedEvent>(this, &HUDHandler::OnTutorialActivated);
    Signals::Connect(BONUS_LEVEL_UI_APPLIED_EVENT, Action<>(this, &HUDHandler::EnableGoldUI));
    Signals::Connect<contracts::CoreLevelLoaded>(this, &HUDHandler::RefreshSkin);
    StartRoutine(RefreshSkinSoon());
}

void HUDHandler::OnDestroyed() {
    Signals::Disconnect<TutorialActivatedEvent>(this, &HUDHandler::OnTutorialActivated);
    Signals::Disconnect(BONUS_LEVEL_UI_APPLIED_EVENT, Action<>(this, &HUDHandler::EnableGoldUI));
    Signals::Disconnect<contracts::CoreLevelLoaded>(this, &HUDHandler::RefreshSkin);
    SceneBehaviour::OnDestroyed();
}

// --- its look

Routine HUDHandler::RefreshSkinSoon() {
    co_await Frames();
    RefreshSkin();
}

void HUDHandler::RefreshSkin() {
    auto level = m_coreManager ? m_coreManager->TevikLevelInstance() : nullptr;
    if (!m_difficultySkinHandler || !level || !level->LevelGoals()) return;
    m_difficultySkinHandler->ApplySkinToHierarchy(Owner(), records::DifficultySkinTarget::InGameUI,
                                                  static_cast<int>(level->LevelGoals()->Data()->DifficultyLabel));
}

void HUDHandler::EnableGoldUI() {
    if (m_levelObjectives && m_goldUIOverrideMaterial) m_levelObjectives->SetMaterial(m_goldUIOverrideMaterial);
}

// --- the goals make room for what a power-up does

void HUDHandler::OnTutorialActivated(TutorialActivatedEvent& data) {
    bool isShown = m_state == State::TutorialComing || m_state == State::Tutorial;
    if (data.tutorialID.empty()) {
        if (isShown) m_state = State::TutorialGoing;
        return;
    }
    m_tutorialBanner->Setup(data.tutorialID);
    if (isShown) return;
    m_state = State::TutorialComing;
    m_mechanicTutorialButtonContainer->SetActive(false);
}

void HUDHandler::OnUpdate() {
    SceneBehaviour::OnUpdate();
    if (m_state == State::TutorialComing) {
        if (Slide(m_tutorialContainer, m_objectiveContainer)) m_state = State::Tutorial;
    } else if (m_state == State::TutorialGoing && Slide(m_objectiveContainer, m_tutorialContainer)) {
        m_state = State::Objective;
        if (m_mechanicTutorialButtonVisible) StartRoutine(ShowMechanicTutorialButtonWithDelay());
    }
}

bool HUDHandler::Slide(const Ref<Entity>& coming, const Ref<Entity>& going) {
    float step = m_offset * Time::Delta() / m_moveDuration;
    MoveUp(coming, -step);
    MoveUp(going, step);
    if (coming->Rect().AnchoredPosition().y >= 0) return false;
    coming->Rect().SetAnchoredPosition({0, 0});
    going->Rect().SetAnchoredPosition({0, m_offset});
    return true;
}

// --- the tutorial of a new mechanic

void HUDHandler::ShowMechanicTutorialButton(Action<> runTutorial) {
    m_mechanicTutorialButtonVisible = true;
    m_mechanicTutorialButtonContainer->SetActive(true);
    auto button = m_mechanicTutorialButtonContainer->FindInChildren<Button>(Include::Inactive);
    button->OnClick().Clear();
    button->OnClick().Add([button, runTutorial] {
        button->OnClick().Clear();
        runTutorial();
    });
}

Routine HUDHandler::ShowMechanicTutorialButtonWithDelay() {
    co_await Seconds(0.2f);
    if (m_state == State::Objective) m_mechanicTutorialButtonContainer->SetActive(true);
}

COMPONENT(HUDHandler);

}  // namespace game::hud
