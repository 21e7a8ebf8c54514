#include "core/mechanics/water/WaterLevelAffectingBlock.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/water/WaterContainer.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/tween/Tween.h"
#include "framework/data/ListExt.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void WaterLevelAffectingBlock::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_waterLevelChange", m_waterLevelChange)("m_rotationLocked", m_rotationLocked);
}

void WaterLevelAffectingBlock::OnEnabled() {
    Destroyable::OnEnabled();
    if (!m_wiggleObject && Owner()->ChildCount() > 0) m_wiggleObject = Owner()->Child(0);
    RegisterLateUpdate();
}

void WaterLevelAffectingBlock::OnDisabled() {
    Destroyable::OnDisabled();
    UnregisterLateUpdate();
    StopWiggle();
}

void WaterLevelAffectingBlock::OnLateUpdate() {
    for (auto& part : m_rotationLocked) part->SetLocalAngle(-Owner()->LocalAngle());
}

void WaterLevelAffectingBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    if (!Find<objects::IColor>())
        m_matchIndex = -1;
    else if (m_matchIndex < 0)
        RandomizeColor(level);
    if (auto container = Find<WaterContainer>()) container->WaterLevelChange = m_waterLevelChange;
    if (auto spawnable = GetSpawnable()) spawnable->SetIndex(m_matchIndex);
    Destroyable::LevelDataLoaded(level);
}

void WaterLevelAffectingBlock::RandomizeColor(const Ref<level::TevikLevel>& level) {
    m_matchIndex = rules::SpawnDefinitions::GetRandomMatchableColor(level);
}

// --- Destruction

void WaterLevelAffectingBlock::ChangeWater() {
    if (auto container = Find<WaterContainer>()) container->TriggerWaterLevelChange();
}

void WaterLevelAffectingBlock::DestroySelf() {
    if (m_destroyed) return;
    Destroyable::DestroySelf();
    ChangeWater();
    if (auto container = Find<WaterContainer>()) container->ResetWaterLevelTriggerState();
}

void WaterLevelAffectingBlock::RaiseDestroyedEvent(const std::string& templateGuid, int deltaCount, bool cleanUp) {
    if (templateGuid.empty()) return;
    Signals::Send(contracts::DestroyedEvent{.TemplateGuid = templateGuid,
                                            .MatchIndex = m_matchIndex,
                                            .DestroyableObject = Owner(),
                                            .DeltaCount = deltaCount,
                                            .CleanUp = cleanUp});
    Signals::Send<contracts::WaterBalloonPoppedEvent>();
}

// --- The wobble

void WaterLevelAffectingBlock::OnCollisionEnter(const Contact& contact) {
    constexpr float SLOWEST_WOBBLING_SPEED = 0.2f;
    auto speedOf = [](const Ref<Body>& body) { return body ? body->Velocity().Length() : 0; };
    float speed = std::max(speedOf(RigidBody2D()), speedOf(contact.other->GetBody()));
    if (speed > SLOWEST_WOBBLING_SPEED) Wiggle(speed);
    Destroyable::OnCollisionEnter(contact);
}

void WaterLevelAffectingBlock::Wiggle(float magnitude) {
    constexpr float STEP_SECONDS = 0.05f;
    if (!m_wiggleObject) return;
    if (m_wiggleSequence) m_wiggleSequence->Kill();
    float stretch = std::min(magnitude * 0.25f, 0.0625f);
    m_wiggleSequence = TweenSequence::Make(Owner());
    for (Vec2 scale : {Vec2(1 + stretch, 1 - stretch), Vec2(1 + stretch, 1 + stretch), Vec2(1, 1)})
        m_wiggleSequence->Append(ScaleTo(m_wiggleObject, scale, STEP_SECONDS)->SetEase(Ease::InOutSine));
}

void WaterLevelAffectingBlock::StopWiggle() {
    if (auto wiggle = std::exchange(m_wiggleSequence, nullptr)) wiggle->Kill();
    if (m_wiggleObject) m_wiggleObject->SetLocalScale({1, 1});
}

// --- Water balloons

void WaterBalloon::Describe(Fields& f) {
    WaterLevelAffectingBlock::Describe(f);
    f("m_colorIndex", m_colorIndex);
}

void WaterBalloon::SetMatchIndex(int index) {
    Destroyable::SetMatchIndex(index);
    UpdateVisuals();
}

void WaterBalloon::UpdateVisuals() {
    auto shown = data::ListExt::At(m_colorIndex, m_matchIndex);
    if (!shown) return;
    for (auto& renderer : m_colorIndex) renderer->Owner()->SetActive(renderer == shown);
    m_visuals = shown;
}

COMPONENT(WaterBalloon);
COMPONENT(WaterBalloonColorless);

}  // namespace game::mechanics
