// Content bundles from the published file to the asset in use, over a platform that exists only here.
#include "../../shared/Fakes.h"
#include "PublishedBundles.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/Encoding.h"
#include "engine/files/Zip.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/Font.h"
#include "framework/ui/localisation/FontData.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/bundles/AssetBundlePolicy.h"
#include "shared/bundles/BundleServices.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::bundles {
namespace {

using contracts::IAssetBundleLocalRepository;

class KiteRules : public ConfigAsset {
public:
    void Describe(Fields& f) override { f("release", release); }

    int release = 0;
};

CONFIG_ASSET(KiteRules);

class BundlesTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        platform->accountId = "player";
        Start();
    }

    void TearDown() override {
        services->End();
        services = nullptr;
        GameTest::TearDown();
    }

    void Start() {
        if (services) services->End();
        services = New<Container>();
        Installer::Run("App", *services);
        services->Instance<PublishingPlatform, contracts::IOsprinServices>(platform);
        services->Instance<MemoryPrefs, contracts::IUserPrefs>(prefs);
        services->Resolve<BundleWiring>()->Initialize();
        manager = services->Resolve<AssetBundleManager>();
        repository = services->Resolve<IAssetBundleLocalRepository>();
        manager->Init([this](Ref<runtime::IInitializable>) { ++completions; });
    }

    void Reset() {
        manager->BeforeReset();
        manager->Reset();
    }

    static std::string Bundle(int release) {
        return Zip::Pack(
            {{"Bundle.json", R"({"asset": "BundleContents", "assets": {"KiteRules": ["Rules"], "SpriteAtlas": ["Kite"],
                                 "Entity": ["Tail"]}})"},
             {"Rules.json", R"({"asset": "KiteRules", "release": )" + std::to_string(release) + "}"},
             {"Tail.json", R"({"SpriteRenderer": {"sprite": "bundles/event-kite/tail"}})"},
             {"atlas/Kite.json",
              R"({"pages": ["Kite-0.png"], "sprites": {"tail": {"page": 0, "at": [0, 0], "size": [1, 1]}}})"},
             {"atlas/Kite-0.png", *FromBase64(ONE_PIXEL)}});
    }

    void Publish(const std::string& date, int release) {
        platform->published->files["event-kite_" + date + "_Linux"] = Bundle(release);
    }

    // What the caller was told, each answer one letter; the bundle's release, 0 for none.
    std::string Load(bool forceUpdate = false) {
        answers.clear();
        manager->LoadAssetBundle("event-kite", [this](BundleState s) { answers += ToString(s)[0]; }, forceUpdate);
        return answers;
    }

    int Release() {
        auto loaded = repository->GetLoadedAssetBundle("event-kite");
        auto rules = loaded ? loaded->AssetBundleRef->LoadAsset<KiteRules>("Rules") : nullptr;
        return rules ? rules->release : 0;
    }

    Ref<PublishingPlatform> platform = New<PublishingPlatform>();
    Ref<MemoryPrefs> prefs = New<MemoryPrefs>();
    Ref<Container> services;
    Ref<AssetBundleManager> manager;
    Ref<IAssetBundleLocalRepository> repository;
    std::string answers;
    int completions = 0;
};

TEST_F(BundlesTest, BuiltInBundlesAreThereFromTheStart) {
    EXPECT_EQ(completions, 1);
    EXPECT_TRUE(manager->IsAssetBundleReady("fonts"));
    EXPECT_TRUE(repository->IsAssetBundleIncluded("fonts"));
    auto font = repository->GetLoadedAssetBundle("fonts")->Font;
    ASSERT_TRUE(font);
    EXPECT_EQ(font->Fallbacks().back(), Font::Main());

    Signals::Send(contracts::EventKeyOnOsprinLoginFailed);
    EXPECT_EQ(completions, 2);
    Reset();
    Signals::Send(contracts::EventKeyOnOsprinLoginFailed);
    EXPECT_EQ(completions, 2);
    EXPECT_TRUE(manager->IsAssetBundleReady("fonts"));
}

TEST_F(BundlesTest, APublishedBundleIsFetchedOnceAndServesTheNextRunWithoutANetwork) {
    Publish("20270101", 1);
    platform->published->files["event-kite_20270909_iOS"] = "for others";
    platform->published->held = true;
    EXPECT_EQ(Load(), "");
    EXPECT_EQ(Load(), "") << "joins the running download";
    EXPECT_TRUE(manager->Downloader()->IsDownloading());
    ASSERT_EQ(platform->published->running.size(), 1u);
    platform->published->running.front()();
    EXPECT_EQ(answers, "II");
    EXPECT_TRUE(manager->IsAssetBundleReady("event-kite"));
    EXPECT_EQ(Release(), 1);

    auto rules = WaitFor(services->Resolve<ui::IContentBundles>()->LoadAsset("event-kite", "Rules"));
    EXPECT_TRUE(rules.As<KiteRules>());
    auto tail = repository->GetLoadedAssetBundle("event-kite")->AssetBundle()->LoadAsset<Entity>("Tail");
    EXPECT_TRUE(tail->Find<SpriteRenderer>()->GetSprite()) << "from the bundle's own atlas";

    Reset();
    RunFrames(2);
    EXPECT_FALSE(Assets::TryGet<KiteRules>("bundles/event-kite/Rules")) << "gone with its bundle";
    StaticReset::RunAll();
    platform->accountId = "";
    Start();
    EXPECT_EQ(Load(), "I");
    EXPECT_EQ(Release(), 1);
    EXPECT_EQ(platform->published->loads.size(), 1u);
}

TEST_F(BundlesTest, ANewerReleaseComesInTheBackgroundAndServesAfterAReset) {
    Publish("20270101", 1);
    Load();
    Reset();
    manager->Init({});
    Publish("20270202", 2);
    EXPECT_EQ(Load(true), "I");
    EXPECT_EQ(platform->published->loads.size(), 2u);
    EXPECT_EQ(Release(), 1);

    Reset();
    manager->Init({});
    EXPECT_EQ(Load(), "I") << "in the frame of the reset, while the old contents still go";
    EXPECT_EQ(Release(), 2);
    RunFrames(3);
    EXPECT_EQ(Release(), 2);
}

TEST_F(BundlesTest, WhatIsInUseMayOutliveItsBundle) {
    Publish("20270101", 1);
    Load();
    auto used = Assets::Get<KiteRules>("bundles/event-kite/Rules");
    repository->UnloadAssetBundle("event-kite", false);
    RunFrames(2);
    EXPECT_FALSE(manager->IsAssetBundleReady("event-kite"));
    ASSERT_TRUE(used);
    Load();
    EXPECT_FALSE(used == Assets::Get<KiteRules>("bundles/event-kite/Rules"));
    repository->UnloadAssetBundle("event-kite", true);
    EXPECT_TRUE(used);
}

TEST_F(BundlesTest, ABrokenFileIsRemovedAndFetchedAgain) {
    Publish("20270101", 1);
    Load();
    Reset();
    EXPECT_TRUE(Files::Write(platform->published->Folder() + "event-kite_20270101_Linux", "half a file"));
    manager->Init({});
    EXPECT_EQ(Load(), "I");
    EXPECT_EQ(platform->published->removed.size(), 1u);
    EXPECT_EQ(Release(), 1);
}

TEST_F(BundlesTest, WhoeverAsksIsAnsweredWhenSomethingFails) {
    EXPECT_EQ(Load(), "F") << "not published";
    platform->published->listingFails = true;
    EXPECT_EQ(Load(), "F");
    ExpectError("no list");
    platform->published->listingFails = false;

    Publish("20270101", 1);
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(Load(), "I");
        repository->UnloadAssetBundle("event-kite", true);
        repository->DeleteDownloadedFiles();
    }
    EXPECT_EQ(Load(), "F") << "five times are enough";
    ExpectError("allowed limit of 5");
    ExpectError("is not allowed");
    Reset();
    manager->Init({});
    EXPECT_EQ(Load(), "I");
}

TEST_F(BundlesTest, AnUpdateOfTheGameMayAskToDeleteOldBundles) {
    Publish("20270101", 1);
    platform->published->files["eventual_1_Linux"] = Bundle(1);
    Load();
    manager->LoadAssetBundle("eventual");
    Reset();
    DeviceSettings::SetInt("AssetBundleDownloader_CleanEventBundles", 1);
    manager->Init({});
    EXPECT_FALSE(manager->Downloader()->GetDownloadedBundle("event-kite"));
    EXPECT_TRUE(manager->Downloader()->GetDownloadedBundle("eventual"));
    EXPECT_FALSE(DeviceSettings::Has("AssetBundleDownloader_CleanEventBundles"));
}

TEST_F(BundlesTest, AnAtlasComesToThoseWhoAskedForIt) {
    platform->published->files["kite_1_Linux"] = Bundle(1);
    manager->LoadAssetBundle("kite");
    repository->UnloadAssetBundle("kite", true);
    auto loader = manager->SpriteAtlasLoader();
    loader->RemoveSpriteAtlas("Kite");

    std::string shown;
    LateAtlas::Request("Kite", [&](const Ref<SpriteAtlas>& atlas) {
        shown += atlas->name;
        LateAtlas::Request("Missing", {});
        LateAtlas::Request("Kite", [&](const Ref<SpriteAtlas>&) { shown += " again"; });
    });
    EXPECT_EQ(shown, "Kite again");
    ASSERT_TRUE(loader->IsSpriteAtlasLoaded("Kite"));
    EXPECT_TRUE(loader->GetSpriteAtlasContainer("Kite")->SpriteAtlasTexture);

    loader->Reset();
    EXPECT_FALSE(loader->IsSpriteAtlasLoaded("Kite"));
    loader->Init(manager, repository);
    EXPECT_TRUE(loader->IsSpriteAtlasLoaded("Kite"));

    auto authored = R"({"SpriteRenderer": {}, "BundleSprite": {"m_atlas": "Kite", "m_sprite": "tail"}})";
    auto object = Instantiate(Assets::Template("Kite", Json::Parse(authored)));
    EXPECT_TRUE(object->Find<SpriteRenderer>()->GetSprite());
}

TEST(BundleNamesTest, FileNamesTellBundleDateAndPlatform) {
    struct Case {
        const char *file, *bundle = nullptr, *date = nullptr, *platform = nullptr;
    };

    for (auto& c : {Case{"kite_20270101_iOS", "kite", "20270101", "iOS"},
                    Case{"kite_a_b_20270101_Linux", "kite", "20270101", "Linux"}, Case{"kite"}, Case{"kite_1"},
                    Case{"kite_a_1_iOS"}, Case{"kite_a_b_c_1_iOS"}}) {
        auto info = ParseBundleFilename(c.file, BundleState::Ready);
        EXPECT_EQ(static_cast<bool>(info), c.bundle != nullptr) << c.file;
        if (!info || !c.bundle) continue;
        EXPECT_EQ(info->BundleName, c.bundle);
        EXPECT_EQ(info->Date, c.date);
        EXPECT_EQ(info->Platform, c.platform);
    }
}

TEST(BundleNamesTest, DependenciesComeBeforeThoseThatNeedThem) {
    AssetBundleManifest manifest;
    manifest.dependencies = {{"a", {"b", "c"}}, {"b", {"d"}}, {"d", {"a", "c"}}};
    EXPECT_EQ(manifest.GetAllDependencies("a"), (std::vector<std::string>{"c", "d", "b"}));
    EXPECT_TRUE(manifest.GetAllDependencies("unknown").empty());
}

}  // namespace
}  // namespace game::bundles
