#include "../FakeEvents.h"
#include "Support.h"
#include "engine/puppet/PuppetData.h"
#include "engine/ui/Image.h"
#include "foundation/records/GameModes.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/difficulty/BoosterSkinHandler.h"
#include "shared/difficulty/LevelDifficultySkinHandler.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {
class SuperBombEvent;
}

namespace game::difficulty {
namespace {

using namespace contracts;
using records::DifficultyLabelType, records::LevelType;

struct DressedMode : Object, IGameModeLevelSource {
    Ref<skins::LevelDifficultySkin> skin;

    LevelType Mode() override { return LevelType::EditorMode; }

    void LoadLevelInfo() override {}

    std::string GetLevelTagForCurrentLevel() override { return ""; }

    Ref<ui::IPopup> OpenPlayPopup() override { return nullptr; }

    void LoadCurrentLevel() override {}

    bool TryOpenMetaEntryPoint() override { return false; }

    bool TryShowRunFailed(Action<>) override { return false; }

    bool TryShowLevelWon(Action<>) override { return false; }

    std::string GetHudLevelText() override { return ""; }

    std::string GetPauseLevelNumber() override { return ""; }

    Ref<skins::LevelDifficultySkin> DifficultySkin() override { return skin; }

    float GetMovesModification() override { return 0; }
};

struct SuperBomb : FakeEvent, ISuperBombEvent {
    using FakeEvent::FakeEvent;
    bool active = true;

    bool SuperBombActive() override { return active; }

    float WaitBeforeExplode() override { return 0; }

    float SizeModifier() override { return 1; }
};

struct AssetsByPath : Resolver {
    AnyRef Resolve(Fields&, const Json& reference, const RefType& type) override {
        return Assets::Find(std::string(reference.AsText()), type);
    }
};

class TestTutorial : public ui::Popup, public ITutorialPopup {};

COMPONENT(TestTutorial);

class SkinHandlersTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Installer::Run("App", *services);
        services->Instance<parameters::GameParametersBase>(parameters);
        services->Instance<DressedMode, IGameModeLevelSource>(dressedMode);
    }

    void TearDown() override {
        services->End();
        GameTest::TearDown();
    }

    static Ref<skins::LevelDifficultySkin> Skin(const std::string& spriteName, DifficultyLabelType label) {
        auto skin = New<skins::LevelDifficultySkin>();
        auto sprite = New<Sprite>();
        sprite->name = spriteName;
        skin->DifficultyLabel = label;
        skin->TutorialPopup.Sprites = skin->InGameUI.Sprites = {{"Frame", sprite}};
        Assets::Put("test/" + spriteName, skin);
        return skin;
    }

    Ref<parameters::GameParametersBase> parameters = New<parameters::GameParametersBase>();
    Ref<DressedMode> dressedMode = New<DressedMode>();
    Ref<Container> services = New<Container>();
};

TEST_F(SkinHandlersTest, TheDifficultyDressesUnlessTheGameModeDoes) {
    auto hard = Skin("hard", DifficultyLabelType::Hard), easy = Skin("easy", DifficultyLabelType::Normal);
    auto handler = services->Create<LevelDifficultySkinHandler>();
    AssetsByPath assets;
    auto config = Json::Parse(R"({ "m_difficultySkins": [ "test/easy", "test/hard" ] })");
    Fields fields(config, &assets);
    handler->Describe(fields);
    auto root = Instantiate(Assets::Template(
        "Popup",
        Json::Parse(R"({ "TestTutorial": {}, "children": [ { "name": "Frame", "rect": {}, "Image": {} } ] })")));
    auto shown = [&] { return root->FindDeep("Frame")->Find<Image>()->GetSprite()->name; };
    auto dress = [&](DifficultyLabelType label) {
        handler->ApplySkinToHierarchy(root, records::DifficultySkinTarget::InGameUI, static_cast<int>(label));
        return shown();
    };
    EXPECT_EQ(dress(DifficultyLabelType::Hard), "hard");
    EXPECT_EQ(dress(DifficultyLabelType::Tutorial), "easy") << "tutorials have no look of their own, as configured";
    EXPECT_EQ(dress(DifficultyLabelType::VeryHard), "easy") << "no such skin: all stays";

    services->Resolve<IGameModeWriter>()->SetActiveMode(LevelType::EditorMode);
    dressedMode->skin = hard;
    handler->ApplyTutorialDifficultySkin(root->Find<TestTutorial>().As<ui::IPopup>());
    EXPECT_EQ(shown(), "hard");
}

TEST_F(SkinHandlersTest, TheThirdBirdWearsTheSuperBombWhileItIsActive) {
    auto query = New<FakeEventQuery>();
    auto bomb = New<SuperBomb>("bomb");
    query->running[&KeyName<events::SuperBombEvent>] = bomb;
    services->Instance<FakeEventQuery, IEventQuery>(query);
    auto skins = services->Resolve<IBoosterSkinHandler>();
    auto icon = [&] { return skins->GetBoosterIcon("Booster3"); };
    EXPECT_NE(icon(), skins->GetGuskSprite());
    EXPECT_EQ(icon(), skins->GetBoosterIcon(records::BoosterType::BigGusk));
    EXPECT_EQ(skins->GetBoosterSkeletalAnimation("Booster3")->Path(), "puppets/SuperGusk");
    EXPECT_TRUE(skins->GetSuperBombBackgroundIcon("Booster3", true));
    EXPECT_FALSE(skins->GetSuperBombBackgroundIcon("Booster1", true));
    bomb->active = false;
    EXPECT_EQ(icon(), skins->GetGuskSprite());
    EXPECT_FALSE(skins->GetSuperBombFlyerIcon());
    EXPECT_EQ(skins->GetBoosterIcon(records::BoosterType::Hatchling), skins->GetBoosterIcon("unknown"));
}

}  // namespace
}  // namespace game::difficulty
