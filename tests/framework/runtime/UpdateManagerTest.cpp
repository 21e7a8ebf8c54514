#include "framework/runtime/UpdateManager.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::runtime {
namespace {

std::string s_log;

class Worker : public SceneBehaviour {
public:
    void OnUpdate() override {
        s_log += OwnerPtr()->Name();
        if (act) act();
    }

    void OnLateUpdate() override { s_log += OwnerPtr()->Name() + "l"; }

    Action<> act;
};

class UpdateManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        s_log.clear();
    }

    static Ref<Worker> Make(const char* name) { return Entity::Make(name)->Add<Worker>(); }

    static std::string NextFrame() {
        RunFrames(1);
        return std::exchange(s_log, {});
    }
};

TEST_F(UpdateManagerTest, CallsRegisteredOnesInOrderWhateverTheirState) {
    auto a = Make("a"), b = Make("b"), c = Make("c"), d = Make("d");
    for (auto& w : {a, b, c}) w->RegisterUpdate();
    a->RegisterUpdate();
    d->RegisterHighPriorityUpdate();
    b->RegisterLateUpdate();
    b->SetEnabled(false);
    c->Owner()->SetActive(false);
    EXPECT_EQ(NextFrame(), "dabcbl");
    a->UnregisterUpdate();
    a->RegisterUpdate();
    Destroy(b->Owner());
    EXPECT_EQ(NextFrame(), "dbcabl");
    EXPECT_EQ(NextFrame(), "dca");
}

TEST_F(UpdateManagerTest, ChangesDuringThePassAndFailures) {
    auto a = Make("a"), b = Make("b"), c = Make("c");
    for (auto& w : {a, b}) w->RegisterUpdate();
    a->act = [&] { c->RegisterUpdate(); };
    EXPECT_EQ(NextFrame(), "abc");
    a->act = [&] { a->UnregisterUpdate(); };
    EXPECT_EQ(NextFrame(), "ac");  // The last one misses this frame.
    b->act = [] { throw Error("oops"); };
    EXPECT_EQ(NextFrame(), "bc");
    ExpectError("[Worker] Error: oops");
    Frame::SetPaused(true);
    EXPECT_EQ(NextFrame(), "");
}

class Keeper : public SingletonSceneBehaviour<Keeper, SingletonScopeGame> {
public:
    void Describe(Fields& f) override { f("coins", coins); }

    int coins = 1;
};

COMPONENT(Keeper);

TEST_F(UpdateManagerTest, ASingletonIsFoundElseMadeFromItsTemplate) {
    Assets::Template("resources/Keeper", Json::Parse(R"({"Keeper": {"coins": 5}})"));
    EXPECT_FALSE(Keeper::HasInstance());
    EXPECT_EQ(Keeper::Instance()->coins, 5);
    EXPECT_EQ(Keeper::Instance(), Keeper::Instance());
    Keeper::DestroySingleton();
    RunFrames(1);
    auto placed = Entity::Make("Placed")->Add<Keeper>();
    EXPECT_EQ(Keeper::Instance(), placed);
    Keeper::ResetStatics();
    auto second = Entity::Make("Second")->Add<Keeper>();
    EXPECT_THROW(Keeper::Instance(), Error);
    DestroyNow(placed->Owner());
    EXPECT_EQ(Keeper::Instance(), second);  // If one ends with its scene, the class goes on.
    Frame::Quit();
    DestroyNow(second->Owner());
    EXPECT_EQ(Keeper::Instance(), nullptr);
}

}  // namespace
}  // namespace game::runtime
