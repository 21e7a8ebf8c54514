/*
 * Checks what an object in a level derives from its components and from its record: placement,
 * freezing, physics material, type flags, highlighting, speed limit and the bubbles it holds. Make
 * turns a JSON list of components into a template, instantiates it and returns the component under
 * test. Where behaviour depends on time, the tests step frames by hand.
 */
#include "core/objects/LevelObject.h"

#include "Support.h"
#include "core/objects/Destroyable.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/Spawnable.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::objects {
namespace {

class LevelObjectTest : public GameTest {
protected:
    // T has to be one of the components in the JSON. The entity is called Thing, which is the name
    // a reference such as "#Thing" resolves to.
    template <class T> static Ref<T> Make(const char* json) {
        return Instantiate(Assets::Template("Thing", Json::Parse(json)))->Find<T>();
    }
};

TEST_F(LevelObjectTest, TheRecordPlacesASpriteByItsOwnSizeWhenItHasOne) {
    level::LevelObjectData data{.Position = {1, 2, 0.5f}, .Scale = {3, 1}, .Rotation = 30};
    // The same record has to work in two ways. A simple sprite takes the 3 by 1 scale on its
    // entity; a sliced one keeps the entity at 1 by 1 and puts 3 by 1 into its size, which the box
    // collider follows.
    for (const char* mode : {"Simple", "Sliced"}) {
        auto text =
            std::string(R"({"SpriteRenderer": {"mode": ")") + mode + R"("}, "BoxCollider": {}, "LevelObject": {}})";
        auto object = Make<LevelObject>(text.c_str());
        object->SetData(data);
        bool sized = mode == std::string("Sliced");
        EXPECT_EQ(object->Owner()->LocalPosition3(), Vec3(1, 2, 0.5f));
        EXPECT_EQ(object->Owner()->LocalScale(), sized ? Vec2(1, 1) : Vec2(3, 1));
        if (sized) EXPECT_EQ(object->RootBoxCollider()->Size(), Vec2(3, 1));
        // Saving reverses the choice made in SetData, so both modes must give back the scale of 3
        // by 1 that was put in.
        level::LevelObjectData saved;
        object->SaveTo(saved);
        EXPECT_EQ(saved.Scale, data.Scale) << mode;
        EXPECT_NEAR(saved.Rotation, 30, 1e-4);
    }
}

TEST_F(LevelObjectTest, FrozenOnesStandAndMoveOnlyWhenReleased) {
    auto object = Make<LevelObject>(R"({"Body": {}, "CircleCollider": {"radius": 0.2}, "LevelObject": {}})");
    // The velocity is set before freezing, so standing still proves that the freeze holds against
    // motion already under way as well as against gravity.
    object->Rigidbody2D()->SetVelocity({1, 0});
    object->SetRigidbodyFrozenState(true, false);
    Vec2 before = object->Owner()->Position();
    RunFrames(10);
    EXPECT_EQ(object->Owner()->Position(), before);
    object->SetRigidbodyFrozenState(false, false);
    RunFrames(10);
    EXPECT_LT(object->Owner()->Position().y, before.y);
}

TEST_F(LevelObjectTest, GameParametersMakeMovingThingsSlippery) {
    auto parameters = New<parameters::GameParametersBase>();
    auto data = New<parameters::GameParameterData>();
    parameters->SetData(data);
    Scenes::Services()->Instance(parameters);
    // The lambda changes the data object that the registered parameters already hold, so the flag
    // has to be set before Make: the material is read right after the body is created.
    auto isSlippery = [&](bool swap, const char* type) {
        data->SwapPhysicsMaterial = swap;
        auto json = std::string(R"({"Body": {"type": ")") + type +
                    R"("}, "PhysicsMaterialSwapper": {"m_swapMaterial": "physics/Bubble"}})";
        return Make<Body>(json.c_str())->Material() != nullptr;
    };
    EXPECT_TRUE(isSlippery(true, "Dynamic"));
    EXPECT_FALSE(isSlippery(true, "Static"));
    EXPECT_FALSE(isSlippery(false, "Dynamic"));
}

TEST_F(LevelObjectTest, KindsAndAbilitiesFollowFromWhatItIs) {
    auto standing = Make<Spawnable>(R"({"Body": {"type": "Static"}, "CircleCollider": {}, "Spawnable": {}})");
    // HasAllTypes wants each of the given flags, HasType is content with one. The standing piece
    // is neither cleanable nor destroyable, so the second check fails, while Spawnable alone is
    // enough for the third.
    EXPECT_TRUE(standing->HasAllTypes(ComponentType::Spawnable | ComponentType::IsStatic));
    EXPECT_FALSE(standing->HasType(ComponentType::IsCleanable | ComponentType::Destroyable));
    EXPECT_TRUE(standing->HasType(ComponentType::Destroyable | ComponentType::Spawnable));
    // Adding a Destroyable brings the blastable and cleanable flags along, and the two components
    // can find each other.
    auto block = Make<Spawnable>(R"({"Body": {"type": "Static"}, "Spawnable": {}, "Destroyable": {}})");
    EXPECT_TRUE(
        block->HasAllTypes(ComponentType::Destroyable | ComponentType::IsBlastable | ComponentType::IsCleanable));
    EXPECT_EQ(block->GetDestroyable()->GetSpawnable(), block);
}

TEST_F(LevelObjectTest, AHighlightLastsAsLongAsAsked) {
    auto thing =
        Make<Spawnable>(R"({"SpriteRenderer": {"enabled": false}, "Spawnable": {"highlightRenderer": "#Thing"}})");
    auto isShown = [&] { return thing->Find<SpriteRenderer>()->IsEnabled(); };
    // The renderer starts switched off and only the highlight shows it. At 0.02 s a frame, 20
    // frames are 0.4 s and still inside the half second; 30 frames are 0.6 s and past it.
    thing->HighlightFor(0.5f);
    RunFrames(20);
    EXPECT_TRUE(isShown());
    RunFrames(10);
    EXPECT_FALSE(isShown());
}

TEST_F(LevelObjectTest, TooFastBodiesSlowDownToTheLimitWhateverTheirMass) {
    for (float mass : {0.1f, 1.0f, 5.0f}) {
        // Gravity is off so that nothing but the limiter can change the speed between two frames.
        auto body = Make<Body>(R"({"Body": {"gravityScale": 0}, "CircleCollider": {"radius": 0.2},
            "VelocityLimiter": {"MaxVelocityRef": {"constantValue": 8}}})");
        body->SetMass(mass);
        RunFrames(1);
        body->SetVelocity({0, 20});
        RunFrames(1);
        // One frame has to bring 20 down to 8 for a body of 0.1 as well as for one of 5, so the
        // correction must not depend on mass. A speed of 3 is below the limit and stays as it is.
        EXPECT_NEAR(body->Velocity().y, 8, 0.01) << mass;
        body->SetVelocity({3, 0});
        RunFrames(1);
        EXPECT_NEAR(body->Velocity().x, 3, 0.01);
    }
}

TEST_F(LevelObjectTest, HeldBubblesCountByColourAmountAndSize) {
    auto info = Make<SpawnInfo>(R"({"SpawnInfo": {}})");
    rules::ObjectScope scope;
    scope.TargetMatchIndex = 2;
    // With the wanted colour 2, state 4 is the large size, and a large bubble counts as five: 3 *
    // 5 = 15. In state 3 the three bubbles count singly, and those of colour 1 do not count at
    // all.
    for (auto [state, amount, index, expected] :
         {std::tuple(4, 3, 2, 15), std::tuple(3, 3, 2, 3), std::tuple(4, 3, 1, 0)}) {
        info->SetData({.SpawnIndex = index, .SpawnHealthOrState = state, .SpawnAmount = amount});
        EXPECT_EQ(info->CountSpawnerMatchables(scope).MatchableFound, expected);
    }
    // In the potential scope, held bubbles add nothing and the result equals an empty one.
    scope.ScopeKind = rules::ObjectScope::Kind::Potential;
    EXPECT_EQ(info->CountSpawnerMatchables(scope), rules::CountResult());
}

}  // namespace
}  // namespace game::objects
