#include "shared/skins/SeasonalSkin.h"

#include "../FakeOsprinServices.h"
#include "../Fakes.h"
#include "engine/files/Encoding.h"
#include "engine/files/Zip.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "framework/data/DateTimeProvider.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/bundles/BundleServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/NimbraPassSplash.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::skins {
namespace {

const std::string ONE_PIXEL =
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

class SeasonalSkinTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        parameters->SetData(data);
        Installer::Run("App", *Scenes::Services());
        Scenes::Services()->Instance<parameters::GameParametersBase>(parameters);
        Scenes::Services()->Instance<FakeOsprinServices, contracts::IOsprinServices>(New<FakeOsprinServices>());
        Scenes::Services()->Instance<MemoryPrefs, contracts::IUserPrefs>(New<MemoryPrefs>());
    }

    // As if it had been downloaded before.
    static std::string Bundle(const std::string& name, const std::string& type, const std::string& asset) {
        auto path = Files::UserFolder() + '/' + name;
        auto packed =
            Zip::Pack({{"Bundle.json", R"({"asset": "BundleContents", "assets": {")" + type +
                                           R"(": ["Look"], "SpriteAtlas": ["Pictures"]}})"},
                       {"Look.json", asset},
                       {"atlas/Pictures.json",
                        R"({"pages": ["p.png"], "sprites": {"bird": {"page": 0, "at": [0, 0], "size": [1, 1]}}})"},
                       {"atlas/p.png", *FromBase64(ONE_PIXEL)}});
        EXPECT_TRUE(Files::Write(path, packed));
        return path;
    }

    static void Downloaded(const std::string& name, const std::string& path) {
        Scenes::Services()->Resolve<contracts::IAssetBundleLocalRepository>()->UpdateDownloadedBundleList(
            name + "_20270101_" + bundles::AssetBundleManager::GetManifestAssetBundleName(), path);
    }

    Ref<parameters::GameParameterData> data = New<parameters::GameParameterData>();
    Ref<parameters::GameParametersBase> parameters = New<parameters::GameParametersBase>();
};

TEST_F(SeasonalSkinTest, TheDeviceKnowsTheBundlesOfThisSeasonAndTheNext) {
    DeviceSettings::SetText(SeasonalSkinData::Key, "{ torn");
    EXPECT_EQ(SeasonalSkinData::GetActiveSkinName(), "");
    SeasonalSkinData::SetDownloadInfo(true, "winter", "/winter");
    SeasonalSkinData::SetDownloadInfo(false, "spring", "/spring");
    EXPECT_EQ(DeviceSettings::GetText("SeasonalSkinData"),
              R"({"ActiveSkinName":"winter","ActiveSkinPath":"/winter","DownloadedSkinName":"spring",)"
              R"("DownloadedSkinPath":"/spring"})");
    for (auto [name, path] : {std::pair("", "/winter"), {"winter", "/winter"}, {"spring", "/spring"}, {"summer", ""}})
        EXPECT_EQ(SeasonalSkinData::GetSkinPath(name), path) << name;
}

TEST_F(SeasonalSkinTest, OnlyWhatTheSeasonHasIsExchanged) {
    auto own = New<Sprite>(), festive = New<Sprite>();
    SeasonalSkinHelper::Sprites birds{own, own, own}, bubbles{own};
    SeasonalSkinHelper::ApplyTransitionSprites(birds, bubbles);
    EXPECT_EQ(birds[0], own) << "there is no season";

    auto skin = New<SeasonalSkin>();
    skin->TransitionBirds = {festive, nullptr};
    skin->TransitionMatchables = {festive, festive};
    skin->BoosterQuillo = New<records::SkeletalData>(nullptr, New<Material>());
    skin->ProgressRusk = New<records::SkeletalData>(Assets::Get<PuppetData>("puppets/Gusk"));
    SeasonalSkinHelper::SetLoadedSkin(skin);
    SeasonalSkinHelper::ApplyTransitionSprites(birds, bubbles);
    EXPECT_EQ(birds, (SeasonalSkinHelper::Sprites{festive, own, own}));
    EXPECT_EQ(bubbles, SeasonalSkinHelper::Sprites{festive});

    auto bird = Entity::Make("Bird")->Add<Puppet>();
    auto usual = Assets::Get<PuppetData>("puppets/Chick");
    bird->SetData(usual);
    SeasonalSkinHelper::ApplyBoostersSkins(bird, bird, bird);
    EXPECT_EQ(bird->Data(), usual);
    EXPECT_EQ(bird->SharedMaterial(), skin->BoosterQuillo->Material);
    SeasonalSkinHelper::ApplyProgressRuskSkin(bird);
    EXPECT_EQ(bird->Data(), skin->ProgressRusk->SkeletonData);
}

TEST_F(SeasonalSkinTest, ASeasonIsSeenFromTheStartAfterItsDownloadOn) {
    Scenes::Services()->Resolve<bundles::BundleWiring>()->Initialize();
    auto bundles = Scenes::Services()->Resolve<bundles::AssetBundleManager>();
    bundles->Init({});
    Downloaded("winter", Bundle("winter", "SeasonalSkin",
                                R"({"asset": "SeasonalSkin", "PigLockSkinPrefix": "Snow",
                                    "TransitionBirds": ["bundles/winter/bird"],
                                    "TransitionAtlas": "bundles/winter/Pictures"})"));
    Downloaded("spring", Bundle("spring", "SeasonalSkin", R"({"asset": "SeasonalSkin", "Version": 2})"));
    auto manager = Scenes::Services()->Resolve<SeasonalSkinManagerBase>();
    manager->Init();
    int told = 0;
    auto start = [&](const char* active, const char* next) {
        data->SeasonalSkinActive = active;
        data->SeasonalSkinDownload = next;
        manager->SetupSeasonalSkin();
        manager->StartDownloadSeasonalSkins([&] { ++told; });
    };
    start("winter", "spring");
    EXPECT_EQ(SeasonalSkinHelper::PigLockSkinPrefix(), "");
    EXPECT_EQ(told, 2);
    start("winter", "winter");
    EXPECT_EQ(SeasonalSkinHelper::PigLockSkinPrefix(), "Snow");
    EXPECT_TRUE(SeasonalSkinHelper::LoadedSkin()->TransitionBirds[0]);
    EXPECT_EQ(told, 3);

    start("spring", "unknown");
    ExpectError("Seasonal Skin asset bundle loaded, but version mismatch. 2 != 1");
    EXPECT_FALSE(SeasonalSkinHelper::LoadedSkin());
    EXPECT_EQ(told, 4);
    start("", "");
    EXPECT_EQ(SeasonalSkinHelper::Status(), "activeSkinPath = EMPTY, isLoaded = False");
    start("winter", "");
    EXPECT_EQ(told, 5) << "no download runs for ever";
}

TEST_F(SeasonalSkinTest, LevelsWearTheSeasonOnceItsBundleIsLoaded) {
    Scenes::Services()->Resolve<bundles::BundleWiring>()->Initialize();
    Scenes::Services()->Resolve<bundles::AssetBundleManager>()->Init({});
    Downloaded("seasonal-coreskin", Bundle("seasonal-coreskin", "CoreLevelSkin", R"({"asset": "CoreLevelSkin"})"));
    auto manager = Scenes::Services()->Resolve<SeasonalCoreSkinManagerBase>();
    manager->Init();
    data->SeasonalCoreSkinActive = "seasonal-coreskin";
    EXPECT_FALSE(manager->ActiveCoreLevelSkin());
    Signals::Send<contracts::BeforeGameStartEvent>();
    EXPECT_TRUE(manager->ActiveCoreLevelSkin());
    data->SeasonalCoreSkinActive = "";
    EXPECT_FALSE(manager->ActiveCoreLevelSkin());
}

TEST_F(SeasonalSkinTest, TheSplashOfAPassIsShownWhileItRuns) {
    NimbraPassSplashData::SetActiveSplash("pass", 100, 200, true);
    auto data = NimbraPassSplashData::Get();
    for (auto [now, shown] : {std::pair(99, false), {100, true}, {200, true}, {201, false}})
        EXPECT_EQ(data.ShouldShowCustomSplash(now), shown) << now;
    data.BundleName = "";
    EXPECT_FALSE(data.ShouldShowCustomSplash(150));

    auto path = Bundle("event-pass", "NimbraPassContent",
                       R"({"asset": "NimbraPassContent", "SplashScreen": "bundles/event-pass/bird"})");
    NimbraPassSplashData::SetActiveSplash("event-pass", path, 0, std::numeric_limits<int64_t>::max(), true);
    auto screen = Instantiate(Assets::Template("Loading", Json::Parse(R"({"rect": {}, "children": [ {"name": "Usual"},
        {"name": "Picture", "Image": {"enabled": false}, "NimbraPassSplash": {"m_image": "#Picture"}} ]})")));
    RunFrames(1);
    EXPECT_FALSE(screen->FindChild("Usual")->IsActive());
    auto image = screen->FindInChildren<Image>();
    ASSERT_TRUE(image->GetSprite());
    EXPECT_EQ(image->GetSprite()->name, "bundles/event-pass/bird");
    EXPECT_TRUE(image->IsEnabled());
    screen->SetActive(false);
    EXPECT_FALSE(image->GetSprite());
}

}  // namespace
}  // namespace game::skins
