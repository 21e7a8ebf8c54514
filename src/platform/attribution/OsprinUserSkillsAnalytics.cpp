/*
 * Adds up the moves left over from won levels in a record on the device, and copies the sum at
 * levels 10, 15 and 20. The copy is reported by the constructor, so a checkpoint reaches the
 * profile when the next object is made and not when it is won. After the last checkpoint the
 * object stops listening.
 */
#include "platform/attribution/OsprinUserSkillsAnalytics.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"
#include "framework/data/JsonHelper.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::attribution {

using contracts::LevelCompleted;

// Must stay in ascending order, since front and back are read as the first and last checkpoint.
static constexpr std::array CHECKPOINTS = {10, 15, 20};

static UserSkills StoredSkills() {
    return data::JsonHelper::DeserializeNoThrow<UserSkills>(
        DeviceSettings::GetText(OsprinUserSkillsAnalytics::MOVES, "{}"));
}

void UserSkills::Describe(Fields& f) {
    f("lastCheckpoint", lastCheckpoint)("lastCheckpointTotalMoveCount", lastCheckpointTotalMoveCount);
    f("totalRemainingMoves", totalRemainingMoves);
}

std::string UserSkills::Text() const {
    return fmt::format("Last checkpoint at {} with {} moves. Total registered moves : {}", lastCheckpoint,
                       lastCheckpointTotalMoveCount, totalRemainingMoves);
}

OsprinUserSkillsAnalytics::OsprinUserSkillsAnalytics(contracts::IOsprinServices& osprinServices) {
    auto skills = StoredSkills();
    // A player with no checkpoint has 0 here, and nothing is reported.
    if (skills.lastCheckpoint >= CHECKPOINTS.front()) {
        Json fields;
        // With checkpoint 15 and 42 moves, the field move_left_lvl15 is set to 42.
        fields.Set(fmt::format("move_left_lvl{}", skills.lastCheckpoint), skills.lastCheckpointTotalMoveCount);
        osprinServices.SetProfileFields(fields);
    }
    if (skills.lastCheckpoint != CHECKPOINTS.back())
        Signals::Connect<LevelCompleted>(this, &OsprinUserSkillsAnalytics::OnLevelCompleted);
}

void OsprinUserSkillsAnalytics::Dispose() {
    Signals::Disconnect<LevelCompleted>(this, &OsprinUserSkillsAnalytics::OnLevelCompleted);
}

void OsprinUserSkillsAnalytics::OnLevelCompleted(const LevelCompleted& signal) {
    auto skills = StoredSkills();
    skills.totalRemainingMoves += signal.RemainingMoves;
    // The running sum is not reset. With 30 moves at level 10 and 12 more up to level 15, the
    // second checkpoint stores 42.
    if (std::ranges::count(CHECKPOINTS, signal.CurrentLevel) > 0) {
        skills.lastCheckpoint = signal.CurrentLevel;
        skills.lastCheckpointTotalMoveCount = skills.totalRemainingMoves;
    }
    DeviceSettings::SetText(MOVES, ToJson(skills));
    // The record is complete and saved, so later levels must not add to it.
    if (signal.CurrentLevel == CHECKPOINTS.back()) Dispose();
}

}  // namespace game::attribution
