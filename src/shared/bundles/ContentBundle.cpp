/*
 * Opens bundles, from built-in folders or downloaded zips, and gives them up again. A zip is
 * unpacked into a cache folder that goes to the front of the content search list, so its assets
 * are found by their usual paths. Close withdraws the loaded assets but keeps them alive, while
 * DestroyAssets ends them and deletes the folder. Assets that are still held when their bundle
 * object dies move to a static list, which the static reset empties.
 */
#include "shared/bundles/ContentBundle.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/Zip.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/scene/Content.h"
#include "engine/scene/LoadedAssets.h"

namespace game::bundles {

CONFIG_ASSET(BundleContents);
CONFIG_ASSET(AssetBundleManifest);

// Numbers the unpack folders. At 0 nothing has been unpacked since the start or the last reset, so
// Unpack may clear the whole cache folder.
static int s_unpacked = 0;
static std::vector<std::string> s_folders;     // Unpacked bundles that are open or have living assets.
static std::vector<Ref<Object>> s_leftBehind;  // These assets have outlived their bundles.

static void ForgetFolder(const std::string& folder) {
    auto folders = Content::Folders();
    std::erase(folders, folder);
    Content::SetFolders(folders);
    Files::Delete(folder);
}

STATIC_RESET(ForgetBundles) {
    // The list is emptied before the loop, so a bundle that is destroyed while an asset ends can
    // append to it without disturbing the iteration.
    for (auto& asset : std::exchange(s_leftBehind, {})) EndAsset(asset);
    for (auto& folder : std::exchange(s_folders, {})) ForgetFolder(folder);
    s_unpacked = 0;
}

// Each opening has a folder of its own: pictures and fonts are read when they are first needed, perhaps from a bundle
// whose next release is open already.
static std::string Unpack(const std::string& name, const std::string& path) {
    const std::string all = Files::CacheFolder() + "/bundles";
    if (s_unpacked == 0) Files::Delete(all);  // A run that was killed has left them.
    auto file = Files::Read(path);
    if (!file) {
        LogWarning(file.message);
        return "";
    }
    Zip zip(std::move(file.text));
    auto parts = zip ? zip.ReadAll() : std::nullopt;
    if (!parts) {
        LogWarning(path + ": " + zip.Problem());
        return "";
    }
    auto folder = all + '/' + std::to_string(++s_unpacked);
    for (auto& part : *parts) {
        // The path repeats "bundles/NAME/", so that the unpack folder can stand in the search list
        // and m_start fits built-in and downloaded bundles alike.
        auto written = Files::Write(folder + "/bundles/" + name + '/' + part.name, part.bytes);
        if (written) continue;
        LogError(written.message);
        Files::Delete(folder);
        return "";
    }
    return folder;
}

ContentBundle::ContentBundle(std::string name, std::string folder)
    : m_name(std::move(name)), m_start("bundles/" + m_name + '/'), m_folder(std::move(folder)) {}

ContentBundle::~ContentBundle() {
    Close();
    // The folder stays on disk for these assets, which may still read from it. After DestroyAssets
    // there are none left to hand over.
    s_leftBehind.insert(s_leftBehind.end(), m_taken.begin(), m_taken.end());
}

Ref<ContentBundle> ContentBundle::OpenBuiltIn(const std::string& name) { return Open(name, ""); }

Ref<ContentBundle> ContentBundle::OpenFile(const std::string& name, const std::string& path) {
    if (!Files::IsPlainName(name)) return nullptr;
    auto folder = Unpack(name, path);
    if (folder.empty()) return nullptr;
    // It is listed before Open, because a failing Open calls DestroyAssets, which takes it out
    // again.
    s_folders.push_back(folder);
    auto folders = Content::Folders();
    folders.insert(folders.begin(), folder);  // Its files replace those of a built-in bundle with the same name.
    Content::SetFolders(folders);
    return Open(name, folder);
}

Ref<ContentBundle> ContentBundle::Open(const std::string& name, const std::string& folder) {
    auto bundle = New<ContentBundle>(name, folder);
    // A zip without its own Bundle.json has to fail here. Otherwise the search would go on to the
    // built-in bundle of the same name and take its list for this one.
    if (folder.empty() || Files::Exists(folder + "/bundles/" + name + "/Bundle.json"))
        bundle->m_contents = Assets::TryGet<BundleContents>(bundle->m_start + "Bundle");
    if (!bundle->m_contents) {
        bundle->DestroyAssets();
        return nullptr;
    }
    for (auto& atlas : bundle->AssetNames("SpriteAtlas")) SpriteAtlas::Add(bundle->m_start, atlas);
    return bundle;
}

std::vector<std::string> ContentBundle::AssetNames(std::string_view type) const {
    // The lists use bare class names: "game::Font" is looked up as "Font", and a name without a
    // colon stays whole.
    auto colon = type.rfind(':');
    auto* names = m_contents ? m_contents->assets.Find(std::string(type.substr(colon + 1))) : nullptr;
    return names ? *names : std::vector<std::string>();
}

void ContentBundle::Close() {
    // This makes a second call harmless: it would otherwise overwrite m_taken and take the assets
    // of a newer bundle opened under the same name.
    if (!m_contents) return;
    m_contents = nullptr;
    m_taken = TakeLoadedAssets(m_start);
    SpriteAtlas::RemoveAll(m_start);
    if (m_folder.empty()) return;
    auto folders = Content::Folders();  // From now on, it is the last one, so that only its living assets read from it.
    // A folder that is no longer in the search list was already forgotten and must not be put
    // back.
    if (!std::erase(folders, m_folder)) return;
    folders.push_back(m_folder);
    Content::SetFolders(folders);
}

void ContentBundle::DestroyAssets() {
    Close();
    for (auto& asset : std::exchange(m_taken, {})) EndAsset(asset);
    if (m_folder.empty()) return;
    std::erase(s_folders, m_folder);
    ForgetFolder(std::exchange(m_folder, ""));
}

std::vector<std::string> AssetBundleManifest::GetAllDependencies(const std::string& assetBundleName) const {
    std::vector<std::string> all;
    OrderedSet<std::string> seen;
    // Goes depth first and adds a bundle after its own needs: if a needs b and c, and b needs c,
    // the result for a is c, b. The seen set ends cycles, so with a and b needing each other the
    // result for a is just b. A bundle that is not in the manifest has no dependencies.
    auto add = [&](auto& self, const std::string& name) -> void {
        auto* direct = dependencies.Find(name);
        if (!direct || !seen.Add(name)) return;
        for (auto& needed : *direct) {
            self(self, needed);
            if (needed != assetBundleName && std::find(all.begin(), all.end(), needed) == all.end())
                all.push_back(needed);
        }
    };
    add(add, assetBundleName);
    return all;
}

}  // namespace game::bundles
