// Measures how easily a new player wins the first levels, by the moves that are left over.
#pragma once
#include "engine/core/Fields.h"
#include "shared/Forward.h"

namespace game::attribution {

struct UserSkills {
    int lastCheckpoint = 0;                // The last checkpoint level that was won.
    int lastCheckpointTotalMoveCount = 0;  // The total of the moves left over at that level.
    int totalRemainingMoves = 0;

    void Describe(Fields& f);
    std::string Text() const;
};

// Each login makes a new one, which reports the checkpoint that is stored at that time as a profile field.
class OsprinUserSkillsAnalytics : public Object {
public:
    static constexpr const char* MOVES = "Moves";  // The device setting that holds the record.

    explicit OsprinUserSkillsAnalytics(contracts::IOsprinServices& osprinServices);
    void Dispose();

private:
    void OnLevelCompleted(const contracts::LevelCompleted& signal);
};

}  // namespace game::attribution
