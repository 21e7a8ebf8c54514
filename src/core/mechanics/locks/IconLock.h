// IconLock is the base of the locks that show an icon of what they collect: object locks and lock mechanisms.
#pragma once
#include "core/mechanics/locks/LockBase.h"
#include "engine/Forward.h"

namespace game::rules {
class LevelElementEqualityMapping;
}

namespace game::mechanics {

class IconLock : public LockBase {
public:
    void Describe(Fields& f) override;

protected:
    void ApplyRecord(const level::ObjectLockData& data);
    void SaveRecord(level::ObjectLockData& data) const;

    void OnDestroyableDestroyed(contracts::DestroyedEvent& e) override;
    void RescueAreaReached(contracts::RescueAreaReachedEvent& e) override;
    void UpdateVisuals() override;
    void OnLockActiveStateChange(bool state) override;
    void SetNumber(int number, bool soundEffect) override;
    Ref<Entity> GetFlyTarget() override;

    void SendCollectionStart();
    void SendCollectionComplete();

private:
    bool CollectsObjects(records::GoalType type) const;

    Ref<SpriteRenderer> m_goalSprite;
    Ref<rules::LevelElementEqualityMapping> m_levelElementEqualityMapping;
};

}  // namespace game::mechanics
