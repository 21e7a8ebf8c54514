/*
 * Checks a named collection of mixed values: how each kind is written as text, and which types it
 * can be read back as. Reading as a type that does not fit throws instead of converting.
 */
#include "framework/data/Values.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/tween/Ease.h"

namespace game::data {
namespace {

class ValuesTest : public GameTest {};

struct IAnswer {
    virtual ~IAnswer() = default;
    virtual int Answer() = 0;
};

// The second base is unrelated to the first, so reading an oracle as an IAnswer needs a cast
// across the bases.
class Oracle : public ConfigAsset, public IAnswer {
public:
    int Answer() override { return 42; }
};

TEST_F(ValuesTest, EveryKindReadsAsATextAndAsWhatItIs) {
    Values v{{"text", "Hello"}, {"coins", 250}, {"alpha", 0.1f},        {"half", 0.5},
             {"open", true},    {"none", {}},   {"ease", Ease::OutBack}};
    std::string all;
    for (auto& [name, value] : v) all += name + "=" + value.Text() + " ";
    // The values come out in the order in which they were given. The float is written as 0.1,
    // without the digits it would show as a double.
    EXPECT_EQ(all, "text=Hello coins=250 alpha=0.1 half=0.5 open=True none=null ease=OutBack ");
    EXPECT_EQ(v["coins"].Get<int>(), 250);
    EXPECT_EQ(v["coins"].Get<float>(), 250);
    EXPECT_EQ(v["half"].Get<float>(), 0.5f);
    EXPECT_EQ(v["ease"].Get<Ease>(), Ease::OutBack);
    // An empty value reads as the default of the type asked for.
    EXPECT_EQ(v["none"].Get<int>(), 0);
    // A whole number may be read as a float, but a fraction is not cut to an int and a number is
    // not turned into a string.
    EXPECT_THROW(v["text"].Get<int>(), Error);
    EXPECT_THROW(v["alpha"].Get<int>(), Error);
    EXPECT_THROW(v["coins"].Get<std::string>(), Error);
}

TEST_F(ValuesTest, ReferencesLeadToEveryInterfaceAndLambdasAreActions) {
    int calls = 0;
    Values v{{"oracle", New<Oracle>()}, {"action", [&] { ++calls; }}, {"add", Action<int>([&](int n) { calls += n; })}};
    EXPECT_EQ(v["oracle"].Get<Ref<IAnswer>>()->Answer(), 42);
    EXPECT_EQ(v["oracle"].Get<Ref<Oracle>>()->Answer(), 42);
    EXPECT_THROW(v["oracle"].Get<Ref<Entity>>(), Error);
    v["action"].Get<Action<>>()();
    v["add"].Get<Action<int>>()(5);
    // The plain action adds 1 and the one with an argument adds 5.
    EXPECT_EQ(calls, 6);
}

}  // namespace
}  // namespace game::data
