/*
 * Asks single elements how many items of a kind they can still release, which the goal safeguard
 * needs to know. Each case builds a board with one source, looks up the guid of the item through
 * the template manager and compares the answer.
 */
#include "core/mechanics/Releasing.h"

#include "core/level/root/TemplateManager.h"
#include "core/mechanics/ElementBoard.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "engine/scene/Assets.h"

namespace game::mechanics {

struct ReleasingTest : GameTest {};

TEST_F(ReleasingTest, EachSourceTellsTheSafeguardHowManyItemsItCanStillGive) {
    // A real count is never below 0, so -1 can stand for the infinite flag in the table.
    constexpr int ENDLESS = -1;

    struct Case {
        const char *source, *record, *item;
        int color, expected;
    };

    constexpr auto GREEN_3 = R"("destroyableDatas": { "health": 3, "matchIndex": "Green", "extraData": 2 })";
    // The bush, the jumbo jelly and the burr give 3 health times 2 extra, which is 6. The bar
    // gives one for each health, and the honey a single bee. An item or colour that the source
    // does not release counts 0. A hive gives 2 times 4, or has no end when its record lacks a
    // count.
    const Case CASES[] = {
        {"jumbo/JumboBush", GREEN_3, "jumbo/Berry", -1, 6},
        {"jumbo/JumboBush", GREEN_3, "jumbo/Stone", -1, 0},
        {"jelly/JumboJelly", GREEN_3, "jelly/Jelly", GREEN, 6},
        {"jelly/JumboJelly", GREEN_3, "jelly/Jelly", BLUE, 0},
        {"bars/JellyBar", GREEN_3, "jelly/Jelly", GREEN, 3},
        {"honey/Honey", GREEN_3, "honey/Bee", -1, 1},
        {"puffballs/PlacedBurr", GREEN_3, "puffballs/Burr", -1, 6},
        {"honey/Beehive", R"("m_beehiveDatas": { "m_spawnCount": 2, "m_SpawnAmount": 4 })", "honey/Bee", -1, 8},
        {"honey/Beehive", R"("m_beehiveDatas": { "m_SpawnAmount": 1 })", "honey/Bee", -1, ENDLESS}};
    for (auto& [source, record, item, color, expected] : CASES) {
        SCOPED_TRACE(fmt::format("{} gives {}", source, item));
        SmallBoard board({"#"}, fmt::format(R"({{ "#": {{ "template": "core/{}", {} }} }})", source, record).c_str());
        auto& templates = board.level->TemplateManagerRef();
        auto count = board.Get<rules::ISpawnerCountProvider>(0, 0)->OnSpawnerCount(
            {.TargetGuid = templates->GetSpawnableTemplateGuid(Assets::Get<Entity>(std::string("core/") + item)),
             .TargetMatchIndex = color,
             .TemplateManager = templates,
             .ElementEqualityMapping = templates->LevelElementEqualityMapping()});
        EXPECT_EQ(count.IsInfinite ? ENDLESS : count.SpawnableFound, expected);
    }
}

}  // namespace game::mechanics
