// The level that is loaded, and its data.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/contracts/Parameters.h"

namespace game::records {
// Forward declarations are enough here because the interfaces below pass these records only by
// Ref. Code that reads their fields must include the definitions itself.
struct LevelCameraData;
struct LevelGoalsData;
struct TutorialData;
}  // namespace game::records

namespace game::contracts {

class ILoadedLevelInfo {
public:
    virtual ~ILoadedLevelInfo() = default;
    virtual records::DifficultyLabelType DifficultyLabel() const = 0;
    virtual bool IsRewardLevel() const = 0;
    virtual int Difficulty() const = 0;
    virtual int LevelNumber() const = 0;
};

// Unlike the interface above, this one can be written to: the goals, camera and tutorial records
// each have a setter, while the version can only be read.
class ILevelData {
public:
    virtual ~ILevelData() = default;
    virtual Ref<records::LevelGoalsData> LevelGoalData() const = 0;
    virtual void SetLevelGoalData(const Ref<records::LevelGoalsData>& data) = 0;
    virtual std::string LevelVersion() const = 0;
    virtual Ref<records::LevelCameraData> LevelCameraData() const = 0;
    virtual void SetLevelCameraData(const Ref<records::LevelCameraData>& data) = 0;
    // Inside this class the plain name TutorialData means this method, so the record needs its
    // records:: prefix.
    virtual Ref<records::TutorialData> TutorialData() const = 0;
    virtual void SetTutorialData(const Ref<records::TutorialData>& data) = 0;
    virtual Parameters GetLevelDataAnalytics() = 0;
};

}  // namespace game::contracts
