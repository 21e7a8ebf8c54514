#include "shared/skins/Skin.h"

#include "Support.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/Mesh.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/geometry/BezierMesh.h"

namespace game::skins {
namespace {

Ref<Sprite> Picture(const std::string& name) {
    auto sprite = New<Sprite>();
    sprite->name = name;
    return sprite;
}

Ref<Entity> Tree(const char* json) { return Instantiate(Assets::Template("Tree", Json::Parse(json))); }

class SkinTest : public GameTest {};

TEST_F(SkinTest, SpritesStopAtAPictureUnlessItsChildrenAreAsked) {
    auto root = Tree(R"({ "children": [
        { "name": "Group", "children": [ { "name": "Deep", "SpriteRenderer": {} } ] },
        { "name": "Panel", "rect": {}, "Image": {}, "children": [ { "name": "Icon", "rect": {}, "Image": {} } ] } ] })");
    auto panel = root->FindDeep("Panel")->Find<Image>(), icon = root->FindDeep("Icon")->Find<Image>();
    Skin skin;
    skin.Sprites = {{"Group", Picture("none")},
                    {"Deep", Picture("deep")},
                    {"Panel", Picture("old")},
                    {"Panel", Picture("new")},
                    {"Icon", Picture("icon")}};
    skin.ApplySprites(root, false);
    EXPECT_EQ(root->FindDeep("Deep")->Find<SpriteRenderer>()->GetSprite()->name, "deep") << "a group shows nothing";
    EXPECT_EQ(panel->GetSprite()->name, "new");
    EXPECT_FALSE(icon->GetSprite());
    skin.ApplySprites(root, true);
    EXPECT_EQ(icon->GetSprite()->name, "icon");
}

TEST_F(SkinTest, TextsObjectsAndAnimationsAreFoundByName) {
    auto root =
        Tree(R"({ "children": [ { "name": "Title", "rect": {}, "LocalizedRichText": { "m_key": "GENERIC/hours" } },
        { "name": "Snow", "active": false }, { "name": "Bird", "Puppet": {} } ] })");
    auto bird = root->FindDeep("Bird")->Find<Puppet>();
    bird->SetData(Assets::Get<PuppetData>("puppets/Gusk"));
    Skin skin;
    skin.Texts = {{"Nobody", {"QVMR_POPUPS/newAvatar"}}, {"Title", {"QVMR_POPUPS/newAvatar"}}};
    skin.SceneObjects = {{"Snow", true}, {"Nobody", true}};
    skin.SplineAnimations = {{"Nobody", "Attack"}, {"Title", "Attack"}, {"Bird", "Attack"}};
    skin.Apply(root, false);
    EXPECT_EQ(root->FindDeep("Title")->Find<RichText>()->Text(), "New avatar");
    EXPECT_TRUE(root->FindDeep("Snow")->IsActive());
    ASSERT_TRUE(bird->Current());
    EXPECT_EQ(bird->Current()->Name(), "Attack");
    EXPECT_TRUE(bird->Current()->IsLoop());
}

TEST_F(SkinTest, DecorationsAreSwitchedOrReplacedByTheSpriteTheyShow) {
    auto root = Entity::Make("Level");
    std::vector<Ref<SpriteRenderer>> flowers;
    for (int i = 1; i < 100; ++i) {
        flowers.push_back(Entity::Make("Flower", root)->Add<SpriteRenderer>());
        flowers.back()->SetSprite(Picture(i == 1 ? "bush" : "flower"));
    }
    Skin skin;
    skin.Sprites = {{"flower", Picture("snow")}, {"bush", Picture("snow")}};
    skin.SceneObjects = {{"bush", false}};
    root->Add<SpriteRenderer>()->StartRoutine(Skin::ApplyLevelDecorations(skin, root));
    auto replaced = [&] {
        return std::count_if(flowers.begin(), flowers.end(), [](auto& f) { return f->GetSprite()->name == "snow"; });
    };
    for (int expected : {28, 59, 90, 98}) {  // The first frame also had the root and the bush.
        EXPECT_EQ(replaced(), expected);
        RunFrames(1);
    }
    EXPECT_EQ(flowers[0]->GetSprite()->name, "bush");
    EXPECT_FALSE(flowers[0]->Owner()->IsActive());
}

TEST_F(SkinTest, GroundsChangeTheirMaterialsByName) {
    auto root = Tree(R"({ "children": [
        { "name": "Hill", "BezierMesh": { "mainMaterial": "materials/Soil", "secondMaterial": "materials/Grass" },
          "BezierCurve": { "loop": true, "bezierCurve": { "nodes": [
            { "position": [ 0, 0 ] }, { "position": [ 0, 1 ] }, { "position": [ 1, 1 ] } ] } } } ] })");
    RunFrames(1);
    auto mesh = root->FindDeep("Hill")->Find<geometry::BezierMesh>();
    ASSERT_TRUE(mesh->MainMaterialInstance());
    Skin skin;
    skin.GroundMaterials = {.originalMatName = "materials/Soil", .replacementMat = New<Material>()};
    skin.ApplyLevelTerrainTexture(root);
    std::vector<Ref<Material>> shown;
    for (auto& part : root->FindAllInChildren<MeshRenderer>()) shown.push_back(part->SharedMaterial());
    EXPECT_EQ(shown, (std::vector{skin.GroundMaterials->replacementMat, Assets::Get<Material>("materials/Grass")}));
    EXPECT_EQ(mesh->MainMaterialInstance(), skin.GroundMaterials->replacementMat);
}

}  // namespace
}  // namespace game::skins
