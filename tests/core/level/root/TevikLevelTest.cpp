/*
 * Tests the bookkeeping of the level without loading one: ids, layers, sorting, the range of
 * locks, highlighting and clearing. The fixture makes a bare level whose highlight layer is its
 * child "Front". Place puts an object into the play area but gives it no id; a test that needs one
 * calls AddLevelObjectInstance itself. TestLock is a lock whose state comes straight from the
 * JSON.
 */
#include "core/level/root/TevikLevel.h"

#include "Support.h"
#include "core/mechanics/locks/LockBase.h"
#include "core/objects/LevelObject.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Pool.h"

namespace game::level {
namespace {

using objects::LevelObject;

class TestLock : public mechanics::LockBase {
public:
    void Describe(Fields& f) override { f("active", m_active); }

    bool IsActive() override { return m_active; }

    Kind CollectorKind() override { return Kind::Lock; }

private:
    bool m_active = true;
};

COMPONENT(TestLock);
LEVEL_OBJECT_PART(TestLock, objects::ComponentType::Lock);

class TevikLevelTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_level = Make(R"({ "TevikLevel": { "m_highlightLayer": "#Front" }, "children": [ { "name": "Front" } ] })")
                      ->Find<TevikLevel>();
    }

    static Ref<Entity> Make(const std::string& json) {
        return Instantiate(Assets::Template("Thing", Json::Parse(json)));
    }

    // The extra text is pasted in behind the first component, so it has to begin with a comma.
    Ref<LevelObject> Place(const std::string& name, Vec2 at, const std::string& more = "") {
        auto object = Make("{ \"LevelObject\": {}" + more + " }");
        object->SetName(name);
        object->SetPosition(at);
        m_level->ChangeObjectLayer(object, PLAY_AREA);
        return object->Find<LevelObject>();
    }

    Ref<TevikLevel> m_level;
};

TEST_F(TevikLevelTest, AnIdThatIsTakenGivesTheLowestFreeOne) {
    auto a = Place("A", {}), b = Place("B", {}), c = Place("C", {}), d = Place("D", {});
    EXPECT_EQ(m_level->AddLevelObjectInstance(a, 7), 7);
    // A negative id is accepted as it is, as long as it is free.
    EXPECT_EQ(m_level->AddLevelObjectInstance(b, -3), -3);
    // 7 is taken, so the search starts at 0; the next clash gets 1. Once 0 is deleted, it is given
    // out again.
    EXPECT_EQ(m_level->AddLevelObjectInstance(c, 7), 0);
    EXPECT_EQ(m_level->AddLevelObjectInstance(d, 7), 1);
    m_level->DeleteLevelObjectInstance(c);
    EXPECT_FALSE(m_level->LevelObjectInstances().Contains(0));
    EXPECT_EQ(m_level->AddLevelObjectInstance(Place("E", {}), 7), 0);
}

TEST_F(TevikLevelTest, ALayerThatDoesNotExistMeansThePlayArea) {
    auto object = Place("A", {});
    for (int layer : {-1, 5, 3}) {
        // Of the three, only layer 3 exists. -1 and 5 fall back to layer 2, and the data of the
        // object records the layer really used.
        int expected = layer == 3 ? 3 : 2;
        m_level->ChangeObjectLayer(object->Owner(), layer);
        EXPECT_EQ(object->Owner()->Parent(), m_level->Layers()[static_cast<std::size_t>(expected)]);
        EXPECT_EQ(object->Data().Layer, expected);
    }
}

TEST_F(TevikLevelTest, LayersAreSortedByNameAndPlaceAndCollectorsComeLast) {
    const std::string lock = R"(, "TestLock": {})";
    Place("B", {0, 9});
    Place("Lock", {0, 6}, lock);
    Place("Lock", {1, 5}, lock);
    Place("Lock", {0, 5.01f}, lock);
    Place("Bell", {0, 0}, R"(, "active": false, "ImmortalDestroyable": {})");
    Place("A", {0, 1});
    Place("A", {0, 2});
    m_level->SortLevelObjectsInLayers();
    std::vector<Vec2> places;
    for (auto& child : m_level->PlayAreaRoot()->Children()) places.push_back(child->Position());
    // The two "A" run from high to low, the locks from low to high. Heights 5.01 and 5 count as
    // equal, so x decides between them. "Bell" is inactive and comes last, although its name would
    // put it before "Lock".
    EXPECT_EQ(places, (std::vector<Vec2>{{0, 2}, {0, 1}, {0, 9}, {0, 5.01f}, {1, 5}, {0, 6}, {0, 0}}));
}

TEST_F(TevikLevelTest, TheRangeOfActiveLocksHoldsTheStart) {
    constexpr float FARTHEST = std::numeric_limits<float>::max();

    struct Case {
        std::vector<float> heights;
        const char* active;
        std::pair<float, float> range;
    };

    // The range is stretched to include 0: locks at -4 and -9 give -9 to 0. When locks exist but
    // none is active, the limits stay inverted, with the lower above the upper. Without locks both
    // are 0.
    for (auto& c : {Case{{-4, -9}, "true", {-9, 0}},
                    {{2, 7}, "true", {0, 7}},
                    {{2, 7}, "false", {FARTHEST, -FARTHEST}},
                    {{}, "", {0, 0}}}) {
        // Locks of the case before would widen the range.
        m_level->ClearLevel();
        for (float height : c.heights) {
            auto lock = Place("Lock", {0, height}, std::string(R"(, "TestLock": { "active": )") + c.active + " }");
            m_level->AddLevelObjectInstance(lock);
        }
        EXPECT_EQ(m_level->GetActiveLockPositionRange(), c.range) << c.heights.size() << c.active;
    }
}

TEST_F(TevikLevelTest, HighlightedThingsReturnUnlessTheyServeElsewhere) {
    auto original = Assets::Template("Piece", Json::Parse(R"({ "name": "Piece" })"));
    auto stays = Pool::Take(original, m_level->PlayAreaRoot()), goes = Pool::Take(original, m_level->PlayAreaRoot());
    // The list holds one object twice and a null. The second mention must not record "Front" as
    // the place to return to.
    m_level->HighlightObjects({stays, goes, stays, nullptr}, TevikLevel::PowerUpItemID::Hammer);
    EXPECT_EQ(stays->Parent()->Name(), "Front");

    Pool::Return(goes);
    auto again = Pool::Take(original, m_level->Layers()[FOREGROUND]);
    // The rest only means something if the pool hands out the same object again.
    ASSERT_EQ(again, goes);
    m_level->StopHighlightObjects();
    EXPECT_EQ(stays->Parent(), m_level->PlayAreaRoot());
    // This object has begun a new life in another layer, so ending the highlight must not pull it
    // back into the play area.
    EXPECT_EQ(again->Parent(), m_level->Layers()[FOREGROUND]);

    stays->SetParent(m_level->Layers()[BACKGROUND]);
    // The first call has forgotten its objects, so a second one must leave a piece alone that has
    // moved since.
    m_level->StopHighlightObjects();
    EXPECT_EQ(stays->Parent(), m_level->Layers()[BACKGROUND]);
}

TEST_F(TevikLevelTest, AClearedLevelLeavesNothingBehind) {
    m_level->AddLevelObjectInstance(Place("Rock", {}, R"(, "Body": {}, "CircleCollider": {})"));
    m_level->ClearLevel();
    // The children are counted only after a frame has passed.
    RunFrames(1);
    EXPECT_EQ(m_level->PlayAreaRoot()->ChildCount(), 0u);
    EXPECT_TRUE(m_level->LevelObjectInstances().Empty());
}

}  // namespace
}  // namespace game::level
