/*
 * Pops bubbles, drops keys and blasts blocks near locks of several kinds and checks what each lock
 * counts and when it opens. Collected items need time to arrive, so most checks let the board run
 * before they read the number on the lock. Other tests move the camera, because a lock's place
 * relative to the screen decides whether it collects now, waits or opens by itself.
 */
#include "core/SmallBoard.h"
#include "core/mechanics/locks/Key.h"
#include "core/mechanics/locks/Lock.h"
#include "core/mechanics/locks/ObjectLock.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/safeguard/LevelSafeguard.h"
#include "engine/text/RichText.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct LocksTest : GameTest {};

// Reads the number the player sees, which can lag behind the amount already promised to the lock.
std::string Shown(const Ref<LockBase>& lock) { return lock->Owner()->FindInChildren<RichText>()->Text(); }

TEST_F(LocksTest, ALockCountsMatchesAndBlastsOfItsColourAndARainbowLockCountsAll) {
    SmallBoard board({"aaa.bb", "......", "a.b...", "......", "1.2.3."}, R"({
        "1": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } },
        "2": { "template": "core/locks/RainbowLock", "lockDatas": { "requiredAmount": 19 } },
        "3": { "template": "core/locks/Lock", "lockDatas": { "requiredAmount": 9 } } })");
    board.Tap(0, 0);
    EXPECT_EQ(Shown(board.Get<Lock>(0, 4)), "09") << "The number falls only when the bubbles arrive.";
    board.Tap(4, 0);
    board.Blast(1, 2, /*radius=*/0.9f);
    board.Run(2);
    // Three reds from the tap and one from the blast leave 9 - 4 = 5.
    EXPECT_EQ(Shown(board.Get<Lock>(0, 4)), "05");
    // The rainbow lock takes both colours: 19 - 3 - 2 - 2 = 12.
    EXPECT_EQ(Shown(board.Get<Lock>(2, 4)), "12");
    EXPECT_EQ(Shown(board.Get<Lock>(4, 4)), "09") << "A lock without a colour takes nothing.";
}

TEST_F(LocksTest, ALockOpensOnceAndLeavesEvenIfItWasSwitchedOffBefore) {
    SmallBoard board(
        {"aaaa", "....", "1..."},
        R"({ "1": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 0, "requiredAmount": 2 } } })",
        R"({ "levelGoalData": { "goals": [
                         { "goalTarget": "LevelObject", "targetGuid": "core/locks/Lock", "amount": 5 } ] } })");
    auto lock = board.Get<Lock>(0, 2);
    int releases = 0;
    lock->onDestroyed.Add([&] { ++releases; });
    // Switching the lock off and on again must neither release it nor stop it from opening and
    // leaving later.
    lock->SetEnabled(false);
    lock->SetEnabled(true);
    board.Tap(0, 0);
    // Four bubbles are already on their way to a lock that needs 2, and this adds 5 more. The
    // surplus must not open it again, so there is one release and the goal falls by one.
    lock->AddCollectedAmountSafeguard(5);
    board.Run(2);
    EXPECT_EQ(Shown(lock), "00");
    EXPECT_EQ(releases, 1);
    EXPECT_EQ(board.GoalAmount(), 4);
    board.Run(4);
    // The opened lock stays for a while and is destroyed later, after which the reference tests
    // false.
    EXPECT_FALSE(lock);
}

TEST_F(LocksTest, TheSafeguardDoesNotGiveAwayAGoalOfLocks) {
    SmallBoard board({"1"}, R"({ "1": { "template": "core/locks/Lock", "lockDatas": { "RequiresKey": true } } })",
                     R"({ "levelGoalData": { "goals": [
                         { "goalTarget": "LevelObject", "targetGuid": "core/locks/Lock", "amount": 1 } ] } })");
    board.level->Safeguard()->CheckSafeguard();
    // The lock is itself the goal, so the safeguard must leave it for the player to open.
    EXPECT_EQ(board.GoalAmount(), 1);
}

TEST_F(LocksTest, ALockBelowTheScreenQueuesNearItemsUntilTheCameraComes) {
    SmallBoard board({"aaa"}, "{}", R"({ "levelCameraData": { "waypoints": [ { "depth": -6, "triggerDepth": -5 } ] },
        "objects": [
        { "id": 500, "template": "core/locks/Lock", "at": [ 0, -5.5 ], "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } },
        { "id": 501, "template": "core/locks/Lock", "at": [ 0, -7 ], "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } } ] })");
    auto near = board.level->LevelObjectInstances().Get(500)->AsLock();
    auto far = board.level->LevelObjectInstances().Get(501)->AsLock();
    board.Tap(0, 0);
    board.Run(1);
    EXPECT_EQ(near->CollectedAmount(), 0);
    // The three bubbles are already reserved, 9 - 3 = 6, although none has been collected while
    // the lock is off screen.
    EXPECT_EQ(near->RequiredAmountLeft(), 6);
    board.level->LevelCamera()->MoveToWaypoint(0);
    board.Run(3);
    EXPECT_EQ(Shown(near), "06");
    // The lock further down was out of reach when the bubbles popped, so it gets nothing even
    // after the camera has moved.
    EXPECT_EQ(Shown(far), "09");
}

TEST_F(LocksTest, ALockThatTheCameraLeavesBehindOpensOnlyIfAGoalAsksForIt) {
    SmallBoard board({"1.2"}, R"({
        "1": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } },
        "2": { "template": "core/locks/RainbowLock", "lockDatas": { "requiredAmount": 9 } } })",
                     R"({ "levelCameraData": { "waypoints": [ { "depth": -6 }, { "depth": -12 } ] },
        "levelGoalData": { "goals": [ { "goalTarget": "LevelObject", "targetGuid": "core/locks/Lock", "amount": 2 } ] },
        "objects": [ { "template": "core/locks/Lock", "at": [ 0, -12 ], "lockDatas": { "matchIndex": 0, "requiredAmount": 9 } } ] })");
    board.level->LevelCamera()->MoveToWaypoint(0);
    board.Run(5);
    // The goal lock left above opens by itself and takes the goal from 2 to 1; if the one still
    // below opened too, it would be 0.
    EXPECT_EQ(board.GoalAmount(), 1) << "The lock below the screen stays closed.";
    // No goal asks for the rainbow lock, so it is left behind and still collecting.
    EXPECT_TRUE(board.Get<Lock>(2, 0)->Collecting());
}

TEST_F(LocksTest, AKeyLockIgnoresBubblesAndUsesUpTheKeyThatFallsOnIt) {
    SmallBoard board({"*..aa", ".....", ".....", "1...."}, R"({ "*": { "template": "core/locks/Key" },
        "1": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 0, "requiredAmount": 1, "RequiresKey": true } } })");
    auto lock = board.Get<Lock>(0, 3);
    board.Tap(3, 0);
    board.Run(1);
    // Two red bubbles would satisfy the required amount of 1, but a lock that needs a key does not
    // count them and shows no number.
    EXPECT_TRUE(lock->IsActive());
    EXPECT_EQ(Shown(lock), "");
    // The key starts in the same column as the lock, so it lands on it. Opening the lock uses up
    // the key.
    board.LetFall();
    board.Run(1);
    EXPECT_FALSE(lock->IsActive());
    EXPECT_FALSE(board.Get<Key>(0, 0));
}

TEST_F(LocksTest, AnObjectLockCountsOnlyItsElementAndValidatesTheSupply) {
    SmallBoard board({"#.#.%", ".....", "1.2.."}, R"({
        "#": { "template": "core/blocks/Rock", "destroyableDatas": {} },
        "%": { "template": "core/blocks/Glass", "destroyableDatas": {} },
        "1": { "template": "core/locks/ObjectLock", "objectLockDatas": { "targetGuid": "core/blocks/Rock", "requiredAmount": 2 } },
        "2": { "template": "core/locks/Lock", "lockDatas": { "matchIndex": 1, "requiredAmount": 2 } } })");
    auto lock = board.Get<ObjectLock>(0, 2);
    // An empty string means that the level can open the lock: there are two rocks for the two
    // required. The lock for index 1 finds no bubbles at all and returns an error text.
    EXPECT_EQ(lock->Validate(), "");
    EXPECT_EQ(board.Get<Lock>(2, 2)->Validate(), "Couldn't find matchables to open lock");
    board.Blast(4, 0);
    board.Blast(0, 0);
    board.Run(1.5);
    // The glass does not count and the first rock does, so 2 - 1 = 1 is left.
    EXPECT_EQ(Shown(lock), "1");
    board.Blast(2, 0);
    EXPECT_FALSE(lock->IsActive());
}

}  // namespace
}  // namespace game::mechanics
