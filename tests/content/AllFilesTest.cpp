// Loads everything that designers write and puts every template on a stage once.
#include <filesystem>

#include "Support.h"
#include "app/root/Application.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "shared/bundles/ContentBundle.h"
#include "shared/contracts/IShop.h"

namespace game {
namespace {

class AllFilesTest : public GameTest {};

// Folders whose files are read by their own parts of the engine, not as templates or configuration assets.
bool HasOwnReader(const std::string& name) {
    for (auto folder : {"settings/", "atlas/", "art/", "texts/", "levels/", "LevelPack/", "published/", "backend/"})
        if (name.starts_with(folder)) return true;
    if (name.starts_with("events/") || name.starts_with("bundles/"))
        // What a kind adds to a shared configuration is read together with that.
        for (auto folder : {"/art/", "/atlas/", "/texts/", "/config/", "/backend/"})
            if (name.find(folder) != name.npos) return true;
    return name.ends_with(".schedule") || name.ends_with(".element") || name.ends_with(".tutorial");
}

// The pictures of a bundle are known only while it is open.
std::vector<Ref<bundles::ContentBundle>> OpenAllBundles() {
    std::vector<Ref<bundles::ContentBundle>> open;
    for (auto& name : Content::List(".json", "bundles"))
        if (name.ends_with("/Bundle"))
            open.push_back(bundles::ContentBundle::OpenBuiltIn(std::string(Split(name, '/')[1])));
    return open;
}

TEST_F(AllFilesTest, EveryFileLoadsAndEveryTemplateLives) {
    auto open = OpenAllBundles();
    Assets::Problems problems;
    root::Application game;
    auto services = New<Container>(Scenes::Services());
    Installer::Run("CoreLevel", *services);
    services->Resolve<contracts::IShopSpriteMapping>();  // This asset gets its services only from the container.
    int templates = 0;
    for (auto& name : Content::List(".json")) {
        if (HasOwnReader(name)) continue;
        SCOPED_TRACE(name);
        if (name.starts_with("scenes/")) {
            Scenes::Load(name.substr(7));
            RunFrames(2);
            Scenes::CancelLoads();  // The boot scene and the splash screen lead on to other scenes.
            continue;
        }
        auto asset = Assets::TryGet<Object>(name);
        if (!asset) ADD_FAILURE() << "does not load";
        if (auto original = asset.As<Entity>()) {
            auto copy = Instantiate(original, nullptr, services);
            RunFrames(2);
            DestroyNow(copy);
            ++templates;
        }
        for (auto& line : TakeErrors()) ADD_FAILURE() << line;
    }
    for (auto& problem : problems.all) ADD_FAILURE() << problem;
    RecordProperty("templates", templates);
}

}  // namespace
}  // namespace game
