// ObjectLock opens after a number of objects of one kind were destroyed or rescued.
#pragma once
#include "core/level/analytics/RemainingWork.h"
#include "core/mechanics/locks/IconLock.h"

namespace game::mechanics {

// Ties the inherited counting to an ObjectLockData record and to the level's progress estimate.
// LevelDataLoaded hands the level to the base and announces the collection, and the protected
// overrides are hooks that the base calls while items arrive and when the lock opens.
class ObjectLock : public IconLock, public objects::IData<level::ObjectLockData>, public level::IProgressObstacle {
public:
    void OnStart() override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void AddRemainingWork(level::ProgressCount& count) override;
    std::string Validate() override;

    void SaveTo(level::ObjectLockData& data) const override { SaveRecord(data); }

    Kind CollectorKind() override { return Kind::ObjectLock; }

protected:
    void Apply(const level::ObjectLockData& data) override;
    void UpdateVisuals() override;
    void PlayCollectAnimation() override;
    void PlayDestroyAnimation() override;
    void OnOpened() override;
};

}  // namespace game::mechanics
