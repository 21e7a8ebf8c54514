/*
 * Follows entities through their life: copying a template, waking, frames, destruction, pooling,
 * and where they stand in the tree. Actor writes its hooks, late frames aside, into one shared
 * log. The tests compare that log word for word, so they fix the order of calls as well as their
 * number. Taking the log also empties it, and a bare Log() drops what came before.
 */
#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Pool.h"

namespace game {
namespace {

std::string s_log;

struct IPart {
    virtual ~IPart() = default;
    virtual int Weight() = 0;
};

class Actor : public Component, public IPart {
public:
    // notDescribed and lateFrames are left out, so a copy starts with their defaults: notDescribed
    // is 0, not the template's 5.
    void Describe(Fields& f) override { f("m_next", next)("m_parts", parts)("m_home", home)("m_weight", weight); }

    void OnAwake() override { Say("awake"); }

    void OnEnabled() override { Say("on"); }

    void OnStart() override { Say("start"); }

    void OnFrame() override { Say("frame"); }

    void OnLateFrame() override { ++lateFrames; }

    void OnDisabled() override { Say("off"); }

    void OnDestroyed() override { Say("gone"); }

    int Weight() override { return weight; }

    void Say(const char* what) { s_log += Owner()->Name() + "." + what + " "; }

    Ref<Actor> next;
    std::vector<Ref<IPart>> parts;
    Ref<Entity> home;
    int weight = 1, notDescribed = 0, lateFrames = 0;
};

class First : public Component {
public:
    void OnAwake() override { s_log += "first "; }
};

// The low order puts First before Actor in the whole tree: in B it wakes before even the parent A.
COMPONENT_ORDERED(First, -10000);

class EntityTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        s_log.clear();
    }

    std::string Log() { return std::exchange(s_log, {}); }

    Ref<Actor> MakeTemplate() {
        auto root = New<Entity>("A");
        SetOwned(root.GetCell());
        auto actor = root->Add<Actor>();
        auto child = New<Entity>("B");
        SetOwned(child.GetCell());
        auto inner = child->Add<Actor>();
        child->Add<First>();
        child->SetParent(root);
        Assets::Put("test/actor", root);
        // These references stay inside the template, in both directions and through an interface,
        // so a copy has to turn them towards its own objects.
        actor->next = inner;
        actor->parts = {inner, actor};
        inner->home = root;
        actor->notDescribed = 5;
        actor->weight = 7;
        return actor;
    }
};

TEST_F(EntityTest, ACopyLeadsIntoItselfAndWakesParentFirst) {
    auto original = MakeTemplate();
    auto copy = Instantiate(original);
    EXPECT_EQ(Log(), "first A.awake A.on B.awake B.on ");
    EXPECT_EQ(copy->weight, 7);
    EXPECT_EQ(copy->notDescribed, 0);
    EXPECT_EQ(copy->next->Owner()->Parent(), copy->Owner());
    EXPECT_EQ(copy->parts.at(1)->Weight(), 7);
    EXPECT_EQ(copy->parts.at(1).As<Actor>(), copy);
    EXPECT_EQ(copy->next->home, copy->Owner());
    EXPECT_EQ(original->next->home, original->Owner());
    EXPECT_FALSE(original->Owner()->IsActive());

    RunFrames(1);
    EXPECT_EQ(Log(), "A.start B.start A.frame B.frame ");
    EXPECT_EQ(copy->lateFrames, 1);
}

TEST_F(EntityTest, DestroyWaitsForTheRemovalStep) {
    auto copy = Instantiate(MakeTemplate());
    Ref<Entity> a = copy->Owner(), b = a->Child(0);
    auto token = copy->DestroyToken();
    Log();
    Destroy(b);
    // The second request changes nothing: B gets one off and one gone, and still has its frame
    // before the removal.
    Destroy(b);
    EXPECT_TRUE(b);
    EXPECT_EQ(a->ChildCount(), 1u);
    RunFrames(1);
    EXPECT_EQ(Log(), "A.start B.start A.frame B.frame B.off B.gone ");
    EXPECT_FALSE(b);
    EXPECT_FALSE(copy->next);
    EXPECT_EQ(a->ChildCount(), 0u);
    EXPECT_FALSE(token.IsCancelled());
    DestroyNow(a);
    EXPECT_EQ(Log(), "A.off A.gone ");
    EXPECT_TRUE(token.IsCancelled());
}

TEST_F(EntityTest, SleepingObjectsWakeOnFirstActivation) {
    auto original = MakeTemplate();
    original->next->Owner()->SetActive(false);
    auto a = Instantiate(original)->Owner();
    EXPECT_EQ(Log(), "A.awake A.on ");
    a->Child(0)->SetActive(true);
    EXPECT_EQ(Log(), "first B.awake B.on ");
    a->Find<Actor>()->SetEnabled(false);
    a->SetActive(false);
    a->SetActive(true);
    // A's actor is disabled first and logs off just then. Switching the object off and on again
    // reaches B alone, and nothing wakes a second time.
    EXPECT_EQ(Log(), "A.off B.off B.on ");
    RunFrames(1);
    EXPECT_EQ(Log(), "B.start B.frame ");
    // The search starts at the object itself and finds disabled components too, so it gives A's 7,
    // not B's 1.
    EXPECT_EQ(a->FindInChildren<IPart>()->Weight(), 7);
    EXPECT_EQ(a->FindAllInChildren<Actor>().size(), 2u);
    EXPECT_EQ(a->Child(0)->FindInParents<First>(), a->Child(0)->Find<First>());
}

TEST_F(EntityTest, AFailingHookEndsOnlyItself) {
    struct Broken : Component {
        void OnFrame() override { throw Error("oops"); }
    };

    Entity::Make("X")->Add<Broken>();
    auto actor = Entity::Make("Y")->Add<Actor>();
    RunFrames(1);
    ExpectError("[X/Broken.OnFrame] Error: oops");
    EXPECT_EQ(actor->lateFrames, 1);
}

TEST_F(EntityTest, PlacesFollowTheTree) {
    auto parent = Entity::Make("P"), child = Entity::Make("C", parent);
    parent->SetLocalPosition({10, 0});
    parent->SetLocalAngle(90);
    parent->SetLocalScale(2);
    child->SetLocalPosition({1, 0});
    // The child's (1, 0) is scaled to (2, 0), turned by 90 degrees to (0, 2) and moved to (10, 2).
    EXPECT_NEAR(child->Position().x, 10, 1e-5);
    EXPECT_NEAR(child->Position().y, 2, 1e-5);
    auto moves = child->Moves();
    // By default the place in the world is kept, so the local values change. With Keep::Local
    // below it is the other way round: (2, 0) lands at (10, 4).
    child->SetParent(nullptr);
    EXPECT_NE(child->Moves(), moves);
    EXPECT_NEAR(child->LocalPosition().y, 2, 1e-5);
    EXPECT_NEAR(child->LocalAngle(), 90, 1e-4);
    child->SetLocalPosition({2, 0});
    child->SetParent(parent, Keep::Local);
    EXPECT_NEAR(child->Position().y, 4, 1e-4);
    EXPECT_THROW(parent->SetParent(child), ArgumentError);
    EXPECT_EQ(Scenes::FindPath("P/C"), child);
}

TEST_F(EntityTest, RectanglesHoldOnToTheirAnchors) {
    auto screen = Entity::Make("Screen");
    screen->Rect().SetSize({1000, 2000});
    auto bar = Entity::Make("Bar", screen), icon = Entity::Make("Icon", bar);
    ReadJson(Json::Parse(R"({"to": "fillTop", "size": [0, 100], "at": [0, -20]})"), bar->Rect());
    ReadJson(Json::Parse(R"({"to": "right", "size": [50, 50]})"), icon->Rect());
    // The screen reaches from -1000 to 1000 in height. The bar's top edge lies 20 below that, at
    // 980, and its bottom 100 lower. The icon is centred at height 930, so it reaches from 905 to
    // 955.
    EXPECT_EQ(bar->Rect().World(), Area({-500, 880}, {500, 980}));
    EXPECT_EQ(icon->Rect().World(), Area({450, 905}, {500, 955}));
    screen->Rect().SetSize({2000, 2000});
    EXPECT_EQ(icon->Rect().World(), Area({950, 905}, {1000, 955}));
    icon->SetLocalPosition({0, 0});
    EXPECT_EQ(icon->Position().x, 0);
}

TEST_F(EntityTest, PooledObjectsComeBackFirstInFirstOut) {
    auto original = MakeTemplate()->Owner();
    auto a = Pool::Take(original), b = Pool::Take(original, {3, 0});
    a->Find<Actor>()->weight = 99;
    int life = a->Life();
    Pool::Return(a);
    Pool::Return(a);
    Pool::Return(b);
    EXPECT_TRUE(a);
    EXPECT_NE(a->Life(), life);
    EXPECT_FALSE(a->IsActive());
    Log();
    auto again = Pool::Take(original);
    EXPECT_EQ(again, a);
    // The pool does not reset fields, so whoever takes an object must do it.
    EXPECT_EQ(again->Find<Actor>()->weight, 99);
    EXPECT_EQ(Log(), "A.on B.on ");
    // Just b is left. Had the double return of a counted twice, there would be 2.
    EXPECT_EQ(Pool::Waiting(original), 1);
    auto single = Entity::Make("Single");
    Pool::Return(single);
    // An object that came from no pool is destroyed instead.
    RunFrames(1);
    EXPECT_FALSE(single);
}

}  // namespace
}  // namespace game
