/*
 * Checks how spawn units are counted and sorted. The equality mapping comes first, because a batch
 * uses it, through the session data, to decide which guids and colours count as one another. The
 * batch is then counted with equality on and off, and sorted by order and colour. The last test
 * needs no batch and covers the amounts for single screens.
 */
#include "core/rules/spawn/SpawnBatch.h"

#include "Support.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/spawn/SpawnDefinitions.h"

namespace game::rules {
namespace {

class SpawnBatchTest : public GameTest {
protected:
    // C stands in two groups, which makes the order of the arguments matter in the first test.
    static Ref<LevelElementEqualityMapping> Mapping() {
        auto mapping = New<LevelElementEqualityMapping>();
        ReadJson(Json::Parse(R"({"m_countAsSame": [{"Objects": [{"guid": "A"}, {"guid": "B"}, {"guid": "C"}]},
            {"Objects": [{"guid": "C"}, {"guid": "D"}]}], "m_countAsMatchables": [{"guid": "trapped"}]})"),
                 *mapping);
        return mapping;
    }

    template <class T> static void ReadJson(const Json& json, T& asset) {
        Fields f(json);
        asset.Describe(f);
    }

    struct Sequence : ISpawnSequenceModifier {
        bool UpdateSpawnSequence(std::vector<SpawnUnit>&, const std::vector<Ref<objects::Spawnable>>&) override {
            return false;
        }
    };
};

TEST_F(SpawnBatchTest, TemplatesOfOneGroupAreOneElement) {
    auto mapping = Mapping();
    // The first group that holds the first argument decides. C is found in A, B, C, where D is
    // missing, so C,D is false. D is found in C, D, so D,C is true.
    for (auto [wanted, other, same] : {std::tuple("A", "C", true),
                                       {"B", "C", true},
                                       {"C", "D", false},
                                       {"D", "C", true},
                                       {"X", "X", true},
                                       {"X", "A", false},
                                       {"", "A", false},
                                       {"", "", true}})
        EXPECT_EQ(mapping->CountsAsSameObject(wanted, other), same) << wanted << "," << other;
    EXPECT_EQ(mapping->GetEqualObjectsListFirst("C"), "A");
    // The guid asked for is left out of its own list, unless it has no equals and is the whole
    // list.
    EXPECT_EQ(mapping->GetEqualObjectGuids("B"), (std::vector<std::string>{"A", "C"}));
    EXPECT_EQ(mapping->GetEqualObjectGuids("X"), std::vector<std::string>{"X"});
}

TEST_F(SpawnBatchTest, ABatchCountsWhatItHolds) {
    SessionSpawnData data;
    data.SpawnData = New<level::SpawnDefinitionData>();
    data.LevelElementEqualityMapping = Mapping();
    SpawnBatch batch;
    batch.Add(SpawnUnit::Bubble({.color = 2, .isChained = true, .isMagic = true, .isLarge = true}));
    batch.Add(SpawnUnit::Thing("trapped", {.variant = 2}));
    batch.Add(SpawnUnit::Thing("B"));
    // Chained adds 1 and magic adds 2.
    EXPECT_EQ(batch.SpawnUnits[0].AdditionalIndex, 3);
    EXPECT_EQ(batch.SpawnUnits[0].Health, 2);
    EXPECT_EQ(batch.TotalCount(), 3);
    // The trapped thing is mapped as a matchable and its variant 2 is read as a colour, so it
    // counts beside the bubble. B counts for A through their group. Both matches go when equality
    // is switched off.
    EXPECT_EQ(batch.GetMatchableCount(2, data), 2);
    EXPECT_EQ(batch.GetSpawnableCount("A", data), 1);
    data.SpawnData->UseElementEquality = false;
    EXPECT_EQ(batch.GetMatchableCount(2, data), 1);
    EXPECT_EQ(batch.GetSpawnableCount("A", data), 0);
}

TEST_F(SpawnBatchTest, UnitsComeByOrderAndWithASequenceByColour) {
    SpawnBatch batch;
    for (int i = 0; i < 60; ++i) {
        SpawnPlace place{.order = i % 2};
        batch.Add(i % 4 ? SpawnUnit::Bubble({.color = i * 7 % 6, .place = place})
                        : SpawnUnit::Thing("egg", {.place = place}));
    }
    batch.ShuffleSpawnUnits({});
    EXPECT_EQ(batch.SpawnUnits.size(), 60u);
    // The modifier sorts nothing itself, so the colour order checked below has to come from the
    // batch.
    SpawnDefinitions::SetSequenceModifier(New<Sequence>());
    batch.SortSpawnUnitsByPriority();
    int color = 0;
    float order = 0;
    for (auto& unit : batch.SpawnUnits) {
        EXPECT_GE(unit.SpawnOrder, order);
        // Colours start again from 0 when the order rises. The exchange stores the current value
        // and hands back the previous one, so neighbours are compared. Eggs have no colour to
        // check.
        if (unit.SpawnOrder > std::exchange(order, unit.SpawnOrder)) color = 0;
        if (unit.Matchable) EXPECT_GE(unit.Index, std::exchange(color, unit.Index));
    }
}

TEST_F(SpawnBatchTest, ScreensMayHaveAmountsOfTheirOwn) {
    level::SpawnDefinitionData data;
    data.TotalAmount = 50;
    data.TotalAmountPerScreen = {0, 30};
    EXPECT_EQ(data.GetTotalAmount(1), 50);
    data.MaxAmountPerScreenEnabled = true;
    // An entry of 0 and a screen outside the list, here -1 and 2, fall back to the common 50.
    for (auto [screen, amount] : {std::pair(-1, 50), {0, 50}, {1, 30}, {2, 50}})
        EXPECT_EQ(data.GetTotalAmount(screen), amount) << screen;
}

}  // namespace
}  // namespace game::rules
