/*
 * Turns a spinner's activation into a splat. CreateFlyers fills in a splat and hands it to
 * PaintSystem, along with a callback that resets the spinner once the flyers are launched. The
 * paint spinner settles on one colour first, while the magic spinner needs none but switches
 * between two effects as its state changes. Overrides that follow a state change call the base
 * first, because they then read the state it leaves behind.
 */
#include "core/mechanics/paint/Spinners.h"

#include "core/level/root/TevikLevel.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "framework/data/ListExt.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

using data::ListExt;

// --- PaintSpinner

void PaintSpinner::Describe(Fields& f) {
    PaintObjectBase::Describe(f);
    f("MatchIndex", MatchIndex)("m_indexSkinNames", m_indexSkinNames)("m_indexFlySprites", m_indexFlySprites);
    f("m_indexFlyColors", m_indexFlyColors);
}

// Only the upper end is checked. With 6 skins, 5 stays 5, 6 becomes -1, and a negative value
// passes unchanged. SaveTo later writes the corrected value.
void PaintSpinner::Apply(const level::PaintObjectData& data) {
    PaintObjectBase::Apply(data);
    // A colour that does not exist would make bubbles that nothing can match.
    MatchIndex = data.MatchIndex < std::ssize(m_indexSkinNames) ? data.MatchIndex : -1;
}

void PaintSpinner::SaveTo(level::PaintObjectData& data) const {
    PaintObjectBase::SaveTo(data);
    data.MatchIndex = MatchIndex;
}

bool PaintSpinner::IsEnabledBy(const parameters::GameParametersBase& parameters) const {
    return parameters.Data()->paintSpinnerUpdateEnabled;
}

void PaintSpinner::UpdateVisuals() {
    PaintObjectBase::UpdateVisuals();
    m_animator->SetSkin(ListExt::At(m_indexSkinNames, MatchIndex));
}

// A definition with a negative index counts as 0, so the result can serve as a list index. A
// colour that is listed twice is drawn twice as often.
int PaintSpinner::DrawColor() const {
    if (MatchIndex >= 0) return MatchIndex;
    auto& definitions = Level()->SpawnDefinitions()->Data()->Matchables;
    int drawn = Random::Shared().Range(0, static_cast<int>(definitions.size()));
    return std::max(0, ListExt::At(definitions, drawn).MatchIndex);
}

void PaintSpinner::CreateFlyers(int amount) {
    // The colour is drawn once and kept, because a second draw could differ and the trail would
    // not match the paint.
    int color = DrawColor();
    auto splat = MakeSplat(amount, color);
    splat.flyColor = ListExt::At(m_indexFlyColors, color);
    splat.flySprite = ListExt::At(m_indexFlySprites, color);
    PaintSystem::Splatter(Level(), color, splat, ResetWhenLaunched());
}

std::vector<Ref<ParticleSystem>> PaintSpinner::GetPrewarmedParticles(int, int) {
    if (auto particles = ListExt::At(m_indexEndParticles, MatchIndex)) return {particles};
    return {};
}

// A spinner that is not instantiated yet counts as having the checker's colour. With a limit of 2,
// the target colour gives 2 * SPAWN_AMOUNT and another colour gives 0.
rules::CountResult PaintSpinner::CountSpawnerMatchables(const rules::ObjectScope& scope) {
    if (scope.IsInstantiated() && m_maxSpawnTimes < 1) return {.IsInfinite = true};
    int color = scope.IsInstantiated() ? MatchIndex : scope.CheckerMatchIndex;
    return {.MatchableFound = color == scope.TargetMatchIndex ? m_maxSpawnTimes * SPAWN_AMOUNT : 0};
}

COMPONENT(PaintSpinner);

// --- MagicSpinner

void MagicSpinner::Describe(Fields& f) {
    PaintObjectBase::Describe(f);
    f("m_idleParticles", m_idleParticles)("m_activatedParticles", m_activatedParticles);
}

bool MagicSpinner::IsEnabledBy(const parameters::GameParametersBase& parameters) const {
    return parameters.Data()->magicSpinnerUpdateEnabled;
}

void MagicSpinner::OnStart() {
    PaintObjectBase::OnStart();
    ShowParticlesOfState();
}

void MagicSpinner::AdvanceState() {
    PaintObjectBase::AdvanceState();
    ShowParticlesOfState();
}

void MagicSpinner::OnLevelComplete() {
    PaintObjectBase::OnLevelComplete();
    ShowParticlesOfState();
}

// Damaged shows the activated effect, Inactive shows neither, and other states show the idle one.
void MagicSpinner::ShowParticlesOfState() {
    bool isDamaged = CurrentState() == State::Damaged;
    if (m_idleParticles) m_idleParticles->SetActive(!isDamaged && CurrentState() != State::Inactive);
    if (m_activatedParticles) m_activatedParticles->SetActive(isDamaged);
}

// This is not a coroutine itself, so the effects are destroyed during the call, before anyone
// waits for the base routine.
Routine MagicSpinner::WaitToDie() {
    for (auto& particles : {m_idleParticles, m_activatedParticles})
        if (particles) Destroy(particles);
    return PaintObjectBase::WaitToDie();
}

void MagicSpinner::CreateFlyers(int amount) {
    PaintSystem::MagicSplat(Level(), MakeSplat(amount, /*endParticleIndex=*/0), ResetWhenLaunched());
}

std::vector<Ref<ParticleSystem>> MagicSpinner::GetPrewarmedParticles(int, int) {
    // The list must not be empty when front() is called. The first entry is the one CreateFlyers
    // asks for with index 0.
    if (m_indexEndParticles.empty()) return {};
    return {m_indexEndParticles.front()};
}

COMPONENT(MagicSpinner);

}  // namespace game::mechanics
