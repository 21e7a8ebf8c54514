#include "Support.h"
#include "core/level/root/TemplateManager.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnSequence.h"
#include "engine/scene/Assets.h"

namespace game::rules {
namespace {

class SpawnBatchBuilderTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        session.SpawnData = New<level::SpawnDefinitionData>();
        session.TemplateManager = New<level::TemplateManager>();
        auto egg = Assets::Template("Egg", Json::Parse(R"({"Spawnable": {"type": "Rescuable"}})"));
        session.TemplateManager->AddDynamicSpawnableTemplate(egg, "egg", "");
    }

    std::vector<level::MatchableDefinition>& Bubbles() { return session.SpawnData->Matchables; }

    std::vector<level::SpawnableDefinition>& Things() { return session.SpawnData->Spawnables; }

    SpawnBatch Build(int amount, bool useNewSpawnBatching = true) {
        session.SpawnData->TotalAmount = amount;
        return SpawnDefinitions::GetSpawnBatch(session, {}, {}, 0, useNewSpawnBatching);
    }

    static std::string Text(
        const SpawnBatch& batch) {  // The letters a to f are colours, capitals large bubbles, * magic ones, # others.
        std::string text;
        for (auto& unit : batch.SpawnUnits) {
            text += unit.Matchable ? static_cast<char>((unit.Health > 1 ? 'A' : 'a') + unit.Index) : '#';
            if (unit.Matchable && unit.AdditionalIndex > 1) text += '*';
        }
        return text;
    }

    SessionSpawnData session;
};

TEST_F(SpawnBatchBuilderTest, LeastCountsComeFirst) {
    struct Case {
        int amount, least, mostInBatch;
        std::string batch;
    };

    for (auto& [amount, least, mostInBatch, batch] :
         {Case{10, 10, 0, "bbbbb"}, {20, 5, 2, "bbb"}, {20, 3, 0, "bbb"}, {1, 5, 0, "b"}, {0, 5, 0, ""}}) {
        Bubbles() = {{.MatchIndex = 1, .MinTotalCount = least, .MaxBatchCount = mostInBatch}};
        EXPECT_EQ(Text(Build(amount)), batch) << amount << " " << least;
    }
    Bubbles().clear();
    Things() = {{.SpawnGuid = "egg", .MinTotalCount = 2}, {.SpawnGuid = "unknown", .MinTotalCount = 2}};
    EXPECT_EQ(Text(Build(9)), "##");
}

TEST_F(SpawnBatchBuilderTest, WeightsDecideWithinTheLimits) {
    for (bool useNew : {true, false}) {
        Bubbles() = {{.MatchIndex = 0, .SpawnWeight = 9},
                     {.MatchIndex = 1, .MaxBatchCount = 2, .SpawnWeight = 9},
                     {.MatchIndex = 2, .MaxTotalCount = 3, .SpawnWeight = 9},
                     {.MatchIndex = 3, .SpawnWeight = 9},
                     {.MatchIndex = 4, .SpawnWeight = 9, .SpawnScreen = 2},
                     {.MatchIndex = 5}};
        session.GoalSpawnLimits = {{"3", 4}};
        auto text = Text(Build(40, useNew));
        std::sort(text.begin(), text.end());
        EXPECT_EQ(text, std::string(31, 'a') + "bbcccdddd") << useNew;
        EXPECT_EQ(session.GoalSpawnLimits->At("3"), 0);
    }
}

TEST_F(SpawnBatchBuilderTest, AThingDrawnByWeightIsTheLastOfItsBatch) {
    Bubbles() = {{.SpawnWeight = 1}};
    Things() = {{.SpawnGuid = "egg", .SpawnWeight = 1, .SpawnOrder = 1}};
    for (int i = 0; i < 20; ++i) {
        auto batch = Build(30);
        EXPECT_LT(batch.SpawnUnits.size(), 30u);
        EXPECT_EQ(Text(batch).find('#'), batch.SpawnUnits.size() - 1);
    }
}

TEST_F(SpawnBatchBuilderTest, MechanicsAskForBubbles) {
    Bubbles() = {{.MatchIndex = 4, .SpawnWeight = 1, .SpawnOrder = 7, .SpawnPoint = 2}};
    for (auto [color, isLarge, batch] : {std::tuple(5, false, "f"), {2, true, "C"}, {-1, true, "E"}}) {
        session.MatchableSpawnQueue = {{.color = color, .isLarge = isLarge, .count = 1}};
        auto built = Build(1);
        EXPECT_EQ(Text(built), batch);
        EXPECT_EQ(built.SpawnUnits[0].SpawnPoint, 2);
        EXPECT_EQ(built.SpawnUnits[0].SpawnOrder, 7);
    }
}

TEST_F(SpawnBatchBuilderTest, MagicIsGivenToTheNextBubbles) {
    Bubbles() = {{.MatchIndex = 0, .MinTotalCount = 1}, {.MatchIndex = 1, .MinTotalCount = 1, .Large = true}};
    session.QueuedMagic = 1;
    session.QueuedMagicLarge = 1;
    EXPECT_EQ(Text(Build(9)), "a*B");
    Bubbles().pop_back();
    EXPECT_EQ(Text(Build(9)), "A*");
    EXPECT_EQ(Text(Build(9)), "a");
}

TEST_F(SpawnBatchBuilderTest, SafeguardsGetMoreThanTheBoardAsksFor) {
    session.SafeguardMatchableSpawnQueue = {{.color = 2, .count = 3}};
    session.SafeguardSpawnableSpawnQueue = {{.SpawnGuid = "egg"}};
    EXPECT_EQ(Text(Build(0)), "ccc#");
    EXPECT_EQ(Text(Build(0)), "");
}

TEST_F(SpawnBatchBuilderTest, TheSameSeedSpawnsTheSame) {
    for (int color = 0; color < 6; ++color) Bubbles().push_back({.MatchIndex = color, .SpawnWeight = color + 1});
    std::set<std::string> batches;
    for (int run = 0; run < 4; ++run) {
        Random::Shared().Seed(static_cast<uint64_t>(run / 2));
        batches.insert(Text(Build(60)));
    }
    EXPECT_EQ(batches.size(), 2u);
}

TEST_F(SpawnBatchBuilderTest, ABrokenAmountDoesNotFillTheMemory) {
    Bubbles() = {{.SpawnWeight = 1}};
    EXPECT_LE(Build(std::numeric_limits<int>::max()).SpawnUnits.size(), 1000u);
}

// --- sequences of colours

TEST_F(SpawnBatchBuilderTest, SequencesOrderTheColoursOfABatch) {
    using enum records::SpawnDefinitionsAdjustType;
    auto sequenced = [&](auto type, const std::string& colors) {
        SpawnDefinitions::SetSequenceModifier(MakeSpawnSequence(type));
        SpawnBatch batch;
        for (char color : colors)
            batch.Add(color == '#' ? SpawnUnit::Thing("egg") : SpawnUnit::Bubble({.color = color - 'a'}));
        SpawnDefinitions::SequenceModifier()->UpdateSpawnSequence(batch.SpawnUnits, {});
        batch.SortSpawnUnitsByPriority();
        return Text(batch);
    };
    EXPECT_EQ(sequenced(Grouped, "abcbcc"), "cccbba");
    EXPECT_EQ(sequenced(Mixed, "abbb"), "bbab");
    EXPECT_EQ(sequenced(Mixed, "aabbbb"), "babbab");
    EXPECT_EQ(sequenced(SmallGroups, "cbcb#"), "bbcc#");  // They are sorted by colour only.
    EXPECT_EQ(MakeSpawnSequence(Reset), nullptr);
}

TEST_F(SpawnBatchBuilderTest, TheTopOfTheBoardBelongsToTheGroups) {
    SpawnDefinitions::Spawnables board;
    for (int i = 0; i < 9; ++i) {
        auto piece = Entity::Make("Piece")->Add<objects::Spawnable>();
        piece->SetIndex(i == 0 ? 2 : i < 4 ? 1 : 5);
        piece->Owner()->SetPosition({0, static_cast<float>(i)});  // The lowest one is too deep.
        board.push_back(piece);
    }
    SpawnBatch batch;
    for (int color : {1, 0, 0, 2, 2}) batch.Add(SpawnUnit::Bubble({.color = color}));
    EXPECT_TRUE(
        MakeSpawnSequence(records::SpawnDefinitionsAdjustType::Grouped)->UpdateSpawnSequence(batch.SpawnUnits, board));
    std::vector<float> orders;
    for (auto& unit : batch.SpawnUnits) orders.push_back(unit.SpawnOrder);
    EXPECT_EQ(orders, (std::vector<float>{0, 0.25f, 0.25f, 0.5f, 0.5f}));
}

}  // namespace
}  // namespace game::rules
