#include "framework/ui/WidgetFixture.h"
#include "shared/ui/controls/ProgressBar.h"

namespace game::ui {

namespace {

using ProgressBarTest = WidgetTest;

struct OutOfTen : IProgressBarCalculator {
    float CalculateFillAmount(int score) override { return static_cast<float>(score) / 10; }
};

TEST_F(ProgressBarTest, TheFillRunsAtASteadySpeedToTheCalculatedScore) {
    auto bar = FromKit<ProgressBar>("Bar");
    EXPECT_TRUE(bar->CalculateAndAnimateFillAsync(0, 10).IsDone());
    bar->SetModel(New<OutOfTen>());
    EXPECT_TRUE(bar->CalculateAndAnimateFillAsync(3, 3).IsDone());
    float reported = 0;
    bar->OnFillUpdated().Add([&](float fill) { reported = fill; });
    auto task = bar->CalculateAndAnimateFillAsync(0, 14);
    RunSeconds(1);
    EXPECT_NEAR(bar->FillAmount(), 0.5, 0.02);
    RunSeconds(2);
    EXPECT_TRUE(task.IsDone());
    EXPECT_EQ(bar->FillAmount(), 1);
    EXPECT_FLOAT_EQ(reported, 1.4f);
}

TEST_F(ProgressBarTest, ACancelledOrReplacedAnimationDoesNotJumpToItsEnd) {
    auto bar = FromKit<ProgressBar>("Bar");
    auto replaced = bar->AnimateFillAsync(0, 1);
    RunSeconds(0.4);
    CancelSource stop;
    auto cancelled = bar->AnimateFillAsync(0.2f, 0.9f, stop.Token());
    EXPECT_TRUE(replaced.IsDone());
    EXPECT_NEAR(bar->FillAmount(), 0.2, 0.02);
    RunSeconds(0.4);
    stop.Cancel();
    RunSeconds(2);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);
    EXPECT_NEAR(bar->FillAmount(), 0.4, 0.02);
}

TEST_F(ProgressBarTest, TheEndPositionIsWhereTheDrawnFillEnds) {
    for (auto from : {FillFrom::Left, FillFrom::Right}) {
        auto bar = FromKit<ProgressBar>("Bar");
        auto fill = Part<Image>("Fill");
        fill->SetShape({.mode = SpriteMode::Sliced, .from = from});
        bar->SetFillAmount(0.25f);
        GraphicMesh mesh;
        fill->BuildMesh(mesh);
        float edge = fill->Owner()->Rect().Size().x * (from == FillFrom::Left ? -0.25f : 0.25f);
        EXPECT_NEAR(fill->Owner()->ToLocal(bar->GetFillEndPosition()).x, edge, 0.01);
        EXPECT_NEAR((from == FillFrom::Left ? mesh.vertices.back() : mesh.vertices.front()).at.x, edge, 0.01);
    }
}

}  // namespace
}  // namespace game::ui
