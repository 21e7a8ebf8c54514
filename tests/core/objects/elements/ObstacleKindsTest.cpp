// Obstacles that behave otherwise than a plain Destroyable.
#include "Support.h"
#include "core/boosters/Stage.h"
#include "core/objects/LevelObject.h"
#include "core/objects/SpecialSpawnable.h"
#include "core/objects/TrappedMatchable.h"
#include "core/objects/elements/AnimatedDestroyable.h"
#include "core/objects/elements/ImmortalDestroyable.h"
#include "core/objects/elements/MultiHPBoosterBlock.h"
#include "core/objects/elements/ShrinkingDestroyable.h"
#include "core/rules/Board.h"
#include "engine/physics/Collider.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/SpriteRenderer.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::objects {
namespace {

// Adds nothing to its base. It gives the tests a component they can name in JSON.
class Powder : public MultiHPBoosterBlock {};

// Registers the class under the name that the booster test uses as its JSON key.
COMPONENT(Powder);

// Gives the obstacle tests a shared set of short animations and counts in ended how often an
// obstacle has reported its destruction.
class ObstacleKindsTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Signals::Connect<contracts::DestroyedEvent>([this] { ++ended; });
        auto art = New<PuppetData>();
        auto json =
            Json::Parse(R"({"animations": {"1HP": {"length": 1}, "2HP": {"length": 1}, "2HPHit": {"length": 0.2},
            "Idle": {"length": 1}, "Hit1": {"length": 0.2}, "Spent": {"length": 0.2}, "SpentIdle": {"length": 1}}})");
        // The art is filled from JSON by hand: Describe reads the animations, OnEnabled follows
        // once they are there, and Put makes the result available under the name that PUPPET
        // refers to.
        Fields f(json);
        art->Describe(f);
        art->OnEnabled();
        Assets::Put("Art", art);
    }

    // The text is spliced into the middle of a JSON object, so it must hold at least one member
    // and neither begin nor end with a comma. The guid "thing" is the one the collection signals
    // name. One frame runs before the object is handed back.
    template <class T> Ref<T> Make(const std::string& components) {
        auto text = R"({"Body": {}, "LevelObject": {"data": {"templateGuid": "thing"}}, )" + components + "}";
        auto object = Instantiate(Assets::Template("Thing", Json::Parse(text)))->Find<T>();
        RunFrames(1);
        return object;
    }

    // Begins with a comma because it is appended behind a component in the text given to Make.
    static constexpr const char* PUPPET =
        R"(, "children": [{"name": "Puppet", "SkeletalAnimator": {}, "Puppet": {"data": "Art"}}])";

    static std::string Playing(const Ref<Entity>& object) {
        return object->FindInChildren<Puppet>()->Current()->Name();
    }

    int ended = 0;
};

TEST_F(ObstacleKindsTest, AnAnimatedOneAlwaysBeginsWithTwoLives) {
    auto block = Make<AnimatedDestroyable>(
        std::string(R"("AnimatedDestroyable": {"m_animator": "#Puppet", "health": {}})") + PUPPET);
    // The record asks for one life, yet the block starts in the state for two.
    block->SetData({.Health = 1});
    block->LevelDataLoaded(nullptr);
    EXPECT_EQ(Playing(block->Owner()), "2HP");
    block->OnMatchInNeighbor({});
    EXPECT_EQ(Playing(block->Owner()), "2HPHit");
    // The hit animation lasts 0.2 s, and 12 frames are 0.24 s, so the block has moved on to the
    // idle of its remaining life.
    RunFrames(12);
    EXPECT_EQ(Playing(block->Owner()), "1HP");
    block->LevelDataLoaded(nullptr);
    block->OnBlast({});
    EXPECT_TRUE(block->Destroyed());
}

TEST_F(ObstacleKindsTest, AnImmortalOneGivesItemsUntilAllWhoCollectAreFull) {
    auto tree = Make<ImmortalDestroyable>(std::string(R"("ImmortalDestroyable": {"m_animator": "#Puppet"})") + PUPPET);
    // Two collectors want this kind of item, and the tree goes on giving until both have reported
    // that they are full.
    Signals::Send(contracts::GoalCollectionStart{1, "thing"});
    Signals::Send(contracts::GoalCollectionStart{2, "thing"});
    for (int i = 0; i < 5; ++i) tree->OnBlast({});
    EXPECT_EQ(ended, 5);
    EXPECT_TRUE(tree->Owner()->IsActive());
    Signals::Send(contracts::GoalCollectionComplete{1, "thing"});
    // Collector 2 is done here with another item. That must not count for this tree, which
    // therefore can still be aimed at.
    Signals::Send(contracts::GoalCollectionComplete{2, "another thing"});
    EXPECT_TRUE(tree->AllowTargeting());
    Signals::Send(contracts::GoalCollectionComplete{2, "thing"});
    EXPECT_FALSE(tree->AllowTargeting());
    EXPECT_EQ(Playing(tree->Owner()), "Spent");
    // A spent tree takes the blast without reporting another item, so the count stays at five.
    tree->OnBlast({});
    EXPECT_EQ(ended, 5);
}

TEST_F(ObstacleKindsTest, AShrinkingOneLosesALayerEverySecondHit) {
    std::string states, sizes;
    // Builds two JSON lists side by side: references to the children S1 to S4, and the children
    // themselves with radii from 0.1 to 0.4. The last entry gets no comma, since JSON allows none
    // there.
    for (int i = 1; i <= 4; ++i) {
        auto name = "S" + std::to_string(i), comma = std::string(i < 4 ? "," : "");
        states += "\"#" + name + "\"" + comma;
        sizes += R"({"name": ")" + name + R"(", "CircleCollider": {"radius": 0.)" + std::to_string(i) +
                 "}, \"SpriteRenderer\": {}}" + comma;
    }
    // The extra text lands inside the ShrinkingDestroyable object after its health, so it must be
    // empty or start with a comma. The two loading calls are made by hand because no level loads
    // the blocker here.
    auto make = [&](const std::string& more) {
        auto blocker = Make<ShrinkingDestroyable>(
            R"("CircleCollider": {}, "ShrinkableVisualController": {"m_childrenColliders2d": [)" + states +
            R"(]}, "ShrinkingDestroyable": {"m_ownCollider": "#Thing", "m_shrinkableVisualController": "#Thing",
            "health": {"health": 4, "damageStates": [)" +
            states + "]}" + more + "}, \"children\": [" + sizes + "]");
        blocker->LevelDataLoaded(nullptr);
        blocker->OnLevelLoaded(nullptr);
        return blocker;
    };
    auto blocker = make("");
    int layers = 0;
    blocker->onLayerBroken.Add([&] { ++layers; });
    auto radius = [&] { return blocker->Find<CircleCollider>()->Radius(); };
    // At full health the blocker takes its radius from the outermost child, S4. Each match then
    // moves it one child inwards, from 0.4 to 0.3, but a layer is reported only with the second
    // hit.
    EXPECT_NEAR(radius(), 0.4f, 1e-5);
    blocker->OnMatchInNeighbor({});
    EXPECT_NEAR(radius(), 0.3f, 1e-5);
    EXPECT_EQ(layers, 0);
    blocker->OnMatchInNeighbor({});
    EXPECT_EQ(layers, 1);
    EXPECT_TRUE(blocker->Owner()->FindChild("S2")->IsActiveSelf());
    EXPECT_FALSE(blocker->Owner()->FindChild("S3")->IsActiveSelf());
    // Two health are left at this point, and a single blast takes both and breaks the last layer.
    blocker->OnBlast({});
    EXPECT_EQ(layers, 2);
    EXPECT_TRUE(blocker->Destroyed());

    auto parameters = New<parameters::GameParametersBase>();
    auto data = New<parameters::GameParameterData>();
    data->breakDownBigItemsWhenSceneClearing = true;
    parameters->SetData(data);
    Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
    auto stubborn = make(R"(, "m_matchDamage": 0)");  // No damage would ever destroy it.
    // With the flag for breaking down big items set, leaving for the game area destroys the
    // blocker directly, without going through match damage.
    stubborn->DisconnectWhenMovingToGameArea(nullptr);
    EXPECT_TRUE(stubborn->Destroyed());
}

TEST_F(ObstacleKindsTest, ATrappedBubbleComesFreeByAnyMatchBesideIt) {
    constexpr auto PIECE =
        R"({"layer": "MatchInteractable", "Body": {"type": "Static"}, "BoxCollider": {"size": [0.4, 0.4]},
            "Spawnable": {"type": "Destroyable"},
            "TrappedMatchable": {"m_matchableRenderer": "#Icon"},
            "children": [{"name": "Icon", "SpriteRenderer": {}}]})";
    rules::Board board({"aa.", "bb."});
    // One block holds a bubble of colour 3, which is orange, and the other holds none, written as
    // -1. Each stands in column 2 next to a pair of its own row.
    for (auto [colour, row] : {std::pair(3, 0u), {-1, 1u}}) {
        auto block = board.Place(PIECE, board.At(2, row))->Find<TrappedMatchable>();
        block->SetMatchIndex(colour);
        block->SetLevel(board.level);
        block->LevelDataLoaded(board.level);
        auto icon = block->Owner()->FindChild("Icon")->Find<SpriteRenderer>();
        EXPECT_EQ(icon->IsEnabled(), colour >= 0);
        if (colour >= 0) EXPECT_EQ(icon->GetSprite()->name, "art/bubbles/orange");
        EXPECT_TRUE(board.Tap(0, row));
        EXPECT_TRUE(block->Destroyed());
        auto free = board.Bubble(2, row);
        // Only the block that held a bubble leaves one behind. The empty one just disappears, and
        // the remaining checks would have nothing to look at.
        ASSERT_EQ(static_cast<bool>(free), colour >= 0);
        if (!free) continue;
        EXPECT_EQ(free->Index(), colour);
        // The bubble is out of its block but still chained, so it takes another hit to break the
        // chain.
        EXPECT_TRUE(free->ColorLocked());
    }
}

TEST_F(ObstacleKindsTest, ASpecialItemIsAsRareAsTheDifficultySaysAndRarerAfterwards) {
    auto parameters = New<parameters::GameParametersBase>();
    auto data = New<parameters::GameParameterData>();
    // The difficulty serves as the index: 2 picks the third entry, the only one that is not zero.
    data->specialItemBasePercentage = {0, 0, 50};
    parameters->SetData(data);
    Entity::Make("Level")->Add<rules::LevelGoals>()->Data()->Difficulty = 2;
    Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
    auto item = Make<SpecialSpawnable>(R"("SpriteRenderer": {}, "SpecialSpawnable": {"m_renderer": "#Thing",
        "m_spawnerData": [{"sprite": "art/icons/coin"}, {"sprite": "art/icons/star", "deltaCount": 5}]})");
    // The first entry names no deltaCount, so an ordinary item counts as one.
    EXPECT_EQ(item->DeltaCount(), 1);
    int specials = 0;
    for (int i = 0; i < 1000; ++i) {
        // Switching the item off and on makes it draw again. Sprite data and count have to come
        // from the same draw, hence 5 for a special item and 1 otherwise in each round.
        item->Owner()->SetActive(false);
        item->Owner()->SetActive(true);
        EXPECT_EQ(item->DeltaCount(), item->IsSpecial() ? 5 : 1);
        specials += item->IsSpecial();
    }
    // The draws are random, so the tolerance is wide: anything from 25 to 75 special items in 1000
    // rounds will do.
    EXPECT_NEAR(specials, 50, 25);
}

TEST_F(ObstacleKindsTest, ABoosterBlockOfThreeHitsGoesOffWithTheLastMatch) {
    boosters::Stage stage;
    auto powder = stage.Place(R"({"Body": {}, "Powder": {}})", {})->Find<Powder>();
    powder->OnLevelLoaded(stage.level);
    auto waits = [&] { return stage.manager->ContainsActivatedExplosion(powder); };
    powder->OnMatchInNeighbor({});
    powder->OnBlast({});  // This costs one and does not set it off.
    // A blast that names the block itself as its booster costs nothing. The match and the plain
    // blast before it took the health from 3 to 1, and it stays there.
    powder->OnBlast({.Booster = powder});
    EXPECT_EQ(powder->CurrentHealth(), 1);
    EXPECT_FALSE(waits());
    // The last health goes by a match, and this is what puts the block among the explosions
    // waiting in the manager.
    powder->OnMatchInNeighbor({});
    EXPECT_TRUE(waits());
    // Called by hand in place of a finished explosion; one destruction has been reported by then.
    powder->OnPostExplosion();
    EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace game::objects
