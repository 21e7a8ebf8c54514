#include "driver/SampleStory.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Scene.h"
#include "framework/bundles/BundleRecords.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/skins/StoryBeatConfiguration.h"

namespace game::driver {

void PublishSampleStory(const std::string& bundleName) {
    const std::string folder = "bundles/" + bundleName + "/";
    Assets::Put(folder + "Bundle", New<bundles::BundleContents>());
    auto story = New<skins::StoryBeatConfiguration>();
    Json names = Json::Parse(R"({"m_storyBeatsUIData": {"StoryBeatImageNames": ["beach", "forest", "magic"]}})");
    Fields fields(names);
    story->Describe(fields);
    Assets::Put(folder + "StoryBeatsConfiguration", story);
    for (std::string name : {"beach", "forest", "magic"})
        Assets::Put(folder + name, Assets::Get<Sprite>("art/worlds/" + name + "_land"));
    auto bundle = New<bundles::LoadedAssetBundle>(bundles::ContentBundle::OpenBuiltIn(bundleName), folder, true);
    bundle->State = bundles::BundleState::Initialized;
    Scenes::Services()->Resolve<contracts::IAssetBundleLocalRepository>()->LoadedAssetBundlesByName().Set(bundleName,
                                                                                                          bundle);
}

}  // namespace game::driver
