// How far players usually are in each level after so many moves, from a document beside the levels.
#pragma once
#include "engine/core/Fields.h"

namespace game::level {

ENUM(CompletionMetrics, None, LevelGoals, LevelProgress, LevelHp)

struct LevelCheckpoint {
    float MovesCheckpoint = 0, CompletionPercentage = 0;

    void Describe(Fields& f) { f("MovesCheckpoint", MovesCheckpoint)("CompletionPercentage", CompletionPercentage); }
};

struct LevelCheckpointData {
    int ValidMoveCount = 0;
    CompletionMetrics CompletionMetric = CompletionMetrics::None;
    std::vector<LevelCheckpoint> Checkpoints;

    void Describe(Fields& f) {
        f("ValidMoveCount", ValidMoveCount)("CompletionMetric", CompletionMetric)("Checkpoints", Checkpoints);
    }
};

struct LevelCheckpoints {
    std::map<std::string, LevelCheckpointData> CheckpointsData;  // The keys are names of levels.

    void Describe(Fields& f) { f("CheckpointsData", CheckpointsData); }

    // Returns null if there is none.
    const LevelCheckpointData* GetCheckpointData(const std::string& levelName) const {
        auto it = CheckpointsData.find(levelName);
        return it == CheckpointsData.end() ? nullptr : &it->second;
    }
};

}  // namespace game::level
