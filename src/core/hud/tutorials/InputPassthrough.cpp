#include "core/hud/tutorials/InputPassthrough.h"

#include "core/level/facade/CoreManager.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/ui/Canvas.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::hud {

using namespace contracts;

void InputPassthrough::OnAwake() {
    m_tevikLevel = m_coreManager->TevikLevelInstance();
    if (m_tevikLevel && m_tevikLevel->CoreHUD()) m_hudCanvas = m_tevikLevel->CoreHUD()->Find<Canvas>();
    m_subscriptions.Add(Signals::Connect<PowerUpActivatedEvent>(this, &InputPassthrough::OnStep));
    m_subscriptions.Add(Signals::Connect<MatchablesMatchedEvent>(this, &InputPassthrough::OnStep));
    m_subscriptions.Add(Signals::Connect<BoosterActivatedEvent>(this, &InputPassthrough::OnStep));
}

void InputPassthrough::OnPointerDown(Pointer& pointer) {
    onTouchedScreen();
    PassInput(pointer, onPointerDown);
    HandleTouchableObjects(pointer);
}

void InputPassthrough::HandleTouchableObjects(const Pointer& pointer) {
    if (m_tevikLevel) onTouchableObjectTapped(GetObjectOnPointer<objects::TouchableObject>(pointer));
}

void InputPassthrough::ClearCallbacks() {
    onPointerDown.Clear();
    onPointerUp.Clear();
    onDrag.Clear();
    onPointerClick.Clear();
    onTouchableObjectTapped.Clear();
    onTouchedScreen.Clear();
    onStep.Clear();
}

std::vector<Pointers::Hit> InputPassthrough::HudHits(const Pointer& pointer) const {
    if (!m_hudCanvas) return {};
    return Pointers::HitsOn(*m_hudCanvas, pointer.position);
}

Physics::Found InputPassthrough::BoardHits(const Pointer& pointer, Vec2& point) const {
    constexpr float FINGER_RADIUS = 0.05f;
    Physics::Found found;
    if (!m_tevikLevel) return found;
    point = m_tevikLevel->LevelCamera()->Camera()->ToWorld(pointer.position);
    Physics::InCircle(point, FINGER_RADIUS, found);
    return found;
}

COMPONENT(InputPassthrough);

}  // namespace game::hud
