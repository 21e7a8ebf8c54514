/*
 * Breaks a bar of segments into loose pieces and shorter bars. A hit segment reports through
 * onTouch, and TagForSplit() marks it and starts a short wait. OnLateFrame() ends the wait,
 * PlanSplit() turns the marks into a list of entries, and Split() spawns an object for each entry
 * that has segments before the old bar leaves. The list of active segments is the shared state: it
 * follows the health, and targeting, planning and highlighting read it.
 */
#include "core/mechanics/krindle/KrindleBlock.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/objects/LevelObject.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

// --- Segments and pieces

void SubKrindle::OnBlast(const OnBlastData&) {
    Triggered();
    SetSelected(false);
}

void SubKrindle::Triggered() {
    // DisableNextTouch() swallows a single touch. The flag is cleared as it is read, so the touch
    // after that counts again.
    if (!std::exchange(m_disableNextTouch, false)) onTouch(this);
}

void SubKrindle::OnLevelDisconnect() {
    // This goes past Triggered(), so a disabled touch cannot keep the segment in the bar.
    SplitThroughDisconnection = true;
    onTouch(this);
}

void SubKrindle::Reset() {
    SplitThroughDisconnection = ShouldSplit = false;
    SetSelected(false);
    ClearTargeters();
    SetTargetable(true);
}

void KrindlePiece::OnStart() {
    Destroyable::OnStart();
    if (auto body = RigidBody2D()) body->SetSimulated(true);
}

// --- The bar

void KrindleBlock::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_krindlePieceTemplate", m_krindlePieceTemplate)("m_SubKrindles", m_SubKrindles);
}

void KrindleBlock::OnAwake() {
    Destroyable::OnAwake();
    for (auto& segment : m_SubKrindles) {
        segment->ParentKrindle = this;
        // All segments are bound once, including those that are inactive now, because a longer bar
        // may use them later.
        segment->onTouch.Add(this, &KrindleBlock::TagForSplit);
    }
}

void KrindleBlock::OnEnabled() {
    Destroyable::OnEnabled();
    // A bar that is used again must not carry over a pending break or old marks.
    m_setToSplit = false;
    for (auto& segment : m_SubKrindles) segment->Reset();
}

void KrindleBlock::OnStart() {
    Destroyable::OnStart();
    m_destroyWhenOutOfView = false;
    RefreshSubKrindles();
}

void KrindleBlock::RefreshSubKrindles() {
    m_ActiveSubKrindles.clear();
    for (auto& segment : m_SubKrindles) {
        // The first segments are used and the rest are switched off. With eight segments and a
        // health of 5, the last three are inactive. The list is rebuilt here, so don't call this
        // while looping over it.
        bool isUsed = std::ssize(m_ActiveSubKrindles) < GetRange();
        segment->Owner()->SetActive(isUsed);
        if (isUsed) m_ActiveSubKrindles.push_back(segment);
    }
}

std::vector<Ref<Entity>> KrindleBlock::GetTargetableSubKrindles() const {
    std::vector<Ref<Entity>> targets;
    for (auto& segment : m_ActiveSubKrindles)
        if (segment->AllowTargeting()) targets.push_back(segment->Owner());
    return targets;
}

std::vector<Ref<Entity>> KrindleBlock::HighlightedPieces() {
    std::vector<Ref<Entity>> pieces;
    for (auto& segment : m_ActiveSubKrindles) pieces.push_back(segment->Owner());
    return pieces;
}

std::string KrindleBlock::KrindlePieceGuid() const {
    auto templates = level::TemplateManager::GetTemplateManagerAsset(Level());
    return templates ? templates->GetSpawnableTemplateGuid(m_krindlePieceTemplate) : "";
}

Ref<Entity> KrindleBlock::OwnTemplate() const {
    auto placed = LevelObject();
    auto templates = GetTemplateManager(Level());
    return placed && templates ? templates->GetTemplateSceneObjectByGuid(placed->Data().TemplateGuid) : nullptr;
}

std::vector<Ref<Entity>> KrindleBlock::GetPrewarmedObjects() {
    // One hit in the middle of a bar can leave two shorter bars, and two hits make two pieces, so
    // two of each are kept ready. Templates that were not found are dropped.
    std::vector objects{OwnTemplate(), OwnTemplate(), m_krindlePieceTemplate, m_krindlePieceTemplate};
    std::erase(objects, nullptr);
    return objects;
}

// Only hits on its segments break a bar.
void KrindleBlock::TakeDamage(bool) {
    Signals::Send<contracts::DestroyableDamagedEvent>();
    OnDamaged();
    UpdateVisuals();
    PostAudio(records::AudioGameplayTrigger::Destroyed);
    SetSelected(false);
}

// --- Breaking

void KrindleBlock::TagForSplit(const Ref<SubKrindle>& segment) {
    // Each new hit starts the wait again, so hits that follow closely end up in the same break.
    m_frameCountToSplit = 0;
    segment->ShouldSplit = true;
    m_setToSplit = true;
}

// The bar waits a few frames, so that all hits of one blast make a single break.
void KrindleBlock::OnLateFrame() {
    constexpr int FRAMES_TO_WAIT = 4;
    // The count stands still while a segment is selected or has a targeter, so a hit that is on
    // its way can still join the break.
    if (!m_setToSplit || std::ranges::any_of(m_ActiveSubKrindles, [](auto& segment) { return segment->IsAimedAt(); }))
        return;
    // The break comes on the fifth counted frame after the latest hit.
    if (++m_frameCountToSplit > FRAMES_TO_WAIT) Split();
}

std::vector<KrindleBlock::SplitData> KrindleBlock::PlanSplit() const {
    std::vector<SplitData> entries;
    SplitData run;
    for (auto& segment : m_ActiveSubKrindles) {
        auto location = segment == m_ActiveSubKrindles.front()  ? SplitLocation::Beginning
                        : segment == m_ActiveSubKrindles.back() ? SplitLocation::End
                                                                : SplitLocation::Somewhere;
        Vec2 position = segment->Owner()->Position();
        if (segment->ShouldSplit) {
            // A hit segment closes the run before it. If the third of five segments is hit, the
            // list holds that piece, a run of two from the left and a run of two from the right.
            entries.push_back({segment->SplitThroughDisconnection, location, position, 1});
            // The exchange also empties the run, so the next segment sets a new start. Two hits
            // side by side add an empty run, which Split() passes over.
            entries.push_back(std::exchange(run, {}));
            continue;
        }
        // The run keeps the position of its first segment, because a bar has its origin there.
        if (run.SegmentCount++ == 0) run.StartPosition = position;
        run.Location = location;
    }
    entries.push_back(run);
    return entries;
}

void KrindleBlock::Split() {
    m_setToSplit = false;
    PostAudio(records::AudioGameplayTrigger::Destroyed);
    for (auto& entry : PlanSplit()) {
        // A bar needs at least two segments, so a single segment that was left over becomes a
        // piece even if it was not hit.
        if (entry.SegmentCount > 1) SpawnKrindleBlockFromSplit(entry);
        if (entry.SegmentCount != 1) continue;
        PlayBreakParticles(entry);
        SpawnKrindlePieceFromSplit(entry);
    }
    // The old bar leaves last, since the new objects still read its angle, scale and data.
    Leave();
}

void KrindleBlock::PlayBreakParticles(const SplitData& piece) {
    constexpr float HALF_SEGMENT = 0.18f;
    float angle = Owner()->Angle();
    Vec2 toEdge = Vec2(HALF_SEGMENT, 0).Turned(angle);
    auto& particles = Level()->ParticleManagerRef();
    // Particles appear only where the piece touched the bar. The first segment gets them at +0.18
    // along the bar, the last at -0.18, and one in between at both edges.
    if (piece.Location != SplitLocation::End)
        particles->EmitParticles(m_destroyParticles, piece.StartPosition + toEdge, angle, 0);
    if (piece.Location != SplitLocation::Beginning)
        particles->EmitParticles(m_destroyParticles, piece.StartPosition - toEdge, angle, 0);
}

void KrindleBlock::SpawnKrindlePieceFromSplit(const SplitData& entry) {
    auto piece = SpawnReleased(Level(), m_krindlePieceTemplate, entry.StartPosition);
    if (!piece) return;
    piece->SetAngle(Owner()->Angle());
    OnPieceSpawn(piece);
    Level()->ParticleManagerRef()->EmitParticles(m_damageParticles, entry.StartPosition, 0);
    // The particles stay where the segment was, but the piece of a disconnected bar starts at the
    // bar's own position, not spread along its length.
    if (entry.SplitThroughDisconnection) piece->SetPosition(Owner()->Position());
}

void KrindleBlock::SpawnKrindleBlockFromSplit(const SplitData& entry) {
    auto object = Level()->InstantiateTemplateToLevel(OwnTemplate(), entry.StartPosition);
    if (!object) return;
    object->SetAngle(Owner()->Angle());
    object->SetLocalScale(Owner()->LocalScale());
    auto bar = object->Find<KrindleBlock>();
    // The length of the run is handed over as the health, and this has to happen before the data
    // is loaded. The extra data goes along, so a jelly bar passes on its jelly health.
    bar->SetData({.MatchIndex = MatchIndex(), .Health = entry.SegmentCount, .ExtraData = Data().ExtraData});
    bar->LevelDataLoaded(Level());
    bar->RigidBody2D()->SetType(BodyType::Dynamic);
    bar->RigidBody2D()->SetGravityScale(1);
    // The hook runs last, when the new bar has its data and its body is set up.
    OnKrindleSpawn(bar);
}

// A bar that is about to break stays out, so the break does not happen inside a portal.
bool KrindleBlock::CanEnterPortal() { return !m_setToSplit && Destroyable::CanEnterPortal(); }

// A long bar would jam the exit, so it arrives in pieces.
void KrindleBlock::OnExitPortal() {
    constexpr std::size_t LONGEST_WHOLE = 3;
    if (m_ActiveSubKrindles.size() <= LONGEST_WHOLE) return;
    // With four or more segments each one is marked, so no shorter bar remains. Split() follows at
    // once and clears the pending break that the marks have set.
    for (auto& segment : m_ActiveSubKrindles) segment->OnLevelDisconnect();
    Split();
}

void KrindleBlock::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) {
    if (!m_gameParameters || !m_gameParameters->Data()->breakDownBigItemsWhenSceneClearing) return;
    Owner()->SetAngle(-90);
    // The marks only start the wait here, and OnLateFrame() makes the break. The pieces take over
    // the angle set above.
    for (auto& segment : m_ActiveSubKrindles) segment->OnLevelDisconnect();
}

// --- Counting

objects::ILevelGoal::OverrideCountResult KrindleBlock::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    if (data.GoalTarget == level::GoalTarget::LevelObject && data.LevelObject &&
        data.LevelObject->Find<KrindleBlock>() && CheckOverrideCountGuidValidity(data, Level()))
        ++totalFound;
    // Each segment counts as one future piece, so a bar of five adds 5. A health given by the goal
    // data replaces the bar's own length.
    if (data.GoalTarget == level::GoalTarget::Spawnable && GoalAsksFor(data, Level(), m_krindlePieceTemplate))
        totalFound += data.SpawnHealth < 1 ? GetRange() : data.SpawnHealth;
    return OverrideCountResult::Successful;
}

rules::CountResult KrindleBlock::OnSpawnerCount(const rules::ObjectScope& scope) {
    auto count = rules::CountHeldTemplate(m_krindlePieceTemplate, MatchIndex(), scope);
    // Only a bar that exists has a length to multiply by. For other scopes the count of the held
    // template stands.
    if (scope.IsInstantiated()) count.SpawnableFound *= GetRange();
    return count;
}

COMPONENT(SubKrindle);
COMPONENT(BirdProofSubKrindle);
COMPONENT(KrindlePiece);
COMPONENT(KrindlePieceBirdProof);
COMPONENT(KrindleBlock);

}  // namespace game::mechanics
