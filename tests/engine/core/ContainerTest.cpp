/*
 * Tests the container that creates services and fills in what they need. Small classes with
 * injected members are bound by interface and write their lifecycle into a shared log, which shows
 * the order of start, tick and end. The second test covers named and targeted bindings and the
 * error for a missing one.
 */
#include "Support.h"

namespace game {
namespace {

std::string s_log;

struct IShop {
    virtual ~IShop() = default;
    virtual int Sell() = 0;
};

struct IStore {
    virtual ~IStore() = default;
};

class Store : public Object, public IStore, public IInitialize, public IDisposable {
public:
    Inject<IShop> shop;  // The two need each other.

    // The injected shop must be there by now although it is bound after the store, otherwise the
    // log says so.
    void Initialize() override { s_log += shop ? "store " : "too early "; }

    void Dispose() override { s_log += "closed "; }
};

class Shop : public Object, public IShop, public ITickable {
public:
    Inject<IStore> store;
    // Nothing binds this type, and being optional it must not keep the shop from being created.
    Inject<int*> nothing{Optional};

    int Sell() override { return store ? 1 : 0; }

    void Tick() override { s_log += "tick "; }
};

class Visitor : public Object {
public:
    Inject<IShop> shop;
    int coins;

    explicit Visitor(int c) : coins(c) {}
};

class ContainerTest : public GameTest {};

TEST_F(ContainerTest, ServicesThatNeedEachOtherStartAndEndInBindingOrder) {
    s_log.clear();
    auto root = New<Container>();
    root->Single<Store, IStore>();
    root->Single<Shop, IShop>();
    root->Start();
    EXPECT_EQ(s_log, "store ");
    auto scene = New<Container>(root);
    EXPECT_EQ(scene->Resolve<IShop>()->Sell(), 1);
    // The child container finds the shop in its parent. The 5 goes to the visitor's constructor,
    // and the member is injected besides.
    EXPECT_EQ(scene->Create<Visitor>(5)->shop, root->Resolve<IShop>());
    root->Tick();
    auto shop = root->Resolve<IShop>();
    scene = nullptr;
    root = nullptr;
    EXPECT_EQ(s_log, "store tick closed ");
    // Holding a reference does not keep a service usable: it reads as null once its container is
    // gone.
    EXPECT_FALSE(shop);
}

TEST_F(ContainerTest, ABindingMayBeNamedOrServeOneClass) {
    struct Plain : Object, IShop {
        int n;

        explicit Plain(int n) : n(n) {}

        int Sell() override { return n; }
    };

    struct Guest : Object {
        Inject<IShop> shop;
    };

    auto c = New<Container>();
    c->Instance<Plain, IShop>(New<Plain>(1));
    c->Instance<Plain, IShop>(New<Plain>(2), "ui");
    // This binding serves only Guest, so it neither replaces the unnamed one nor shows up in a
    // plain Resolve, though ResolveAll counts it.
    c->Instance<Plain, IShop>(New<Plain>(3)).Into<Guest>();
    EXPECT_EQ(c->Resolve<IShop>()->Sell(), 1);
    EXPECT_EQ(c->Resolve<IShop>("ui")->Sell(), 2);
    EXPECT_EQ(c->Create<Guest>()->shop->Sell(), 3);
    EXPECT_EQ(c->ResolveAll<IShop>().size(), 3u);
    try {
        // No IStore is bound in this container, so creation has to fail with a message that names
        // it.
        c->Create<Shop>();
        ADD_FAILURE();
    } catch (const BindingError& e) {
        EXPECT_NE(std::string(e.what()).find("IStore, needed by "), std::string::npos) << e.what();
    }
}

}  // namespace
}  // namespace game
