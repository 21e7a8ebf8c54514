/*
 * Checks the parts of a level that work around the matching itself: stability, freeing of stuck
 * pieces, booster hints, the pointing finger, prewarming and dragging. Most tests lay out a
 * SmallBoard from rows of characters, let simulated seconds pass with Run and then read the state
 * of single pieces. A cell is addressed as column, then row, with the first string as row 0. The
 * drag test needs no board and works on a bare entity.
 */
#include "core/SmallBoard.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/BoosterPreviewArrow.h"
#include "core/level/root/PreWarmer.h"
#include "core/level/root/TemplateManager.h"
#include "core/objects/DraggableObject.h"
#include "core/objects/LevelObjectStuckDetector.h"
#include "core/objects/Matchable.h"
#include "core/objects/presentation/FingerPointer.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/StuckPrevention.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/render/SpriteRenderer.h"
#include "foundation/records/enums/BoosterEnums.h"

namespace game::objects {
namespace {

using rules::SmallBoard;

struct LevelHelpersTest : GameTest {};

TEST_F(LevelHelpersTest, TheLevelIsUnstableWhileASpawnedBubbleFalls) {
    SmallBoard board({"."});
    board.LetFall();
    board.Run(1.5);
    EXPECT_TRUE(board.level->LevelStable());
    // The bubble starts at height 3, so 0.7 s later it is still on its way and the level must
    // count as unstable; 4 s more are enough for it to come to rest.
    board.level->Spawner()->SpawnObjectManually({.Matchable = true}, {0, 3});
    board.Run(0.7);
    EXPECT_FALSE(board.level->LevelStable());
    board.Run(4);
    EXPECT_TRUE(board.level->LevelStable());
}

TEST_F(LevelHelpersTest, OnlyAPieceThatRestsAtTheTopOfTheScreenIsPushed) {
    SmallBoard board({"#.#"}, R"({ "#": { "template": "core/blocks/Rock" } })");
    std::vector<Ref<Body>> bodies{board.Get<Body>(0, 0), board.Get<Body>(2, 0)};
    for (auto& body : bodies) {
        // Without gravity the detector's push is the only thing that sets a rock moving, which is
        // why the second rock can be compared with a velocity of exactly zero.
        body->SetGravityScale(0);
        body->Owner()->FindOrAdd<LevelObjectStuckDetector>()->Setup({}, body, body->Find<Collider>(),
                                                                    board.level->LevelCamera());
    }
    // Only the first rock is lifted to the top of the view. The second stays in its cell as the
    // control.
    bodies[0]->Owner()->SetPosition({0, 2.8f});
    board.LetFall();
    board.Run(1.6);
    EXPECT_GT(bodies[0]->Velocity().y, 0);
    EXPECT_EQ(bodies[1]->Velocity(), Vec2());
}

TEST_F(LevelHelpersTest, APieceThatIsSpawnedIntoAClosedHoleEntersTheLevelAgain) {
    SmallBoard board({"#...#"}, R"({ "#": { "template": "core/blocks/Rock" } })");
    // The four circles have their centres 0.5 from the cell's centre, so neighbouring ones are
    // about 0.71 apart. With radii of 0.4 they overlap and leave no gap, which closes the hole
    // around the first rock. The rock in column 4 gets no walls.
    for (Vec2 side : {Vec2(1, 0), Vec2(-1, 0), Vec2(0, 1), Vec2(0, -1)}) {
        auto wall = Entity::Make("Wall");
        wall->SetLayer(Layers::Find("Ground"));
        wall->SetPosition(board.At(0, 0) + side * 0.5f);
        wall->Add<CircleCollider>()->SetRadius(0.4f);
    }
    for (auto& body : {board.Get<Body>(0, 0), board.Get<Body>(4, 0)}) {
        auto detector = body->Owner()->FindOrAdd<LevelObjectStuckDetector>();
        detector->Setup({}, body, body->Find<Collider>(), board.level->LevelCamera());
        detector->StartSpawnedWallCheck();
    }
    board.Run(2.6);
    EXPECT_GT(board.Get<Body>(0, 0)->Owner()->Position().y, 2);
    // The free rock went through the same check and must not have moved at all.
    EXPECT_EQ(board.Get<Body>(4, 0)->Owner()->Position(), board.At(4, 0));
}

TEST_F(LevelHelpersTest, ABirdsHintTintsItsLineAndIsUndoneWhenItEnds) {
    SmallBoard board({"a..", "...", "..b"});
    auto& manager = board.level->Boosters();
    manager->CreateBooster(records::BlastFlag::Horizontal, 4, board.At(2, 0), records::BoosterFormType::Matched,
                           /*isBrandedSpell=*/false, /*isMergeable=*/true);
    // The hint swaps the material of the icon, so a piece counts as tinted when its renderer
    // shares the very hint material.
    auto isTinted = [&](std::size_t x, std::size_t y) {
        return board.Get<Matchable>(x, y)->Owner()->FindDeep("Icon")->Find<SpriteRenderer>()->SharedMaterial() ==
               Matchable::SharedHintMaterial();
    };
    auto arrows = [&] { return board.level->Owner()->FindAllInChildren<boosters::BoosterPreviewArrow>().size(); };
    ASSERT_TRUE(manager->ShowSuggestion(records::BirdType::Rusk, 0));
    board.Run(0.5);
    // The booster sits in column 2 of row 0 and blasts horizontally. The bubble at (0, 0) is on
    // that row, while the one at (2, 2) only shares its column and must stay untouched.
    EXPECT_TRUE(isTinted(0, 0));
    EXPECT_FALSE(isTinted(2, 2));
    EXPECT_EQ(arrows(), 2u);
    // A touch on a bubble ends the suggestion, which has to take back the tint as well as the two
    // arrows.
    Signals::Send(rules::SuggestedMoveSystem::MatchableTouchStarted);
    board.Run(0.1);
    EXPECT_FALSE(isTinted(0, 0));
    EXPECT_EQ(arrows(), 0u);
}

TEST_F(LevelHelpersTest, TheFingerPointsIntoTheLargestGroup) {
    SmallBoard board({"aa.bbb", ">....."}, R"({ ">": { "template": "core/hints/FingerPointer" } })");
    board.Run(2.3);
    auto finger = board.Get<FingerPointer>(0, 1)->Owner();
    EXPECT_TRUE(finger->Child(0)->IsActive());
    // The pair fills columns 0 and 1 and the triple columns 3 to 5. The finger is laid out in
    // column 0, so a positive x shows that it went over to the triple.
    EXPECT_GT(finger->Position().x, 0);
}

TEST_F(LevelHelpersTest, PreWarmingIsCappedWhateverTheDocumentAsksFor) {
    SmallBoard board({"."});
    board.level->SpawnDefinitions()->Data()->TotalAmount = 1'000'000;
    auto objects = board.level->Find<level::PreWarmer>()->FindDynamicPrewarmables().objects;
    // The list holds the same template once for each copy to be made, so counting the small
    // bubble's template gives the number of copies.
    EXPECT_EQ(std::ranges::count(objects, board.level->TemplateManagerRef()->GetMatchable(/*large=*/false)),
              level::PreWarmer::MOST_OF_A_KIND);
}

TEST_F(LevelHelpersTest, DraggingSnapsAnglesAndNeverScalesToNothing) {
    auto object = Entity::Make("Piece");
    object->SetActive(false);
    auto draggable = object->Add<DraggableObject>();
    draggable->StartDrag({1, 0});
    // The pointer turns by 100 degrees around the piece, but the piece stops at 90, because a turn
    // is rounded to a snap angle.
    draggable->UpdateDrag(DraggableObject::DragAction::Rotate, Vec2(1, 0).Turned(100), 1);
    EXPECT_NEAR(object->Angle(), 90, 0.01);
    // The piece is still turned by 90 degrees from the step before. One axis ends at 0.1, small
    // but above zero, while the other grows to 2.
    draggable->UpdateDrag(DraggableObject::DragAction::Scale, {5, -1}, 0.5f);
    EXPECT_EQ(object->LocalScale(), Vec2(0.1f, 2));
}

}  // namespace
}  // namespace game::objects
