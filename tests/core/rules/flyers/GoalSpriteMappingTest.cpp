/*
 * Reads a sprite mapping from JSON and checks which picture it picks when guid, id and health fit
 * an entry fully, partly or not at all. A small resolver stands between them and turns the names
 * in the JSON into sprites registered beforehand.
 */
#include "core/rules/flyers/GoalSpriteMapping.h"

#include "Support.h"
#include "engine/render/Sprite.h"

namespace game::rules {
namespace {

class GoalSpriteMappingTest : public GameTest {};

TEST_F(GoalSpriteMappingTest, TheClosestPictureIsShown) {
    struct ByName : Resolver {
        AnyRef Resolve(Fields&, const Json& path, const RefType& type) override {
            return Assets::Find(std::string(path.AsText()), type);
        }
    } sprites;

    GoalSpriteMapping mapping;
    // The sprites are registered before the mapping is read, because the resolver looks them up by
    // name.
    for (auto* name : {"one", "plain", "plain2", "red", "red2", "blue"}) Assets::Put(name, New<Sprite>());
    auto json = Json::Parse(R"({"matchableSprites": ["red", "blue"], "guidSpriteMapping": [
        {"guid": "single", "id": 7, "health": 3, "sprite": "one"},
        {"guid": "egg", "sprite": "plain"}, {"guid": "egg", "health": 2, "sprite": "plain2"},
        {"guid": "egg", "id": 1, "sprite": "red"}, {"guid": "egg", "id": 1, "health": 2, "sprite": "red2"},
        {"guid": "egg", "id": 2, "sprite": "blue"}]})");
    Fields f(json, &sprites);
    mapping.Describe(f);

    struct Case {
        const char* guid;
        int id, health;
        // The lone entry of a guid, or of a guid with an id, answers whatever else is asked, as
        // for "single" and for egg 2. Egg without an id falls back to "plain" for health 9, but
        // egg 1 has two entries and neither fits 9, so it gets nothing.
        const char* sprite;
    } cases[] = {{"single", -1, 1, "one"}, {"egg", -1, 1, "plain"}, {"egg", -1, 2, "plain2"}, {"egg", -1, 9, "plain"},
                 {"egg", 1, 2, "red2"},    {"egg", 2, 5, "blue"},   {"egg", 1, 9, nullptr},   {"none", 0, 1, nullptr}};

    for (auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.guid << " " << c.id << " " << c.health);
        auto expected = c.sprite ? Assets::Get<Sprite>(c.sprite) : nullptr;
        EXPECT_TRUE(mapping.GetGoalSprite(c.guid, c.id, c.health) == expected);
    }
    // An index outside the list of two takes the nearest end: 9 gives the last and -1 the first.
    EXPECT_TRUE(mapping.GetMatchableSprite(9, false) == Assets::Get<Sprite>("blue"));
    EXPECT_TRUE(mapping.GetMatchableSprite(-1, false) == Assets::Get<Sprite>("red"));
    EXPECT_FALSE(mapping.GetMatchableSprite(0, true));
}

}  // namespace
}  // namespace game::rules
