/*
 * Sends out items in batches, and after each batch either refills the counter or removes the
 * dispenser. Spawn starts SpawnBatch, which raises m_spawnCount, calls Dispense once per item and
 * then asks SpawnAllowed which of the two follows. CleanUp runs the remaining batches through the
 * same routine, with m_spawning keeping two batches from overlapping. The counting methods derive
 * what is still inside from m_dispensedCount, so items must leave through Dispense. A
 * MaxSpawnTimes below 1 means endless batches, which the cap, the counts and the clean-up treat
 * apart.
 */
#include "core/mechanics/dispensers/ObjectDispenser.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/objects/Matchable.h"
#include "core/objects/PieceInTransit.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "core/rules/spawn/BubbleKind.h"
#include "core/rules/spawn/SpawnBatch.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/tween/ClipPlayer.h"

namespace game::mechanics {

using level::ObjectDispenserData;
using rules::BubbleKind;
using rules::CountResult;

void ObjectDispenser::Describe(Fields& f) {
    DispenserBase::Describe(f);
    f("m_numberResetDelay", m_numberResetDelay)("m_numberSpawnDelay", m_numberSpawnDelay);
    f("m_spawnForceMultiplier", m_spawnForceMultiplier)("m_spawnObjectIcons", m_spawnObjectIcons);
    f("m_spawnObjectChains", m_spawnObjectChains)("m_spawnObjectGroups", m_spawnObjectGroups);
    f("m_spawnDirectionRotatable", m_spawnDirectionRotatable)("m_spawnerCollider", m_spawnerCollider);
    f("m_spawnGuidsToDeprioritizeMagicMatchableTargeting", m_spawnGuidsToDeprioritizeMagicMatchableTargeting);
    f("m_spawnStartScale", m_spawnStartScale)("m_spawnScaleTime", m_spawnScaleTime);
    f("m_spawnCooldown", m_spawnCooldown);
}

void ObjectDispenser::SaveTo(ObjectDispenserData& data) const {
    // Unit ignores the health of bubbles, so one fixed value is saved for them.
    if (SpawnsBubbles()) data.SpawnHealth = 1;
}

void ObjectDispenser::OnStart() {
    DispenserBase::OnStart();
    if (Level()) Signals::Send(contracts::GoalCollectionStart{InstanceId(), Data().CollectGuid});
}

void ObjectDispenser::TrySetSpawnCap() {
    if (IsInfinite() || CollectType() == level::GoalTarget::LevelObject) return;
    // The current counter covers the next batch, and each batch after that needs a full
    // RequiredAmount. At the start, with 10 needed and 3 batches, this gives 10 + 10 * 2 = 30.
    SetSpawnCap(CurrentAmount() + RequiredAmount() * (Data().MaxSpawnTimes - 1 - m_spawnCount));
}

// --- Batches

void ObjectDispenser::Spawn() { StartRoutine(SpawnBatch()); }

Routine ObjectDispenser::SpawnBatch() {
    co_await Seconds(m_numberSpawnDelay);
    // The batch counts from its start, so SpawnAllowed below already tells whether another may
    // follow: with 3 allowed, the third batch ends in DestroySelf.
    ++m_spawnCount;
    if (!IsInfinite()) ShowBatchGroup(Data().MaxSpawnTimes - m_spawnCount);
    double lastItem = Time::Now();
    for (int i = 0; i < Data().SpawnAmount; ++i) {
        while (Level()->LevelCamera()->IsCameraMoving()) {
            co_await Frames(1);
            lastItem = Time::Now();  // The rest of the batch must not catch up in one frame.
        }
        Dispense();
        // lastItem moves on by one cooldown per item, so a slow frame is made up for. With a
        // cooldown of 0.02 and a wait that ends after 0.05 seconds, three items leave before the
        // next wait, as the gap shrinks from 0.05 to 0.03 to 0.01.
        if (Time::Now() - lastItem < m_spawnCooldown) {
            lastItem = Time::Now();
            co_await Seconds(m_spawnCooldown);
        } else {
            lastItem += m_spawnCooldown;
        }
    }
    if (SpawnAllowed()) {
        co_await RealSeconds(m_numberResetDelay);
        Refill();
    } else {
        // m_spawning stays set on this path, so late arrivals at the counter cannot start another
        // batch.
        co_await DestroySelf();
    }
}

rules::SpawnUnit ObjectDispenser::Unit() const {
    auto& data = Data();
    if (SpawnsBubbles()) return rules::SpawnUnit::Bubble(data.SpawnIndex, BubbleKind(data.SpawnAdditionalIndex));
    return rules::SpawnUnit::Thing(
        data.SpawnGuid,
        {.variant = data.SpawnAdditionalIndex, .health = data.SpawnHealth, .extraData = data.ExtraData});
}

void ObjectDispenser::Dispense() {
    Vec2 push = Data().SpawnVector.XY();
    // The item appears on the collider's rim in the push direction. With the centre at (2, 5), a
    // radius of 0.5 and a push of (0, 3), that is (2, 5.5).
    Vec2 mouth = m_spawnerCollider->Owner()->Position() + m_spawnerCollider->Offset() +
                 push.Normalized() * m_spawnerCollider->Radius();
    // This counts before the spawn, so an item that could not be made also counts as gone in
    // ItemsLeft.
    ++m_dispensedCount;
    auto item = Level()->Spawner()->SpawnObjectManually(Unit(), mouth);
    if (!item) return;
    auto transit = item->FindOrAdd<objects::PieceInTransit>();
    transit->SetScale(m_spawnStartScale);
    transit->ScaleOver(1, m_spawnScaleTime);
    if (auto body = item->Find<Body>()) {
        // Any motion the body already has is cleared, so that the push alone sets its course.
        body->SetVelocity({});
        body->SetAngularVelocity(0);
        body->AddForce(push * m_spawnForceMultiplier);
    }
    PostAudio("dispense");
    if (!m_animator) return;
    m_animator->Play("DispenserSpawns");
    m_animator->Play("DispenserObjectBounce");
}

// A dispenser that the camera leaves behind gives all that it still holds, because the level may need it.
void ObjectDispenser::CleanUp() {
    // The flag is tested last, so a call while the level is not running does not use up the one
    // spill. An endless dispenser is left out because its spill would never finish.
    if (!Level() || !Level()->IsLevelRunning() || std::exchange(m_cleanUpSpillHandled, true)) return;
    if (!IsInfinite()) StartRoutine(SpillRemainingBatches());
}

Routine ObjectDispenser::SpillRemainingBatches() {
    while (SpawnAllowed()) {
        // If a batch is already running, the exchange changes nothing and the loop looks again in
        // the next frame. Otherwise it claims the flag as AddQueued does, and the Refill at the
        // end of SpawnBatch releases it for the next round.
        if (std::exchange(m_spawning, true))
            co_await Frames(1);
        else
            co_await SpawnBatch();
    }
}

// --- Looks

void ObjectDispenser::UpdateVisuals() {
    constexpr float UP = 90;
    DispenserBase::UpdateVisuals();
    auto& data = Data();
    BubbleKind kind(data.SpawnAdditionalIndex);
    for (auto& chain : m_spawnObjectChains) chain->SetEnabled(SpawnsBubbles() && kind.chained);
    auto sprite = SpawnsBubbles() ? m_goalSpriteMapping->GetMatchableSprite(data.SpawnIndex, kind.magic)
                                  : FindObjectSprite(data.SpawnGuid, data.SpawnAdditionalIndex, data.SpawnHealth);
    for (auto& icon : m_spawnObjectIcons) ShowAtSameHeight(icon, sprite);
    ShowBatchGroup(IsInfinite() ? std::numeric_limits<int>::max() : data.MaxSpawnTimes);
    // The angle is taken relative to straight up: a vector of (0, 1) has 90 degrees and gives no
    // rotation, while (1, 0) gives -90.
    if (m_spawnDirectionRotatable) m_spawnDirectionRotatable->SetAngle(data.SpawnVector.XY().Angle() - UP);
}

// The last group also stands for any larger number.
void ObjectDispenser::ShowBatchGroup(int batches) {
    // With three groups, 2 batches show the second group, 5 show the third, and 0 show none
    // because number starts at 1.
    int shown = std::min(batches, static_cast<int>(m_spawnObjectGroups.size())), number = 0;
    for (auto& group : m_spawnObjectGroups) group->SetActive(++number == shown);
}

// --- Counting

void ObjectDispenser::AddRemainingWork(level::ProgressCount& count) {
    count.AddDispenser({.collectGuid = CollectObjectGuid(),
                        .collectIndex = CollectIndex(),
                        .collectAmount = RequiredAmount(),
                        .currentAmount = CurrentAmount(),
                        .maxSpawns = Data().MaxSpawnTimes,
                        .spawnsSoFar = m_spawnCount});
}

bool ObjectDispenser::DeprioritizeAsMagicMatchableTarget() {
    return std::ranges::count(m_spawnGuidsToDeprioritizeMagicMatchableTargeting, Data().SpawnGuid) > 0;
}

// Items that have left are counted on the board, or are gone.
int ObjectDispenser::ItemsLeft() const { return Data().SpawnAmount * Data().MaxSpawnTimes - m_dispensedCount; }

rules::ObjectScope ObjectDispenser::DispensedScope(const rules::ObjectScope& scope) const {
    // The copy keeps the caller's search and swaps in the dispensed item as the candidate, so the
    // caller's scope stays unchanged.
    auto dispensed = scope;
    dispensed.ScopeKind = rules::ObjectScope::Kind::Potential;
    dispensed.CheckerGuid = Data().SpawnGuid;
    dispensed.CheckerMatchIndex = Data().SpawnAdditionalIndex;
    dispensed.HpOrState = Data().SpawnHealth;
    return dispensed;
}

CountResult ObjectDispenser::OnSpawnerCount(const rules::ObjectScope& scope) {
    if (!scope.IsInstantiated() || SpawnsBubbles()) return {};
    auto item = scope.TemplateManager->GetSceneObjectByGuid(Data().SpawnGuid);
    if (!item) return {};
    auto dispensed = DispensedScope(scope);
    CountResult each;
    // The template stands in for one item: it is counted itself, and so is whatever it would spawn
    // in turn.
    if (auto counter = item->Find<rules::IMechanicCounterProvider>()) each += counter->OnCount(dispensed);
    if (auto spawner = item->Find<rules::ISpawnerCountProvider>()) each += spawner->OnSpawnerCount(dispensed);
    // An endless supply cannot be multiplied, so only a flag is returned. IsSameElement also
    // catches an item whose template has no counter.
    if (IsInfinite()) return {.IsInfinite = dispensed.IsSameElement() || each.TotalFound() > 0};
    each.SpawnableFound *= ItemsLeft();
    return each;
}

CountResult ObjectDispenser::CountSpawnerMatchables(const rules::ObjectScope& scope) {
    // The result for one item is worked out first and then multiplied. If one item yields 3
    // bubbles and 7 items are left, 21 are found.
    if (!scope.IsInstantiated()) return {};
    CountResult each;
    if (SpawnsBubbles()) {
        if (!scope.HasIndex(Data().SpawnIndex)) return {};
        bool isLarge = BubbleKind(Data().SpawnAdditionalIndex).large;
        each.MatchableFound = isLarge ? objects::Matchable::LARGE_MATCHABLE_COUNTS_AS : 1;
    } else if (auto item = scope.TemplateManager->GetSceneObjectByGuid(Data().SpawnGuid)) {
        // An object that spawns no bubbles itself leaves the count at zero.
        if (auto spawner = item->Find<rules::IMatchableSpawnerCountProvider>())
            each = spawner->CountSpawnerMatchables(DispensedScope(scope));
    }
    if (IsInfinite()) return {.IsInfinite = each.MatchableFound > 0};
    each.MatchableFound *= ItemsLeft();
    return each;
}

COMPONENT(ObjectDispenser);
LEVEL_DATA_KIND(ObjectDispenser, ObjectDispenserData, ObjectDispenserDatas, 14, 15, 16);
LEVEL_OBJECT_PART(ObjectDispenser, objects::ComponentType::ObjectDispenser);

}  // namespace game::mechanics
