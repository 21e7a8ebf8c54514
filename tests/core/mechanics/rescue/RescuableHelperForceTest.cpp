#include "core/SmallBoard.h"
#include "core/objects/elements/Rescuable.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {
namespace {

using rules::SmallBoard;

struct RescuableHelperForceTest : GameTest {};

TEST_F(RescuableHelperForceTest, AnEggThatRestsJustBesideItsNestIsPulledIn) {
    auto parameters = New<parameters::GameParametersBase>();
    Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
    SmallBoard board({"."}, "{}", R"({ "objects": [
        { "template": "core/grounds/Terrain", "layer": 1, "path": [ [ -2, -1, "Sharp" ], [ 2, -1, "Sharp" ],
            [ 2, -2, "Sharp" ], [ -2, -2, "Sharp" ] ] },
        { "template": "core/rescue/Nest", "at": [ 0, -1 ] },
        { "template": "core/rescue/PlacedEgg", "at": [ 0.63, -0.7 ] } ] })");
    auto egg = Scenes::Find<objects::Rescuable>();
    ASSERT_TRUE(egg);
    board.LetFall();
    board.Run(3);
    EXPECT_FALSE(egg && egg->IsActiveAndEnabled());
}

}  // namespace
}  // namespace game::mechanics
