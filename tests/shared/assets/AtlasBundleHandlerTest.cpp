#include "../../shared/bundles/PublishedBundles.h"
#include "../Fakes.h"
#include "engine/files/Encoding.h"
#include "engine/files/Zip.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Button.h"
#include "shared/assets/AtlasBundleHandlerBase.h"
#include "shared/assets/ContainerExtensions.h"
#include "shared/bundles/BundleServices.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::assets {
namespace {

using namespace bundles;

struct KiteHandler : AtlasBundleHandlerBase {
    int readyCount = 0;

    std::string AssetBundleName() override { return "event-kite"; }

    void OnBundleReady() override { ++readyCount; }
};

class AtlasBundleHandlerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        platform->accountId = "player";
        services = New<Container>();
        Installer::Run("App", *services);
        services->Instance<PublishingPlatform, contracts::IOsprinServices>(platform);
        services->Instance<MemoryPrefs, contracts::IUserPrefs>(New<MemoryPrefs>());
        services->Resolve<BundleWiring>()->Initialize();
        services->Resolve<AssetBundleManager>()->Init({});
        handler = services->Create<KiteHandler>();
    }

    void TearDown() override {
        handler->Dispose();
        handler = nullptr;
        services->End();
        services = nullptr;
        GameTest::TearDown();
    }

    void Publish() {
        platform->published->files["event-kite_20260101_Linux"] = Zip::Pack(
            {{"Bundle.json", R"({"asset": "BundleContents", "assets": {"SpriteAtlas": ["Kite"], "Entity": ["Tail"]}})"},
             {"Tail.json", R"({"SpriteRenderer": {"sprite": "bundles/event-kite/tail"}})"},
             {"atlas/Kite.json",
              R"({"pages": ["Kite-0.png"], "sprites": {"tail": {"page": 0, "at": [0, 0], "size": [1, 1]}}})"},
             {"atlas/Kite-0.png", *FromBase64(ONE_PIXEL)}});
    }

    void Prepare() {
        handler->PrepareBundles(/*forceUpdate=*/false);
        RunFrames(5);
    }

    Ref<PublishingPlatform> platform = New<PublishingPlatform>();
    Ref<Container> services;
    Ref<KiteHandler> handler;
};

TEST_F(AtlasBundleHandlerTest, ABundleThatCannotBeHadIsTriedFourTimes) {
    Prepare();
    auto errors = TakeErrors();
    EXPECT_EQ(std::ranges::count_if(errors, [](auto& line) { return line.starts_with("[AtlasBundleHandlerBase]"); }),
              4);
    EXPECT_FALSE(handler->GetSprite("tail", "Kite"));
    ExpectError("Asset Bundle not loaded!");
}

TEST_F(AtlasBundleHandlerTest, ItServesSpritesAndTakesItsAtlasesAwayAgain) {
    Publish();
    Prepare();
    EXPECT_EQ(handler->readyCount, 1);
    EXPECT_TRUE(handler->GetSprite("tail", "Kite"));
    EXPECT_TRUE(handler->GetSprite("tail"));
    EXPECT_FALSE(handler->GetSprite("string"));
    ExpectError("Asset 'string' not found in bundle 'event-kite'.");

    auto loader = services->Resolve<SpriteAtlasBundleLoader>();
    handler->UnloadAssets();
    EXPECT_TRUE(loader->IsSpriteAtlasLoaded("Kite")) << "The bundle manager registered it, so it stays.";
    loader->RemoveSpriteAtlas("Kite");
    EXPECT_TRUE(handler->GetSprite("tail", "Kite"));
    EXPECT_TRUE(loader->IsSpriteAtlasLoaded("Kite"));
    handler->UnloadAssets();
    EXPECT_FALSE(loader->IsSpriteAtlasLoaded("Kite"));

    Signals::Send<contracts::BeforeGameStartEvent>();
    EXPECT_EQ(handler->readyCount, 1) << "A bundle that is still alive is not loaded again.";
}

TEST_F(AtlasBundleHandlerTest, ATemplateOfABundleIsCopiedOnlyWhenItHasTheComponent) {
    Publish();
    Prepare();
    records::AssetBundleTemplatePath tail{"Tail", "Tail", {}}, missing{"Wing", "Wing", {}};
    EXPECT_TRUE(ContainerExtensions::GetMetaSceneObject<SpriteRenderer>(*services, tail, "event-kite"));
    EXPECT_THROW(ContainerExtensions::GetMetaSceneObject<Button>(*services, tail, "event-kite"), NullReferenceError);
    EXPECT_THROW(ContainerExtensions::GetMetaSceneObject<Button>(*services, missing, "event-kite"), NullReferenceError);
}

TEST_F(AtlasBundleHandlerTest, ADroppedBundleIsLoadedAgainWhenTheGameStarts) {
    Publish();
    Signals::Send<contracts::BeforeGameStartEvent>();
    RunFrames(5);
    EXPECT_EQ(handler->readyCount, 0) << "Nobody has asked for the bundle yet.";

    Prepare();
    services->Resolve<AssetBundleManager>()->DebugUnloadAllAssetBundles();
    Signals::Send<contracts::BeforeGameStartEvent>();
    RunFrames(5);
    EXPECT_EQ(handler->readyCount, 2);
    EXPECT_TRUE(handler->GetSprite("tail", "Kite"));
}

}  // namespace
}  // namespace game::assets
