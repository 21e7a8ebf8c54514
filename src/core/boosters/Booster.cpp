#include "core/boosters/Booster.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/InThisLife.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::boosters {

using records::BirdType;
using records::BlastFlag;

void Booster::Describe(Fields& f) {
    Spawnable::Describe(f);
    f("boosterLevel", m_boosterLevel)("blastFlags", m_blastFlags)("m_baseExplosionRadius", m_baseExplosionRadius);
}

void Booster::OnAwake() {
    Spawnable::OnAwake();
    if (auto trigger = Owner()->FindChild("Trigger")) m_triggerCollider = trigger->Find<Collider>();
    if (auto collider = Owner()->FindChild("Collider")) m_baseCollider = collider->Find<Collider>();
    ShowHighlight(false);
}

void Booster::OnEnabled() {
    Spawnable::OnEnabled();
    if (!m_boosterManager) m_boosterManager = Owner()->GetScene()->Top()->FindInChildren<BoosterManager>();
    m_activated = m_isExploding = false;
}

// --- its shape and size

int Booster::BirdOf(BlastFlag blastFlags) {
    switch (blastFlags) {
        case BlastFlag::Horizontal: return static_cast<int>(BirdType::Rusk);
        case BlastFlag::FourWay: return static_cast<int>(BirdType::Quillo);
        case BlastFlag::Circle: return static_cast<int>(BirdType::Gusk);
        default: return static_cast<int>(BirdType::None);
    }
}

int Booster::GetBoosterIntegerType() const { return BirdOf(m_blastFlags); }

int Booster::LevelForMatch(int matchAmount) {
    using parameters::BoosterConstraints;
    return matchAmount >= BoosterConstraints::BigMatch ? 2 : matchAmount >= BoosterConstraints::MediumMatch ? 1 : 0;
}

void Booster::SetupBoosterLevel(int matchAmount) {
    m_boosterLevel = LevelForMatch(matchAmount);
    if (auto* parameters = Parameters())
        m_boosterLevel = std::clamp(parameters->boosterMinimumSize, m_boosterLevel, LevelForMatch(INT32_MAX));
}

const parameters::GameParameterData* Booster::Parameters() const {
    auto parameters = m_boosterManager ? m_boosterManager->GameParameters() : nullptr;
    return parameters ? parameters->Data().Get() : nullptr;
}

int Booster::Init(BlastFlag blastFlags, int matchAmount, const Ref<BoosterExplosion>& explosion,
                  records::BoosterFormType createType) {
    m_boosterExplosion = explosion;
    m_blastFlags = blastFlags;
    m_boosterFormType = createType;
    SetupBoosterLevel(matchAmount);
    StartRoutine(UpdateVisualsFirstTime(createType == records::BoosterFormType::Unfrozen));
    if (m_triggerCollider) m_triggerCollider->SetEnabled(true);
    m_activated = m_isExploding = false;
    for (auto& collider : {m_triggerCollider, m_baseCollider})
        if (collider) collider->Owner()->SetLocalScale(1);
    return m_boosterLevel;
}

Routine Booster::UpdateVisualsFirstTime(bool frozen) {
    UpdateSize();
    UpdateParticles();
    UpdateSprite(/*firstTime=*/true, frozen);
    co_return;
}

void Booster::UpdateSize() { Owner()->SetLocalScale(1.25f + 0.25f * static_cast<float>(m_boosterLevel)); }

float Booster::GetBoosterSize(BlastFlag forFlag) {
    return Has(forFlag, BlastFlag::Circle) ? m_baseExplosionRadius : static_cast<float>(m_boosterLevel);
}

Vec2 Booster::GetBlastSize(BlastFlag forFlag) {
    if (forFlag > MaxBlastFlag || forFlag == BlastFlag::FourWay)
        LogError("GetBlastSize called with multiple flags or an invalid flag " + ToString(forFlag) + " on " +
                 Owner()->Name() + ", only a single pattern will be returned!");
    if (Has(forFlag, BlastFlag::Circle)) return Vec2(1, 1) * GetBoosterSize(forFlag);
    if (Has(forFlag, BlastFlag::Vertical)) return {GetBoosterSize(forFlag), BoosterReachBorder};
    if (Has(forFlag, BlastFlag::Horizontal)) return {BoosterReachBorder, GetBoosterSize(forFlag)};
    return {};
}

// --- going off

bool Booster::DelayActivation() {
    if (m_triggerCollider) m_triggerCollider->SetEnabled(false);
    m_isExploding = true;
    return true;
}

bool Booster::Activate(bool initial, Action<> callback) {
    m_activated = true;
    StartRoutine(ActivationRoutine(initial, std::move(callback)));  // An inactive one starts nothing.
    return true;
}

Routine Booster::ActivationRoutine(bool, Action<> callback) {
    if (callback) callback();
    co_return;
}

Routine Booster::WaitForEndOfAnimationRoutine(bool) { co_await Frames(1); }

Routine Booster::GetBoosterActivationParticles(Ref<ParticleManager>) { co_await Frames(1); }

Routine Booster::WaitForExplosionsRoutine() { co_await Frames(1); }

// Ends as cancelled when the booster goes back to its pool: its next life is another booster.
static Task<> RunFor(InThisLife booster, Routine routine, CancelToken ct) {
    while (routine.Step()) {
        co_await NextFrame(ct);
        if (!booster) throw CancelledError();
    }
}

Task<> Booster::WaitForEndOfAnimation(CancelToken ct, bool stopExploding) {
    return RunFor(InThisLife(Owner()), WaitForEndOfAnimationRoutine(stopExploding), ct);
}

Task<> Booster::WaitForExplosion(CancelToken ct) { return RunFor(InThisLife(Owner()), WaitForExplosionsRoutine(), ct); }

// --- highlights

void Booster::PulseHighlight() {
    if (m_highlightRenderer && !m_highlightRenderer->IsEnabled()) StartRoutine(HighlightPulse());
}

Routine Booster::HighlightPulse() {
    ShowHighlight(true);
    Color color = m_highlightRenderer->Tint();
    for (float time = 0; time < 2 * highlightPulseDuration; time += Time::Delta()) {
        float fade = std::min(time, 2 * highlightPulseDuration - time) / highlightPulseDuration;
        m_highlightRenderer->SetTint(color.WithAlpha(fade));
        co_await Frames(1);
    }
    ShowHighlight(false);
}

void Booster::PulseHighlightedMatchables() {
    auto level = m_boosterManager ? m_boosterManager->Level() : nullptr;
    auto templates = level ? level->TemplateManagerRef() : nullptr;
    auto bubble = templates ? templates->GetMatchable(false) : nullptr;
    // All highlighted bubbles share one material, so that a single one, here the template, makes all of them pulse.
    if (auto matchable = bubble ? bubble->Find<objects::Matchable>() : nullptr)
        StartRoutine(matchable->HighlightRoutine([end = Time::Now() + 0.5] { return Time::Now() < end; }));
}

}  // namespace game::boosters
