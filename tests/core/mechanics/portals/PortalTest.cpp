#include "core/mechanics/portals/Portal.h"

#include "core/SmallBoard.h"
#include "core/mechanics/locks/LockMechanism.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace game::mechanics {
namespace {

using objects::Matchable;
using rules::SmallBoard;

struct PortalTest : GameTest {};

constexpr auto PORTALS = R"({
    ">": { "template": "core/portals/Portal", "portalDatas": { "entrance": true, "inRange": 2 } },
    "=": { "template": "core/portals/Portal", "portalDatas": { "entrance": true, "inRange": 2, "isBirdProof": true },
           "m_lockMechanisms": { "matchIndex": 1, "requiredAmount": 2 } },
    "<": { "template": "core/portals/Portal", "portalDatas": { "pushOutOfPortalVector": [ 0, 0.2 ] } } })";

TEST_F(PortalTest, ALockedEntranceWaitsForItsLockAndThenSendsPiecesToTheExit) {
    SmallBoard board({"a....<", "=.....", "......", "...bbb"}, PORTALS);
    auto bubble = board.Get<Matchable>(0, 0)->Owner();
    int openings = 0;
    board.Get<LockMechanism>(0, 1)->onDestroyed.Add([&] { ++openings; });
    board.Run(2);
    EXPECT_LT(Distance(bubble->Position(), board.At(0, 0)), 0.2f);
    EXPECT_EQ(board.Get<LockMechanism>(5, 0)->RequiredAmount(), 2);
    EXPECT_TRUE(board.Get<Portal>(0, 1)->CanBlockExplosion());

    board.Tap(3, 3);
    board.Run(2.5);
    EXPECT_EQ(openings, 1);
    EXPECT_FALSE(board.Get<Portal>(0, 1)->CanBlockExplosion());
    EXPECT_LT(Distance(bubble->Position(), board.At(5, 0)), 0.01f);
    EXPECT_EQ(bubble->LocalScale(), Vec2(1, 1));
    Physics::SetRunning(true);
    board.Run(0.1);
    EXPECT_GT(bubble->Find<Body>()->Velocity().y, 0.5f);
}

TEST_F(PortalTest, AnEntranceWithoutAnExitTakesNothing) {
    SmallBoard board({"a", ">"}, PORTALS);
    board.Run(2);
    EXPECT_EQ(board.Get<Matchable>(0, 0)->Owner()->Position(), board.At(0, 0));
}

TEST_F(PortalTest, ABubbleThatIsRemovedInTransitReturnsToItsPoolWhole) {
    SmallBoard board({"a....<", "=.....", "......", "...bbb"}, PORTALS);
    auto bubble = board.Get<Matchable>(0, 0);
    board.Tap(3, 3);
    board.Run(1.6);
    ASSERT_LT(bubble->Owner()->LocalScale().x, 1);
    board.level->DeleteLevelObjectInstance(bubble->Find<objects::LevelObject>());
    board.Run(1);
    EXPECT_EQ(bubble->Owner()->LocalScale(), Vec2(1, 1));
    EXPECT_TRUE(bubble->Collider()->IsEnabled());
    EXPECT_EQ(bubble->Find<Body>()->Type(), BodyType::Dynamic);
}

}  // namespace
}  // namespace game::mechanics
