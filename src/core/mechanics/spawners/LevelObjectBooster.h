// LevelObjectBooster is a booster bird that the level document places directly.
#pragma once
#include "core/boosters/ball/BoosterBall.h"
#include "core/objects/LevelElement.h"
#include "engine/core/Fields.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::mechanics {

// Apply() and SaveTo() carry Level and BlastFlag. InstanceId is part of the record but is not
// copied by either of them.
struct LevelObjectBoosterData {
    int InstanceId = 0, Level = 0;
    records::BlastFlag BlastFlag = records::BlastFlag::None;

    void Describe(Fields& f);
};

class LevelObjectBooster : public boosters::BoosterBall, public objects::IData<LevelObjectBoosterData> {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void SaveTo(LevelObjectBoosterData& data) const override;

protected:
    // This stores values without starting anything; JoinLevel() does the setup when the level
    // start is signalled.
    void Apply(const LevelObjectBoosterData& data) override;

private:
    void JoinLevel();
};

}  // namespace game::mechanics
