// What a level brings in the league. The game counts it, and so does the backend for a league that the game did not
// know yet.
#pragma once
#include <functional>
#include <map>

#include "engine/core/Fields.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::progression {

struct LeagueValues {  // The points for each win, booster, power-up, move that is left, and first try.
    int winNormalLevel = 0, winHardLevel = 0, winExtremeLevel = 0;
    int useBooster = 0, usePowerUp = 0, movesLeft = 0, firstTryWin = 0;

    void Describe(Fields& f);
};

struct LeagueLevel {
    records::DifficultyLabelType difficulty = records::DifficultyLabelType::Normal;
    bool isWon = true, isFirstTry = false;
    std::function<int(const char* name)> stat;  // Reads the level's summary. It returns 0 or more.
};

std::map<records::ScoreSource, int> LeaguePoints(const LeagueValues& values, const LeagueLevel& level);

}  // namespace game::progression
