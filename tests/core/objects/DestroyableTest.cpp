#include "core/objects/Destroyable.h"

#include "Support.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Spawnable.h"
#include "engine/physics/Body.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::objects {
namespace {

class DestroyableTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Signals::Connect<contracts::DestroyedEvent>([this](contracts::DestroyedEvent& e) { ended.push_back(e); });
        Signals::Connect<contracts::DestroyableDamagedEvent>([this] { ++hits; });
    }

    static Ref<Destroyable> Make(const char* fields, const char* others = "") {
        auto json = std::string(R"({"Body": {}, "Destroyable": {)") + fields + "}" + others + R"(, "children": [
            {"name": "One"}, {"name": "Two"}, {"name": "Three"}, {"name": "Glow", "SpriteRenderer": {}}]})";
        auto block = Instantiate(Assets::Template("Block", Json::Parse(json)))->Find<Destroyable>();
        block->LevelDataLoaded(nullptr);
        return block;
    }

    static constexpr const char* THREE = R"("health": {"health": 3, "damageStates": ["#One", "#Two", "#Three"]})";

    static bool Shows(const Ref<Destroyable>& block, const char* state) {
        return block->Owner()->FindChild(state)->IsActiveSelf();
    }

    std::vector<contracts::DestroyedEvent> ended;
    int hits = 0;
};

TEST_F(DestroyableTest, MatchesTakeOneAndBlastsTwo) {
    auto block = Make(THREE, R"(, "LevelObject": {"data": {"templateGuid": "rock"}})");
    EXPECT_TRUE(Shows(block, "Three"));
    block->OnMatchInNeighbor({.MatchIndex = 4});
    block->OnMatchInNeighbor({.MatchIndex = 1});
    EXPECT_TRUE(Shows(block, "One"));
    EXPECT_FALSE(Shows(block, "Three"));
    EXPECT_TRUE(ended.empty());
    int told = 0;
    block->onDestroyed.Add([&] { ++told; });
    block->OnBlast({});
    block->DestroySelf();
    EXPECT_EQ(hits, 3);
    EXPECT_EQ(told, 1);
    ASSERT_EQ(ended.size(), 1u);
    EXPECT_EQ(ended[0].TemplateGuid, "rock");
    EXPECT_EQ(ended[0].MatchIndex, -1);
    EXPECT_FALSE(ended[0].CleanUp);
}

TEST_F(DestroyableTest, OnlyItsOwnColourDamagesIt) {
    auto block = Make(R"("matchIndex": 2, "health": {"health": 2, "damageStates": ["#One", "#Two"]})");
    block->OnMatchInNeighbor({.MatchIndex = 1});
    EXPECT_EQ(block->CurrentHealth(), 2);
    block->OnMatchInNeighbor({.MatchIndex = 2});
    EXPECT_EQ(block->CurrentHealth(), 1);
}

TEST_F(DestroyableTest, HealthOfTheDocumentFitsItsLooks) {
    for (auto [stored, loaded] : {std::pair(5, 3), {0, 1}, {2, 2}}) {
        auto block = Make(THREE);
        block->SetData({.Health = stored});
        block->LevelDataLoaded(nullptr);
        EXPECT_EQ(block->CurrentHealth(), loaded) << stored;
        EXPECT_TRUE(block->RigidBody2D()->IsSimulated());
    }
}

TEST_F(DestroyableTest, ASpawnedOneIsWorthWhatItSays) {
    auto block = Make("", R"(, "Spawnable": {"type": "Destroyable"})");  // Without health, damage never destroys it.
    for (int i = 0; i < 5; ++i) block->OnBlast({});
    EXPECT_TRUE(ended.empty());
    auto spawnable = block->Find<Spawnable>();
    spawnable->TemplateGuid = "egg";
    spawnable->SetDeltaCount(3);
    EXPECT_TRUE(block->HasAllTypes(ComponentType::Destroyable | ComponentType::Spawnable | ComponentType::HasHealth));
    block->DestroySelf();
    ASSERT_EQ(ended.size(), 1u);
    EXPECT_EQ(ended[0].DeltaCount, 3);
}

TEST_F(DestroyableTest, AHighlightShowsForOnePulse) {
    auto block = Make(R"("m_highlightRenderer": "#Glow")");
    auto glow = block->Owner()->FindChild("Glow")->Find<SpriteRenderer>();
    auto isShown = [&] { return glow->IsEnabled(); };
    RunFrames(1);
    EXPECT_FALSE(isShown());
    block->PulseHighlight();
    RunFrames(8);
    EXPECT_TRUE(isShown());
    EXPECT_GT(glow->Tint().a, 0.5f);
    RunFrames(15);
    EXPECT_FALSE(isShown());

    block->PulseHighlight();
    RunFrames(2);
    block->Owner()->SetActive(false);  // It returns to its pool in the middle of a pulse.
    block->Owner()->SetActive(true);
    EXPECT_FALSE(isShown());
}

}  // namespace
}  // namespace game::objects
