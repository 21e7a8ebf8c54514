// A booster that explodes several times, and says of each explosion whether it may set off other boosters.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {

struct MultiExplosionData {
    bool CanTriggerBooster = false;
    void Describe(Fields& f);
};

class MultiExplosionBoosterComponent : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    int MaxExplosionsCount() const { return static_cast<int>(m_explosionDatas.size()); }

    int CurrentExplosionCount() const { return m_currentExplosionCount; }

    void AddExplosion() { ++m_currentExplosionCount; }

    void Reset() { m_currentExplosionCount = 0; }

    bool HasExplosionsRemaining() const { return m_currentExplosionCount < MaxExplosionsCount(); }

    std::optional<MultiExplosionData> GetExplosionData(int index) const;
    bool CurrentExplosionCanTriggerBoosters() const;

private:
    std::vector<MultiExplosionData> m_explosionDatas;
    int m_currentExplosionCount = 0;
};

}  // namespace game::objects
