#include "Support.h"
#include "core/level/root/TemplateManager.h"
#include "core/objects/TouchableObject.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::objects {
namespace {

class BubbleTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        templates = Assets::Get<level::TemplateManager>("core/Templates");
    }

    Ref<Entity> Drop(bool large, Vec2 at) {
        return runtime::SceneObjectPool::NewWithPhysicalPositionUpdate(templates->GetMatchable(large), at);
    }

    Ref<level::TemplateManager> templates;
};

TEST_F(BubbleTest, AFullBowlComesToRestWithinTwoSeconds) {
    auto bowl = Entity::Make("Bowl")->Add<EdgeCollider>();
    bowl->SetPoints({{-1.6f, 6}, {-1.5f, -0.6f}, {-1, -1.5f}, {0, -1.8f}, {1, -1.5f}, {1.5f, -0.6f}, {1.6f, 6}});
    std::vector<Ref<Entity>> bubbles;
    for (int i = 0; i < 65; ++i) {
        auto column = static_cast<float>(i % 6), row = static_cast<float>(i / 6);
        bubbles.push_back(
            Drop(i % 20 == 7, {column * 0.48f - 1.2f + 0.03f * static_cast<float>(i % 5), row * 0.46f - 1}));
    }
    auto moving = [&] {
        return std::count_if(bubbles.begin(), bubbles.end(),
                             [](auto& b) { return b->template Find<Body>()->Velocity().Length() > 0.1f; });
    };
    RunFrames(25);
    EXPECT_GT(moving(), 50);
    RunFrames(75);
    EXPECT_LE(moving(), 5);
    for (auto& bubble : bubbles) EXPECT_GT(bubble->Position().y, -1.8f);
}

TEST_F(BubbleTest, ATouchOfABubbleIsHeard) {
    auto camera = Entity::Make("Camera")->Add<Camera>();
    auto bubble = Drop(false, {0.5f, 1});
    bubble->Find<Body>()->SetType(BodyType::Static);
    std::string told;
    auto touchable = bubble->Find<TouchableObject>();
    touchable->OnTouchStarted.Add([&] { told += "down "; });
    touchable->OnTouchEnded.Add([&](bool still) { told += still ? "up " : "off "; });
    auto tap = [&](Vec2 world) {
        Input::Press(1, camera->ToScreen(world));
        RunFrames(2);
        Input::Release(1);
        RunFrames(2);
    };
    tap({0.5f, 1});
    EXPECT_EQ(told, "");  // Touching is off until the level runs.
    TouchableObject::SetTouchingEnabled(true);
    tap({0.65f, 1.1f});
    EXPECT_EQ(told, "down up off ");
    tap({0.9f, 1});
    EXPECT_EQ(told, "down up off ");
}

TEST_F(BubbleTest, TemplatesAreFoundByTheirGuids) {
    auto placed = templates->GetTemplateSceneObjectByGuid("8ccbdccaafeddbb438f1f0aab28c6a5f");
    ASSERT_TRUE(placed);
    EXPECT_EQ(templates->GetTemplateGuid(placed), "8ccbdccaafeddbb438f1f0aab28c6a5f");
    EXPECT_EQ(templates->GetSceneObjectByGuid("96c6a2791a9fa7c49bb1b5b005ea155e"), templates->GetMatchable(false));
    EXPECT_FALSE(templates->GetSceneObjectByGuid("?"));
    EXPECT_FALSE(templates->GetSceneObjectByGuid(""));
    EXPECT_FALSE(templates->GetBoosterByIndex(-1));
    auto valid = templates->Validate();
    EXPECT_TRUE(valid.isValid) << valid.message;
}

}  // namespace
}  // namespace game::objects
