/*
 * Reads levels the way the level tool does, from JSON files in the user folder. SetUp writes the
 * shared templates and a base level, then Read writes the level under test and turns it into
 * LevelData. One test checks how a level and its base are merged, the other that a single error
 * lists the mistakes together.
 */
#include "Support.h"
#include "levels/Document.h"

namespace game {
namespace {

class LevelToolTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_folder = Files::UserFolder();
        Write("core/Templates", R"({ "templates": [ { "guid": "r0ck", "templateReference": "core/Rock" } ] })");
        Write("Base",
              R"({ "objects": [ { "template": "core/Rock", "at": [ 1, 2 ] } ], "spawnDefinition": { "totalAmount": 9,
            "spawnPointSets": [ { "screenId": 1 } ] }, "levelGoalData": { "movesAmount": 5, "goals": [ { "amount": 3 } ] } })");
    }

    // ASSERT_TRUE needs a function that returns void and leaves just this helper. After a failed
    // write the test is marked as failed but still goes on.
    void Write(const std::string& name, std::string_view text) const {
        ASSERT_TRUE(Files::Write(m_folder + "/" + name + ".json", text));
    }

    // The text goes to disk first because Document finds levels by folder and name. The names are
    // declared before the document, so they outlive it.
    Ref<level::LevelData> Read(std::string_view text) const {
        Write("Level", text);
        auto names = Document::ReadNames(m_folder);
        Document document(names);
        document.Add(m_folder, "Level");
        return document.Read();
    }

    std::string m_folder;
};

TEST_F(LevelToolTest, ALevelIsLaidOverTheFileThatItUses) {
    auto level = Read(
        R"({ "use": "Base", "spawnDefinition": { "totalAmount": 40, "matchables": [ { "matchIndex": "Blue", "spawnWeight": 1 } ] },
        "objects": [ { "template": "core/Rock", "at": [ 0, 0 ], "turn": 5, "destroyableDatas": { "health": 2 },
        "path": [ [ 0, 1 ], [ 2, 3, "Sharp" ], [ 3, 0 ] ] } ] })");
    // Fields are merged one by one: the level's own 40 replaces the 9 of Base, while the spawn
    // point set that it doesn't mention stays.
    EXPECT_EQ(level->SpawnDefinition()->TotalAmount, 40);
    EXPECT_EQ(level->SpawnDefinition()->SpawnPointSets.size(), 1u);
    EXPECT_EQ(level->SpawnDefinition()->Matchables[0].MatchIndex, 2);
    ASSERT_EQ(level->LevelObjectDatas.size(), 2u);
    // Lists of objects are joined, not replaced. The rock of Base at 1, 2 comes first and the
    // level's own rock second.
    EXPECT_EQ(level->LevelObjectDatas[0].Position, Vec3(1, 2));
    EXPECT_EQ(level->LevelObjectDatas[1].TemplateGuid, "r0ck");
    // The health is written inside the object but ends up in a list of the whole level, where the
    // InstanceId is the link back to the rock.
    EXPECT_EQ(level->DestroyableDatas[0].InstanceId, level->LevelObjectDatas[1].InstanceId);
    EXPECT_EQ(level->DestroyableDatas[0].Health, 2);
    EXPECT_EQ(level->TerrainPathDatas[0].Path->PointControlList[1].type, PathPointType::Sharp);
}

TEST_F(LevelToolTest, AllMistakesAreToldAtOnce) {
    try {
        // Id 1 is written just once here, so its second use must come from an object that has no
        // id in the text.
        Read(
            R"({ "use": "Base", "levelGoalData": { "moves": 7, "movesAmount": "many" }, "objects": [ { "template": "core/Rok" },
            { "template": "core/Rock", "id": 1, "chainDatas": { "anchorOne": 2, "anchorTwo": 77 } },
            { "template": "core/Rock", "at": [ 1.4, 1.9 ] } ] })");
        ADD_FAILURE() << "was read";
    } catch (const Error& e) {
        std::string told = e.what();
        for (auto mistake : {"levelGoalData has no field \"moves\"", "movesAmount: a number", "\"core/Rok\"",
                             "id 1 is used twice", "unknown id 77", "power-ups hide the object at 1.4, 1.9"})
            EXPECT_NE(told.find(mistake), std::string::npos) << told;
    }
}

}  // namespace
}  // namespace game
