#include "shared/progression/LeaguePoints.h"

#include <algorithm>

namespace game::progression {

using records::DifficultyLabelType;
using records::ScoreSource;

void LeagueValues::Describe(Fields& f) {
    f("winNormalLevel", winNormalLevel)("winHardLevel", winHardLevel)("winExtremeLevel", winExtremeLevel);
    f("useBooster", useBooster)("usePowerUp", usePowerUp)("movesLeft", movesLeft)("firstTryWin", firstTryWin);
}

std::map<ScoreSource, int> LeaguePoints(const LeagueValues& values, const LeagueLevel& level) {
    auto points = [](int64_t value, int64_t count) {
        return static_cast<int>(std::clamp<int64_t>(value * count, 0, INT32_MAX));
    };
    auto win = level.difficulty == DifficultyLabelType::VeryHard
                   ? std::pair(ScoreSource::WinExtremeLevel, values.winExtremeLevel)
               : level.difficulty == DifficultyLabelType::Hard
                   ? std::pair(ScoreSource::WinHardLevel, values.winHardLevel)
                   : std::pair(ScoreSource::WinNormalLevel, values.winNormalLevel);
    int64_t boosters = 0;
    for (auto* name : {"ruskBoosters", "quilloBoosters", "guskBoosters"}) boosters += level.stat(name);
    return {{win.first, points(win.second, level.isWon)},
            {ScoreSource::UseBooster, points(values.useBooster, boosters)},
            {ScoreSource::UsePowerUp, points(values.usePowerUp, level.stat("powerUpsUsed"))},
            {ScoreSource::MovesLeft, points(values.movesLeft, level.stat("movesLeft"))},
            {ScoreSource::FirstTryWin, points(values.firstTryWin, level.isFirstTry)}};
}

}  // namespace game::progression
