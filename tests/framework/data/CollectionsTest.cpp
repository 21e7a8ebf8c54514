#include "Support.h"
#include "framework/data/ComponentHelper.h"
#include "framework/data/DictionaryExt.h"
#include "framework/data/EnumExt.h"
#include "framework/data/ListExt.h"

namespace game::data {
namespace {

class CollectionsTest : public GameTest {
protected:
    const std::string letters = "ABCDE";
    std::vector<char> list{letters.begin(), letters.end()};

    static std::string Text(const std::vector<char>& l) { return {l.begin(), l.end()}; }
};

TEST_F(CollectionsTest, PicksFollowTheWeights) {
    struct {
        std::vector<int> weights;
        const char* picked;
    } cases[] = {{{0, 5, -3, 5}, "BD"}, {{0, 0}, "ABCDE"}, {{0, 0, 0, 0, 1, 1}, "ABCDE"}, {{}, "ABCDE"}};

    for (auto& c : cases) {
        std::set<char> picked;
        for (int i = 0; i < 300; ++i) picked.insert(ListExt::GetRandomElementWithWeights(list, c.weights));
        EXPECT_EQ(std::string(picked.begin(), picked.end()), c.picked);
    }
    list.clear();
    EXPECT_THROW(ListExt::GetRandomElement(list), ArgumentError);
}

TEST_F(CollectionsTest, ShufflesOnlyWhatIsAskedFor) {
    auto first = list, second = list;
    Random a(7), b(7);
    ListExt::Shuffle(first, a, 3);
    ListExt::Shuffle(second, b, 3);
    EXPECT_EQ(first, second);
    EXPECT_EQ(Text(first).substr(3), "DE");
    EXPECT_TRUE(std::is_permutation(first.begin(), first.end(), list.begin()));
    std::set<std::string> seen;
    for (int i = 0; i < 100; ++i) seen.insert(Text(ListExt::Shuffled(std::vector{'A', 'B', 'C'})));
    EXPECT_EQ(seen.size(), 6u);
    EXPECT_THROW(ListExt::Shuffle(list, 6), ArgumentError);
}

TEST_F(CollectionsTest, AWindowScrollsRound) {
    struct {
        int active, size, visible;
        const char* window;
    } cases[] = {{0, 3, 3, "EAB"}, {0, 3, 6, "ABCDE"}, {9, 7, 5, "BCDEABC"}, {-1, 2, 2, "DE"}};

    for (auto& c : cases) EXPECT_EQ(Text(ListExt::GetInfiniteWindow(list, c.active, c.size, c.visible)), c.window);
    EXPECT_TRUE(ListExt::GetInfiniteWindow(std::vector<char>(), 0, 3, 0).empty());
}

TEST_F(CollectionsTest, StacksListsAndMaps) {
    ListExt::Push(list, 'F');
    EXPECT_EQ(ListExt::Peek(list), 'F');
    EXPECT_EQ(ListExt::Pop(list), 'F');
    EXPECT_EQ(Text(ArrayExt::RemoveAt(list, 1)), "ACDE");
    EXPECT_EQ(ListExt::At(list, 4), 'E');
    EXPECT_EQ(ListExt::At(list, 5), '\0');
    EXPECT_EQ(ListExt::At(list, -1), '\0');
    list.clear();
    EXPECT_THROW(ListExt::Pop(list), Error);

    OrderedMap<std::string, std::string> map;
    DictionaryExt::AddOrAppend(map, "k", "");
    DictionaryExt::AddOrAppend(map, "k", "y");
    DictionaryExt::AddOrSet(map, "j", "1");
    DictionaryExt::AddOrSet(map, "j", "2");
    EXPECT_EQ(DictionaryExt::toJson(map), R"({"k":", y","j":"2"})");

    auto there = Entity::Make("there"), gone = Entity::Make("gone");
    DestroyNow(gone);
    std::vector<Ref<Entity>> objects{nullptr, gone, there};
    for (auto& object : EnumExt::SkipNull(objects)) EXPECT_EQ(object, there);
    EXPECT_EQ(EnumExt::FindIndex(objects, [&](auto& o) { return o == there; }), 2);
}

}  // namespace
}  // namespace game::data
