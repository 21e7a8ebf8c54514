// What happens when objects, tasks and the game itself end at awkward moments.
#include <atomic>

#include "Support.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pool.h"

namespace game {
namespace {

class LifetimeTest : public GameTest {};

// Runs what a test hands it at the moments of an entity's end, and counts how often it was
// destroyed.
class Hooks : public Component {
public:
    void OnDisabled() override {
        if (onDisabled) onDisabled();
    }

    void OnDestroyed() override {
        ++*destroyed;
        if (onDestroyed) onDestroyed();
    }

    Task<bool> HasOwnerAfter(Task<> wait) {
        // While this waits, the running task keeps the component in memory, even if its entity is
        // destroyed. Owner() is then empty, which the caller gets as false.
        co_await wait;
        co_return static_cast<bool>(Owner());
    }

    Action<> onDisabled, onDestroyed;
    Ref<int> destroyed = New<int>(0);
};

TEST_F(LifetimeTest, ATaskThatOutlivesItsEntitySeesNoOwner) {
    auto hooks = Entity::Make("Popup")->Add<Hooks>();
    auto task = hooks->HasOwnerAfter(Delay(0.1f));
    Destroy(hooks->Owner());
    // Two frames are enough for the removal but too short for the delay, which ends within the ten
    // after.
    RunFrames(2);
    EXPECT_THROW(hooks->Find<Hooks>(), NullReferenceError);
    EXPECT_TRUE(hooks->DestroyToken().IsCancelled());
    RunFrames(10);
    EXPECT_FALSE(task.Result());
}

TEST_F(LifetimeTest, HooksMayChangeTheTreeThatIsBeingDestroyed) {
    auto parent = Entity::Make("Parent")->Add<Hooks>();
    auto child = Entity::Make("Child", parent->Owner())->Add<Hooks>();
    auto fugitive = Entity::Make("Fugitive", parent->Owner());
    auto shelter = Entity::Make("Shelter");
    Ref<Entity> late;
    // Destroying an object again from its own hook must not start a second round, hence the count
    // of 1.
    parent->onDisabled = [&] { DestroyNow(parent->Owner()); };
    parent->onDestroyed = [&] {
        DestroyNow(child->Owner());
        late = Entity::Make("Late", parent->Owner());
        // By now the whole tree is doomed: a child made here goes as well, and moving to another
        // parent saves nobody.
        fugitive->SetParent(shelter);
    };
    DestroyNow(parent->Owner());
    EXPECT_EQ(*parent->destroyed, 1);
    EXPECT_EQ(*child->destroyed, 1);
    EXPECT_FALSE(late);
    EXPECT_EQ(shelter->ChildCount(), 0u);
}

// C++ builds a virtual base first, so in a Worker the source and the gate are made before its
// Object part. The gate must still get a count of its own and not take the Worker's.
struct ICancellable {
    virtual ~ICancellable() = default;
    CancelSource source;
    AsyncGate gate;
};

struct Worker : Object, virtual ICancellable {};

TEST_F(LifetimeTest, AnObjectHasOneCountEvenIfAnEarlierBaseMakesObjects) {
    auto worker = New<Worker>();
    EXPECT_EQ(worker->GetCell(), worker.GetCell());
    EXPECT_NE(worker->gate.GetCell(), worker.GetCell());
}

struct Ping {};

// The flag makes Send go on to the next handler when one throws.
struct GuardedPing {
    static constexpr bool GUARDED = true;
};

struct Service : Object, IDisposable {
    explicit Service(std::string& log) : log(log) { Signals::Connect<Ping>(this, &Service::OnPing); }

    void Dispose() override { log += "disposed "; }

    void OnPing() { log += "ping "; }

    std::string& log;
};

TEST_F(LifetimeTest, ClearingTheScenesEndsTheServicesAtOnce) {
    std::string log;
    Scenes::Services()->SingleFrom<Service>([&](Container&) { return New<Service>(log); });
    Scenes::Services()->Resolve<Service>();
    Scenes::Clear();
    Signals::Send<Ping>();
    EXPECT_EQ(log, "disposed ");
    RunFrames(2);
    EXPECT_EQ(log, "disposed ");
}

TEST_F(LifetimeTest, NothingOfAnEndedGameReachesTheNextOne) {
    auto finished = std::make_shared<std::atomic<bool>>(false);
    auto task = InBackground([finished] { *finished = true; });
    Screen::SetSize({100, 100});
    StaticReset::RunAll();
    EXPECT_EQ(Screen::Size(), Screen::DEFAULT_SIZE);
    // This waits until the first job has truly run. Its task is cancelled all the same, so a
    // finished job cannot report into the next game.
    WaitFor(InBackground([finished] {
        while (!*finished) std::this_thread::yield();
    }));
    EXPECT_EQ(task.Status(), TaskStatus::Cancelled);
}

TEST_F(LifetimeTest, DestroyedListenersAreDropped) {
    Actions<> event;
    for (int i = 0; i < 100; ++i) {
        auto hooks = Entity::Make("Listener")->Add<Hooks>();
        event.Add(hooks, &Hooks::OnDisabled);
        DestroyNow(hooks->Owner());
    }
    int kept = 0;
    event.Each([&](auto&) { ++kept; });
    // One may linger; without any dropping there would be 100.
    EXPECT_LE(kept, 1);
}

TEST_F(LifetimeTest, ATaskWhoseSourceIsDroppedReleasesItsObject) {
    auto hooks = Entity::Make("Waiting")->Add<Hooks>();
    std::optional<CompletionSource<>> source(std::in_place);
    auto task = hooks->HasOwnerAfter(source->Task());
    Destroy(hooks->Owner());
    RunFrames(2);
    EXPECT_FALSE(task.IsDone());
    source.reset();
    RunFrames(2);
    EXPECT_EQ(task.Status(), TaskStatus::Cancelled);
    // The test still holds a reference, but it was the waiting task that kept the object in
    // memory.
    EXPECT_EQ(hooks.GetCell()->state, Cell::Gone);
}

TEST_F(LifetimeTest, WhenAnyLeavesNoWaiterOnTheTasksThatGoOn) {
    CompletionSource<> slow, fast;
    auto first = WhenAny({slow.Task(), fast.Task(), fast.Task()});
    fast.TrySetResult();
    // The result is the place in the list. The fast task is there twice, and the first of the two
    // counts.
    EXPECT_EQ(first.Result(), 1);
    first = {};
    auto* state = slow.Task().State();
    // The state is held by slow alone, so WhenAny has taken its waiter away. Completing slow
    // afterwards reaches nobody.
    EXPECT_TRUE(state->Sole());
    slow.TrySetResult();
}

TEST_F(LifetimeTest, AFailingHandlerOfAGuardedSignalDoesNotStarveTheRest) {
    bool heard = false;
    Signals::Connect<GuardedPing>([](GuardedPing&) { throw Error("broken event"); });
    Signals::Connect<GuardedPing>([&] { heard = true; });
    Signals::Send(GuardedPing{});
    EXPECT_TRUE(heard);
    ExpectError("broken event");
}

struct Broken : Object, IInitialize {
    void Initialize() override { throw Error("broken service"); }
};

struct Sound : Object, IInitialize {
    void Initialize() override { isInitialized = true; }

    bool isInitialized = false;
};

INSTALLER("Rivals", [](Container& c) { c.Single<Broken, IInitialize>(); });
INSTALLER("Rivals", [](Container& c) { c.Single<Sound, IInitialize>(); });

TEST_F(LifetimeTest, WiringMistakesAreReportedAndSpareTheOtherServices) {
    auto services = New<Container>();
    Installer::Run("Rivals", *services);
    // Two services offer the interface, so asking for one of them is an error, while ResolveAll
    // gives both.
    EXPECT_THROW(services->Resolve<IInitialize>(), BindingError);
    EXPECT_EQ(services->ResolveAll<IInitialize>().size(), 2u);
    // Start initializes each service by itself: the error of Broken is reported and Sound still
    // gets its turn.
    services->Start();
    ExpectError("broken service");
    EXPECT_TRUE(services->Resolve<Sound>()->isInitialized);
}

TEST_F(LifetimeTest, APoolGivesActiveInstancesAndTakesBackThoseSwitchedOnByHand) {
    auto original = Entity::Make("Piece");
    original->SetActive(false);
    auto piece = Pool::Take(original);
    EXPECT_TRUE(piece->IsActive());
    Pool::Return(piece);
    // Waking a waiting piece does not take it out of the pool, so the second return puts it to
    // sleep again and the count stays 1.
    piece->SetActive(true);
    Pool::Return(piece);
    EXPECT_FALSE(piece->IsActive());
    EXPECT_EQ(Pool::Waiting(original), 1);
}

}  // namespace
}  // namespace game
