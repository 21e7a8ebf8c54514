// ObjectDispenser pushes out a batch of bubbles or objects whenever its counter reaches zero.
#pragma once
#include "core/level/analytics/RemainingWork.h"
#include "core/mechanics/dispensers/DispenserBase.h"
#include "core/rules/safeguard/Counting.h"

namespace game::rules {
struct SpawnUnit;
}

namespace game::mechanics {

class ObjectDispenser : public DispenserBase,
                        public objects::IData<level::ObjectDispenserData>,
                        public rules::ISpawnerCountProvider,
                        public rules::IMatchableSpawnerCountProvider,
                        public level::IProgressObstacle {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void CleanUp() override;
    void AddRemainingWork(level::ProgressCount& count) override;
    bool DeprioritizeAsMagicMatchableTarget() override;
    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;
    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override;
    void SaveTo(level::ObjectDispenserData& data) const override;

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override { OnDispenserLoaded(level); }

    Kind CollectorKind() override { return Kind::Dispenser; }

    bool AllowCapSpawns() override { return !IsInfinite(); }

    // This many batches were started so far.
    int SpawnCount() const { return m_spawnCount; }

protected:
    void Apply(const level::ObjectDispenserData& data) override { ApplyShared(data); }

    bool SpawnAllowed() override { return IsInfinite() || m_spawnCount < Data().MaxSpawnTimes; }

    void Spawn() override;
    void TrySetSpawnCap() override;
    void UpdateVisuals() override;

private:
    bool IsInfinite() const { return Data().MaxSpawnTimes < 1; }

    bool SpawnsBubbles() const { return Data().SpawnType == level::GoalTarget::Matchable; }

    Routine SpawnBatch();
    Routine SpillRemainingBatches();
    rules::SpawnUnit Unit() const;
    void Dispense();
    void ShowBatchGroup(int batches);
    int ItemsLeft() const;
    rules::ObjectScope DispensedScope(const rules::ObjectScope& scope) const;

    float m_numberResetDelay = 0, m_numberSpawnDelay = 0;  // Both are in seconds.
    float m_spawnForceMultiplier = 100;
    std::vector<Ref<SpriteRenderer>> m_spawnObjectIcons, m_spawnObjectChains;
    std::vector<Ref<Entity>> m_spawnObjectGroups;  // The first stands for one batch, the second for two, and so on.
    Ref<Entity> m_spawnDirectionRotatable;
    Ref<CircleCollider> m_spawnerCollider;  // Items appear on its rim.
    std::vector<std::string> m_spawnGuidsToDeprioritizeMagicMatchableTargeting;
    float m_spawnStartScale = 0.5f, m_spawnScaleTime = 0.5f;
    float m_spawnCooldown = 0.02f;  // Items leave at this average interval in seconds.

    int m_spawnCount = 0, m_dispensedCount = 0;
    bool m_cleanUpSpillHandled = false;
};

}  // namespace game::mechanics
