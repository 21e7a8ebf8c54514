#include "engine/app/App.h"
#include "engine/particles/ParticleSystem.h"
#include "framework/ui/WidgetFixture.h"
#include "shared/ui/animators/LeaderboardButtonAnimator.h"
#include "shared/ui/effects/FlagWave.h"
#include "shared/ui/effects/ImageShine.h"
#include "shared/ui/effects/LevelComplite_RichTextAnimator.h"
#include "shared/ui/effects/RichTextArch.h"
#include "shared/ui/effects/ScoreChangeAnimation.h"
#include "shared/ui/sharing/CanvasScreenshotTaker.h"

namespace game::ui {

namespace {

class UiEffectsTest : public WidgetTest {
protected:
    // Returns the lower edge of a letter, from its left corner to its right one.
    std::pair<Vec2, Vec2> Foot(std::size_t index) {
        auto label = root->FindInChildren<RichText>();
        auto first = label->Characters()[index].firstVertex;
        return {label->Vertices()[first].at, label->Vertices()[first + 3].at};
    }
};

TEST_F(UiEffectsTest, AnArchBendsEachNewTextOnceAndCanBeOffForALanguage) {
    FromKit<RichText>("ArchedTitle")->SetText("HHHHHHHHH");
    RunFrames(1);
    auto last = Foot(8);
    EXPECT_LT(last.first.y, Foot(4).first.y - 20);
    EXPECT_LT(last.second.y, last.first.y - 5);
    root->Find<RichTextArch>()->ApplyArc();
    EXPECT_EQ(Foot(8), last);

    Make<RichText>(
        R"({"use": "ui/kit/ArchedTitle", "RichText": {"text": "HHHHHHHHH"}, "RichTextArch": {"m_disableForLocalizations": ["en-EN"]}})");
    EXPECT_EQ(Foot(8).first.y, Foot(4).first.y);
}

TEST_F(UiEffectsTest, TheGlossOfATitleStepsToItsEndAndThenResets) {
    auto animator = Make<LevelComplite_RichTextAnimator>(
        R"({"use": "ui/kit/ArchedTitle", "RichText": {"material": "materials/TitleGloss"},
        "LevelComplite_RichTextAnimator": {"m_arch": "#", "m_matOffsetStep": -0.5, "m_matStartOffset": 0.25}})");
    for (float expected : {-0.5f, -1.0f, 0.25f, 0.25f}) {
        animator->StartRoutine(animator->IterateAnimationSequence());
        RunFrames(2);
        EXPECT_EQ(root->Find<RichText>()->SharedMaterial()->values.vectors["_OutlineTex"].at(0), expected);
    }
}

TEST_F(UiEffectsTest, AFlagIsAGridAndItsTextWavesWithoutDrifting) {
    GraphicMesh mesh;
    FromKit<Image>("Flag")->BuildMesh(mesh);
    root->Find<UISubdividedQuad>()->ModifyMesh(mesh);
    ASSERT_EQ(mesh.vertices.size(), 25u * 9);
    EXPECT_EQ(mesh.vertices.front().spot, Vec2(0, 1));
    EXPECT_EQ(mesh.vertices.back().at, Vec2(110, 150));

    Vec2 rest = Foot(0).first;
    RunSeconds(1);
    Vec2 bent = Foot(0).first;
    EXPECT_GT(Distance(bent, rest), 1);
    RunSeconds(5);
    EXPECT_NEAR(Distance(Foot(0).first, bent), 0, 0.01);
    root->Find<UIFlagWaveText>()->SetEnabled(false);
    EXPECT_EQ(Foot(0).first, rest);
}

TEST_F(UiEffectsTest, EachModeOfShineMovesItsOwnBand) {
    const std::pair<std::string, float> locations[] = {{"OneWayReset", 0.5f},
                                                       {"OneWayResetWithWait", 1},
                                                       {"PlayOnce", -1},
                                                       {"SpinAndExpand", -1.5f},
                                                       {"BackAndForth", 1.2f * std::sin(2.5f)}};
    std::vector<Ref<Image>> images;
    for (auto& [mode, location] : locations)
        images.push_back(Make<Image>(
            R"({"Image": {}, "ImageShine": {"m_shineMaterial": "materials/ImageShine", "m_animateOnStart": true, "m_shineMode": ")" +
            mode + "\"}}"));
    RunSeconds(2.5);
    for (std::size_t i = 0; auto& [mode, location] : locations)
        EXPECT_NEAR(images[i++]->SharedMaterial()->values.floats["_ShineLocation"], location, 0.05) << mode;
}

TEST_F(UiEffectsTest, ANewRankShowsAfterItsPauseWithAnArrow) {
    FromKit<LeaderboardButtonAnimator>("RankButton")->AnimatePositionChange(/*moveUp=*/true, 2);
    RunSeconds(2.4);
    EXPECT_EQ(ShownText(), "4");
    RunSeconds(1.5);
    EXPECT_EQ(ShownText(), "2");
    EXPECT_TRUE(IsShown("Up") && !IsShown("Down"));
    EXPECT_EQ(root->FindDeep("Up")->LocalPosition().y, 30);
    EXPECT_EQ(root->FindDeep("Rank")->LocalScale().x, 1);
    EXPECT_EQ(Part<RichText>("Rank")->Tint().a, 1);
}

TEST_F(UiEffectsTest, AScoreChangesAfterAMoment) {
    Make<ScoreChangeAnimation>(R"({"RichText": {}, "ScoreChangeAnimation": {"m_scoreText": "#"}})")
        ->StartScoreChangeAnimation(120, 150)
        .Forget();
    RunSeconds(0.26);
    EXPECT_EQ(ShownText(), "120");
    RunSeconds(0.1);
    EXPECT_EQ(ShownText(), "150");
}

TEST_F(UiEffectsTest, ParticlesTakeTheFirstHighlightDepthFirstAndKeepTheirAlpha) {
    auto particles = Make<ParticleSystem>(
        R"({"Image": {}, "ParticleSystem": {"colors": ["#ffffff80"]}, "ParticleColorFromSprite": {"m_polyImage": "#"}, "children": [
        {"name": "Branch", "children": [{"name": "TutorialHighlight", "SpriteRenderer": {"color": "#ff0000"}}]},
        {"name": "TutorialHighlight", "SpriteRenderer": {"color": "#00ff00"}}]})");
    RunFrames(1);
    EXPECT_EQ(particles->Settings().colors.at(0).Text(), "#ff000080");
}

TEST_F(UiEffectsTest, AScreenshotShowsOneCanvasAloneAndRestoresEveryLayer) {
    Make<Image>(R"({"rect": {"to": "fill"}, "Image": {"color": "#00ff00"}})");
    auto card = Make<Canvas>(
        R"({"Canvas": {}, "rect": {}, "children": [{"name": "Red", "layer": "UI", "rect": {"size": [600, 600]}, "Image": {"color": "#ff0000"}}]})");
    RunFrames(1);
    auto mask = camera->Mask();
    int layer = root->FindDeep("Red")->Layer();
    auto picture = CanvasScreenshotTaker::TakeScreenshot(card, {.RenderTextureWidth = 64, .RenderTextureHeight = 64});
    auto pixel = [&](int x, int y) {
        return std::vector(&picture->Pixels()[static_cast<std::size_t>(y * 64 + x) * 4],
                           &picture->Pixels()[static_cast<std::size_t>(y * 64 + x + 1) * 4]);
    };
    EXPECT_EQ(pixel(32, 32), (Texture::Bytes{255, 0, 0, 255}));
    EXPECT_EQ(pixel(32, 4), (Texture::Bytes{0, 0, 0, 255}));
    EXPECT_EQ(root->Layer(), 0);
    EXPECT_EQ(root->FindDeep("Red")->Layer(), layer);
    EXPECT_EQ(camera->Mask(), mask);
}

}  // namespace
}  // namespace game::ui
