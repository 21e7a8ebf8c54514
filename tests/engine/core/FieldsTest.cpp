/*
 * Tests how records are read from JSON and written back through their Describe methods, which pair
 * each key with a field for both directions. The sample types mix lists, maps, enums, references
 * and values that may be absent. Further tests cover error messages, Unicode text, curves and
 * random ranges.
 */
#include "Support.h"

namespace game {
namespace {

// Values count on from the last one given, so Sour is 4. The shift binds tighter than the bar, so
// Both is 3 | 4 = 7.
ENUM(Flavour, None, Sweet = 3, Sour, Both = Sweet | 1 << 2)
ENUM_OF(Flags, uint64_t, Low = 1, High = 0x10000000000)

struct Part {
    std::string name = "unnamed";
    int amount = 1;

    void Describe(Fields& f) { f("part_name", name)("amount", amount); }
};

struct Recipe {
    std::vector<Part> parts;
    OrderedMap<std::string, float> prices;
    std::map<Flavour, int> votes;
    // The default is not null, so a null in the text has to clear it actively.
    std::optional<std::string> note = "old";
    Ref<Part> best;
    Flavour flavour = Flavour::None, stored = Flavour::Sour;
    Vec2 size;
    Color colour;

    void Describe(Fields& f) {
        f("parts", parts)("prices", prices)("votes", votes)("note", note)("best", best)("flavour", flavour);
        // This enum is stored as its number, whereas flavour above is stored by name.
        f.Number("stored", stored)("size", size)("colour", colour);
    }
};

class FieldsTest : public GameTest {};

TEST_F(FieldsTest, RecordsSurviveTheWayThroughText) {
    // The input is loose on purpose: a key in capitals, an unknown member, 2.0 for an integer and
    // an enum name in small letters are all accepted. Missing members keep their defaults.
    auto r = FromJson<Recipe>(R"({"PARTS": [{"part_name": "egg"}, {"amount": 2.0, "unknown": []}],
        "prices": {"z": 0.1, "a": 2}, "votes": {"Sour": 5}, "note": null, "best": {"amount": 9},
        "flavour": "sour", "stored": 3, "size": [1, 2.5], "colour": "#ff8000"})");
    EXPECT_EQ(r.parts.at(0).name, "egg");
    EXPECT_EQ(r.parts.at(1).amount, 2);
    EXPECT_EQ(r.best->name, "unnamed");
    EXPECT_FALSE(r.note);
    // Writing is strict where reading was loose: keys and enum names get their declared spelling,
    // whole floats keep a ".0", and prices stay in the order they were read, z before a.
    EXPECT_EQ(
        ToJson(r),
        R"({"parts":[{"part_name":"egg","amount":1},{"part_name":"unnamed","amount":2}],"prices":{"z":0.1,"a":2.0},)"
        R"("votes":{"Sour":5},"note":null,"best":{"part_name":"unnamed","amount":9},"flavour":"Sour","stored":3,)"
        R"("size":[1.0,2.5],"colour":"#ff8000"})");
    EXPECT_EQ(EnumOf(Flavour()).Parse("Both"), 7);
    // This value is 2 to the 40th, so it would be lost if enums were handled as 32-bit numbers.
    EXPECT_EQ(ToString(Flags::High), "High");
    // A value without a name is written as its number.
    EXPECT_EQ(ToString(static_cast<Flavour>(99)), "99");
}

TEST_F(FieldsTest, MistakesNameTheirPlace) {
    struct {
        const char* text;
        const char* message;
    } cases[] = {
        {R"({"parts": [{}, {"amount": "many"}]})", "parts[1].amount: a number is expected, not \"many\""},
        {R"({"parts": [{"amount": 3000000000}]})", "parts[0].amount: a smaller number is expected, not 3000000000"},
        {R"({"parts": {}})", "parts: a list is expected, not {}"},
        {R"({"flavour": "Bitter"})", "flavour: Flavour is expected, not \"Bitter\""},
        {R"({"colour": "red"})", "colour: a colour such as \"#ff8800\" is expected, not \"red\""},
        {"{\n  \"note\": tru\n}", "at line 2, column 11"},
        {"{\"parts\": [1, 2", "JSON: "},
        {"", "JSON: the text is empty"},
    };

    for (auto& c : cases) {
        try {
            FromJson<Recipe>(c.text);
            ADD_FAILURE() << "accepted: " << c.text;
        } catch (const JsonError& e) {
            EXPECT_NE(std::string(e.what()).find(c.message), std::string::npos) << e.what();
        }
    }
    // Very deep nesting must end in an ordinary error too.
    EXPECT_THROW(Json::Parse(std::string(100'000, '[')), JsonError);
}

TEST_F(FieldsTest, TextsKeepEveryCharacter) {
    std::string text = "a\"\\\n\t\x01 Z\xC3\xBC \xF0\x9F\x8E\x88";
    EXPECT_EQ(Json::Parse(Json(text).Write()).AsText(), text);
    std::size_t at = 0;
    std::u32string points;
    while (at < text.size()) points += NextCodePoint(text, at);
    std::string again;
    for (auto c : points) AppendUtf8(again, c);
    EXPECT_EQ(again, text);
    at = 0;
    // The first byte announces three bytes but only two follow, so the replacement character is
    // returned.
    EXPECT_EQ(NextCodePoint("\xE2\x82", at), U'\xFFFD');  // It is cut in the middle.
}

TEST_F(FieldsTest, CurvesAndRandomNumbersKeepTheirEnds) {
    auto curve = FromJson<Curve>("[[0, 1], [2, 5], [4, 5]]");

    struct {
        // Between two keys the value runs in a straight line: at 1, halfway from 1 to 5, it is 3.
        // Before the first key and after the last the end values hold.
        float time, value;
    } cases[] = {{-1, 1}, {0, 1}, {1, 3}, {2, 5}, {3, 5}, {9, 5}};

    for (auto& c : cases) EXPECT_FLOAT_EQ(curve.Evaluate(c.time), c.value) << c.time;
    EXPECT_EQ(FromJson<Curve>(ToJson(curve)), curve);

    Random random(5);
    int seen[3] = {};
    // The upper bound is excluded, and a 3 would write past the array. Each of the three values
    // should come up about 1000 times.
    for (int i = 0; i < 3000; ++i) ++seen[random.Range(0, 3)];
    for (int n : seen) EXPECT_NEAR(n, 1000, 150);
    EXPECT_EQ(random.Range(4, 4), 4);
}

}  // namespace
}  // namespace game
