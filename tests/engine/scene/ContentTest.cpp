/*
 * Writes small JSON files into a folder of its own and checks what the engine makes of them:
 * templates, config assets, scenes and merged shared files. The fixture points Content at that
 * folder, so tests write first and then load through Content, Assets or Scenes. The component and
 * config classes are filled from those files, and the keys in the JSON are the names that their
 * Describe methods give. Mistakes in the files are expected as reported problems that name the
 * place.
 */
#include <filesystem>
#include <fstream>

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Content.h"

namespace game {
namespace {

class Rules : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("m_limit", limit)("m_other", other); }

    int limit = 1;
    Ref<Rules> other;
};

CONFIG_ASSET(Rules);

class Door : public Component {
public:
    void Describe(Fields& f) override {
        f("m_open", open)("m_handle", handle)("m_spare", spare)("m_rules", rules)("onKnock", onKnock);
        // This name is what the text of an event calls, as in "Door.Open(3)".
        f.Operation("Open", this, &Door::Open);
    }

    void Open(int n) { open += n; }

    int open = 0;
    Ref<Door> handle;
    Ref<Entity> spare;
    Ref<Rules> rules;
    AuthoredEvent<> onKnock;
};

COMPONENT(Door);

struct Picture : Object {
    Picture() { ++s_left; }

    ~Picture() override { --s_left; }

    static inline int s_left = 0;  // It counts the living ones.
};

struct Current : Object {};

class StreetLamp : public Component {
public:
    Inject<Current> current{Optional};
};

COMPONENT(StreetLamp);

class Gate : public Door {
public:
    void Describe(Fields& f) override {
        // Without this call a Gate would describe just its lock, and values written for a Door
        // could not reach it.
        Door::Describe(f);
        f("m_lock", lock);
    }

    int lock = 0;
};

COMPONENT(Gate);

class ContentTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        // The process id keeps test programs that run at the same time out of each other's folder.
        m_folder = testing::TempDir() + "plimvale-content-" + std::to_string(getpid());
        // The folder list outlives a test, so it is kept here and put back in TearDown.
        m_before = Content::Folders();
        Content::SetFolders({m_folder});
    }

    void TearDown() override {
        Content::SetFolders(m_before);
        std::filesystem::remove_all(m_folder);
        GameTest::TearDown();
    }

    void Write(const std::string& name, const std::string& text) {
        auto path = std::filesystem::path(m_folder) / name;
        std::filesystem::create_directories(path.parent_path());
        // The unnamed stream closes at the end of the statement, so the text is in the file before
        // the test goes on.
        std::ofstream(path) << text;
    }

private:
    std::string m_folder;
    std::vector<std::string> m_before;
};

TEST_F(ContentTest, FilesThatAreKeptOpenOutliveAnUpdate) {
    Write("kit/Old.json", "old");
    Write("kit/Same.json", "old");
    // From here on the list and the contents are those of this moment: New.json, written later, is
    // not listed, and Same.json still reads as "old".
    Content::KeepOpen();
    std::filesystem::remove_all(Content::Folders().front());
    Write("kit/Same.json", "new");
    Write("kit/New.json", "new");
    EXPECT_EQ(Content::List(".json", "kit"), (std::vector<std::string>{"kit/Old", "kit/Same"}));
    EXPECT_EQ(Content::Read("kit/Old.json"), "old");
    EXPECT_EQ(Content::Read("kit/Same.json"), "old");
}

TEST_F(ContentTest, ATemplateBuildsOnAnotherAndRefersByName) {
    Write("kit/Door.json", R"({"tag": "door", "Door": {"m_open": 1}, "children": [
        {"name": "Handle", "at": [1, 2], "Door": {"m_open": 5}}, {"name": "Nail"}, {"name": "Nail"}]})");
    Write("rules/A.json", R"({"asset": "Rules", "m_limit": 4, "m_other": "rules/B"})");
    Write("rules/B.json", R"({"asset": "Rules", "m_other": "rules/A"})");
    // The delimiter json is needed because the text itself holds a closing bracket followed by a
    // quote, after "Door.Open(3".
    Write("House.json", R"json({"children": [{"name": "Front", "use": "kit/Door",
        "Door": {"m_handle": "#Handle", "m_spare": "kit/Door", "m_rules": "rules/A",
                 "onKnock": ["Door.Open(3)", "#Handle.Door.Open(2)"]},
        "children": [{"name": "Handle", "scale": 2}, {"name": "Bell", "Door": {"m_rules": "rules/B"}},
                     {"name": "Nail", "tag": "bent"}]}]})json");
    auto house = Instantiate(Assets::Get<Entity>("House"));
    auto front = house->FindChild("Front")->Find<Door>();
    EXPECT_EQ(front->Owner()->Tag(), "door");
    EXPECT_EQ(front->open, 1);
    EXPECT_EQ(front->handle->open, 5);
    EXPECT_EQ(front->handle->Owner()->LocalScale().x, 2);
    // Three children come from kit/Door. Handle and one Nail are matched by name and changed, and
    // Bell is new, so there are four.
    EXPECT_EQ(front->Owner()->ChildCount(), 4u);
    EXPECT_EQ(front->Owner()->Child(1)->Tag(), "bent");  // Names match what was there, not each other.
    EXPECT_EQ(front->spare, Assets::Get<Entity>("kit/Door"));
    EXPECT_EQ(front->rules->other->other, front->rules);
    EXPECT_EQ(front->Owner()->Child(3)->Find<Door>()->rules, front->rules->other);
    // The event adds 3 to the front door and 2 to its handle: 1 becomes 4 and 5 becomes 7, while
    // the template keeps its 1.
    front->onKnock();
    EXPECT_EQ(front->open, 4);
    EXPECT_EQ(front->handle->open, 7);
    EXPECT_EQ(Assets::Get<Entity>("House")->Child(0)->Find<Door>()->open, 1);
}

TEST_F(ContentTest, MistakesNameFileObjectComponentAndField) {
    Write("Bad.json", R"({"Door": {"m_opn": 1, "m_open": "wide", "m_handle": "#Nobody", "m_rules": "rules/None"},
        "colour": 3, "Dor": {}, "children": [{"name": "Leave", "Door": {"onKnock": ["Door.Opne"]}},
        {"use": "kit/Nothing"}]})");
    Write("Cut.json", R"({"Door": )");
    Assets::Problems problems;
    // This Get does not throw: a template with mistakes in its fields still loads, and they are
    // reported together. A file that cannot be parsed gives null instead.
    Assets::Get<Entity>("Bad");
    EXPECT_EQ(Assets::TryGet<Entity>("Cut"), nullptr);
    std::string all;
    for (auto& p : problems.all) all += p + "\n";
    for (auto part :
         {"Bad: Door has no field \"m_opn\"", "Bad: Door.m_open: a number is expected, not \"wide\"",
          "Bad: Door.m_handle: no object here is named \"Nobody\"", "Bad: Door.m_rules: there is no ",
          "named \"rules/None\"", "Bad: object has no field \"colour\"", "Bad: no component class is named Dor",
          "Bad: Leave/Door.onKnock[0]: Door has no operation \"Opne\"", "there is no template named \"kit/Nothing\"",
          "Cut.json: JSON: "})
        EXPECT_NE(all.find(part), std::string::npos) << part << "\nin\n" << all;
    EXPECT_THROW(Assets::Get<Rules>("Nowhere"), Error);
}

TEST_F(ContentTest, ATemplateBuiltOnItselfIsAMistake) {
    Write("Egg.json", R"({"use": "Hen"})");
    Write("Hen.json", R"({"children": [{"name": "Nest", "use": "Egg"}]})");
    // Hen needs Egg, which needs Hen again. The inner use is refused and reported, and the outer
    // Hen still loads.
    EXPECT_TRUE(Assets::TryGet<Entity>("Hen"));
    ExpectError("Hen: it is built on itself");
    ExpectError("there is no template named \"Hen\"");
}

TEST_F(ContentTest, ScenesLoadHeldAdditivelyAndAlone) {
    Write("scenes/Yard.json", R"({"children": [{"name": "Gate", "Door": {}}]})");
    Write("scenes/Park.json", R"({"children": [{"name": "Tree"}]})");
    auto kept = Entity::Make("Music"), lost = Entity::Make("Lost");
    Scenes::Keep(kept);
    std::string loaded;
    Signals::Connect<SceneLoaded>([&](SceneLoaded& e) { loaded += e.scene->Name() + " "; });
    Scenes::Load("Yard");
    // A load takes effect in the next frame, so the objects from before are still there.
    EXPECT_TRUE(lost);
    RunFrames(1);
    EXPECT_FALSE(lost);
    EXPECT_TRUE(kept->IsActive());
    auto gate = Scenes::FindPath("Gate");
    ASSERT_TRUE(gate);
    auto park = Scenes::Load("Park", LoadMode::Additive, Held::Yes);
    RunFrames(2);
    // A held load stops at 0.9 and shows none of its objects until it is released.
    EXPECT_FLOAT_EQ(park->Progress(), 0.9f);
    EXPECT_FALSE(Scenes::FindPath("Tree"));
    park->Release();
    RunFrames(1);
    EXPECT_TRUE(Scenes::FindPath("Tree"));
    EXPECT_EQ(Scenes::Active()->Name(), "Yard");
    EXPECT_EQ(loaded, "Yard Park ");
    auto missing = Scenes::Load("Nowhere");
    RunFrames(1);
    ExpectError("there is no scene file scenes/Nowhere.json");
    EXPECT_EQ(missing->Done().Status(), TaskStatus::Failed);
    // A load that fails leaves the present scene alone.
    EXPECT_TRUE(gate);
    Scenes::Unload(Scenes::Find("Yard"));
    RunFrames(1);
    EXPECT_FALSE(gate);
    auto late = Scenes::Load("Yard");
    Scenes::Clear();
    EXPECT_EQ(late->Done().Status(), TaskStatus::Cancelled);
}

TEST_F(ContentTest, ALoadEndsWithTheGame) {
    // No scene file is written here. The load ends as cancelled, not failed, since the game is
    // cleared before a frame has run.
    auto load = Scenes::Load("Yard");
    Scenes::Clear();
    EXPECT_EQ(load->Done().Status(), TaskStatus::Cancelled);
}

TEST_F(ContentTest, ADerivedComponentTakesThePlaceOfTheTemplates) {
    Write("kit/Door.json", R"({"Door": {"m_open": 3}, "children": [{"name": "Bell", "Door": {"m_handle": "#Door"}}]})");
    Write("kit/Gate.json", R"({"use": "kit/Door", "Gate": {"m_lock": 4}})");
    Write("Castle.json", R"({"use": "kit/Gate", "Door": {"m_open": 5}})");
    auto castle = Instantiate(Assets::Get<Entity>("Castle"));
    // The Gate replaces the Door it is derived from instead of joining it, and takes over its
    // values. A template built on it may still write "Door" to reach it: m_open goes from 3 to 5.
    ASSERT_EQ(castle->Components().size(), 1u);
    auto gate = castle->Find<Gate>();
    EXPECT_EQ(gate->lock, 4);
    EXPECT_EQ(gate->open, 5);
    EXPECT_EQ(castle->Child(0)->Find<Door>()->handle, gate);
    EXPECT_EQ(Instantiate(Assets::Get<Entity>("kit/Gate"))->Find<Gate>()->open, 3);
}

TEST_F(ContentTest, AllObjectsOfASceneGetItsServices) {
    Scenes::Services()->Single<Current>();
    Write("kit/Lamp.json", R"({"StreetLamp": {}})");
    Write("kit/Pole.json", R"({"children": [{"name": "Lamp", "use": "kit/Lamp"}]})");
    Write("scenes/Street.json",
          R"({"children": [{"name": "Lamp", "StreetLamp": {}}, {"name": "Pole", "use": "kit/Pole"}]})");
    Scenes::Load("Street");
    RunFrames(1);
    for (auto* path : {"Lamp", "Pole/Lamp"}) EXPECT_TRUE(Scenes::FindPath(path)->Find<StreetLamp>()->current) << path;
}

TEST_F(ContentTest, WhatNobodyRefersToLeavesMemory) {
    auto used = New<Picture>();
    Assets::Put("used", used);
    Assets::Put("unused", New<Picture>());
    // One picture is held by the local reference, the other by Assets alone, so the count falls
    // from 2 to 1.
    Assets::UnloadUnused();
    RunFrames(1);
    EXPECT_EQ(Picture::s_left, 1);
    EXPECT_EQ(Assets::TryGet<Picture>("used"), used);
}

TEST_F(ContentTest, AKindOfEventAddsToSharedFilesWithoutChangingThem) {
    Write("config/Shop.json", R"({"asset": "Shop", "m_data": {"Products": [{"id": "coins"}], "Open": true}})");
    Write("events/kite/config/Shop.json", R"({"m_data": {"Products": [{"id": "kite"}], "Kites": 3}})");
    Write("events/arena/config/Shop.json", R"({"m_data": {"Products": [{"id": "bow"}]}})");
    Write("events/broken/config/Shop.json", R"({"m_data": )");
    Write("events/kite/popups/KitePopup.json", "{}");
    Write("events/arena/popups/near/BowPopup.json", "{}");
    // Lists are joined and objects gain keys. The events follow in the order of their names, so
    // arena's bow comes before kite's kite though it was written later. The broken file is left
    // out and reported.
    EXPECT_EQ(Content::ReadShared("config/Shop").value(), Json::Parse(R"({"asset": "Shop", "m_data": {
        "Products": [{"id": "coins"}, {"id": "bow"}, {"id": "kite"}], "Open": true, "Kites": 3}})"));
    ExpectError("events/broken/config/Shop.json: JSON: ");
    EXPECT_FALSE(Content::ReadShared("config/Other"));
    // The star stands for one folder, and folders below popups are searched too, as near/ shows.
    EXPECT_EQ(Content::List(".json", "events/*/popups"),
              (std::vector<std::string>{"events/arena/popups/near/BowPopup", "events/kite/popups/KitePopup"}));
}

}  // namespace
}  // namespace game
