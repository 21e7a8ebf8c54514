#include "framework/data/JsonHelper.h"

#include "Support.h"
#include "framework/data/DictionaryHelper.h"
#include "framework/data/JsonExport.h"

namespace game::data {
namespace {

ENUM(TextState, Unset, UpToDate, OutOfDate)
WIRE_NAMES(TextState, "unset", "upToDate", "stale")

struct Note {
    int c = 3, a = 1, first = 0;
    std::string b;
    std::optional<std::string> Title;
    OrderedMap<std::string, int> counts;
    TextState state = TextState::Unset;
    Ref<Note> next;

    void Describe(Fields& f) {
        f("c", c)("a", a)("b", b)("Title", Title)("counts", counts)("state", state)("next", next);
        f.Ordered(1, "z", first);
    }
};

class JsonHelperTest : public GameTest {
protected:
    static Note Make() {
        Note note;
        note.counts["y"] = 2;
        note.counts["x"] = 1;
        note.state = TextState::OutOfDate;
        return note;
    }
};

TEST_F(JsonHelperTest, WritesTheCommonForm) {
    auto note = Make();
    EXPECT_EQ(JsonHelper::Serialize(note),
              R"({"c":3,"a":1,"b":"","Title":null,"counts":{"y":2,"x":1},"state":"stale","next":null,"z":0})");
    note.next = New<Note>();
    EXPECT_EQ(JsonHelper::SerializeWithSortedProperties(note),
              R"({"z":0,"a":1,"b":"","c":3,"counts":{"y":2,"x":1},"next":)"
              R"({"z":0,"a":1,"b":"","c":3,"counts":{},"next":null,"state":"unset","Title":null},)"
              R"("state":"stale","Title":null})");
    EXPECT_EQ(JsonHelper::Format(R"({"a":[1,{"b":"c"}],"d":{}})"),
              "{\n  \"a\": [\n    1,\n    {\n      \"b\": \"c\"\n    }\n  ],\n  \"d\": {}\n}");
}

TEST_F(JsonHelperTest, ARecordThatHoldsItselfIsAnError) {
    auto note = New<Note>();
    note->next = note;
    EXPECT_THROW(JsonHelper::Serialize(note), JsonError);
    note->next = nullptr;
}

TEST_F(JsonHelperTest, ReadsWhatItCanAndSaysWhenItCannot) {
    for (auto name : {"\"stale\"", "\"STALE\"", "\"OutOfDate\"", "2"})
        EXPECT_EQ(JsonHelper::Deserialize<TextState>(name), TextState::OutOfDate) << name;
    auto untyped = JsonHelper::Deserialize<Json>(R"({"n": {"big": 5000000000, "f": 1.0}})");
    EXPECT_EQ(untyped["n"]["big"].AsInt(), 5'000'000'000);
    EXPECT_EQ(untyped["n"]["f"].GetKind(), Json::Number);

    EXPECT_THROW(JsonHelper::Deserialize<Note>(R"({"a": "many"})"), JsonError);
    EXPECT_EQ(JsonHelper::DeserializeNoThrow<Note>(R"({"c": 9, "a": "many"})").c, 3);
    EXPECT_FALSE(JsonHelper::DeserializeNoThrow<Ref<Note>>("{"));
    EXPECT_TRUE(JsonHelper::DeserializeNoThrow<Ref<Note>>("{}"));
    EXPECT_EQ(JsonHelper::DeserializeNoThrow<int>("\"x\""), 0);
}

TEST_F(JsonHelperTest, ToolsKeepRecordsInFiles) {
    auto path = Files::CacheFolder() + "/tools/note.json";
    auto note = Make();
    ASSERT_TRUE(JsonExport::Export(note, path, true, true));
    EXPECT_EQ(Files::Read(path).text, JsonHelper::SerializeWithSortedProperties(note, Formatting::Indented));
    EXPECT_EQ(JsonExport::Import<Note>(path).counts["y"], 2);
    EXPECT_FALSE(JsonExport::Export("{}", path + "/below"));
    EXPECT_THROW(JsonExport::Import<Note>(path + "x"), Error);
}

TEST_F(JsonHelperTest, DictionariesMergeOneLevelDeep) {
    const auto theirs = Json::Parse(R"({"x": {"y": {"b": 2}, "n": 1}, "t": "new"})");

    struct {
        bool recursive;
        const char* result;
    } cases[] = {{true, R"({"x":{"y":{"b":2},"k":0,"n":1},"t":"new"})"},
                 {false, R"({"x":{"y":{"b":2},"n":1},"t":"new"})"}};

    for (auto& c : cases) {
        auto mine = Json::Parse(R"({"x": {"y": {"a": 1}, "k": 0}, "t": "old"})");
        DictionaryHelper::MergeDictionary(mine, theirs, c.recursive);
        EXPECT_EQ(mine.Write(), c.result);
    }
    Json mine;
    EXPECT_THROW(DictionaryHelper::MergeDictionary(mine, Json()), ArgumentError);

    OrderedMap<std::string, std::optional<std::string>> texts, more;
    texts["a"] = "1";
    more["b"] = std::nullopt;
    DictionaryHelper::MergeDictionaryIfNotNull(texts, &more);
    DictionaryHelper::MergeDictionaryIfNotNull<decltype(texts)>(texts, nullptr);
    EXPECT_EQ(DictionaryHelper::DictionaryToJson(texts), "{a:1,b:null}");
}

}  // namespace
}  // namespace game::data
