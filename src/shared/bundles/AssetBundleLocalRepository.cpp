/*
 * Tracks bundles in three records: the names built into the game, the bundles now open, and the
 * list of downloaded files, which is kept as JSON in the user preferences. Unloading goes through
 * TakeOut, which drops a bundle from the open ones before its assets may be destroyed. The
 * downloaded list doesn't exist until LoadDownloadedBundlesData has run, and until then the
 * methods that change or save it return without doing anything. UpdateDownloadedBundleList changes
 * memory only, so its caller has to call Save for the change to last.
 */
#include "shared/bundles/AssetBundleLocalRepository.h"

#include "framework/data/JsonHelper.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::bundles {

CONFIG_ASSET(IncludedAssetBundles);

static constexpr const char* KeyDownloadedAssetBundles = "DownloadedAssetBundles";

// --- built-in bundles

void AssetBundleLocalRepository::LoadIncludedBundles() {
    // These defaults stay in force when the config asset can't be loaded; a loaded list replaces
    // them entirely rather than adding to them.
    std::vector<std::string> names{AssetBundleManager::GetManifestAssetBundleName(), "shared"};
    if (auto list = Assets::TryGet<IncludedAssetBundles>("resources/IncludedAssetBundles"))
        names = list->included;
    else
        LogError("Failed to load IncludedAssetBundles.json. Use defaults.");
    m_includedBundles.Clear();
    for (auto& name : names) m_includedBundles.Add(name);
}

// True only if the bundle and all its listed dependencies are built in. With "shared" built in but
// "fonts" not, a built-in bundle that needs both gives false. Without a manifest the dependencies
// are unknown, so the answer is false too.
bool AssetBundleLocalRepository::IsAssetBundleIncluded(const std::string& assetBundleName) {
    auto manifest = m_manifestProvider ? m_manifestProvider->Manifest() : nullptr;
    if (!manifest || !m_includedBundles.Contains(assetBundleName)) return false;
    auto needed = manifest->GetAllDependencies(assetBundleName);
    return std::all_of(needed.begin(), needed.end(), [this](auto& name) { return m_includedBundles.Contains(name); });
}

// --- unloading

Ref<ContentBundle> AssetBundleLocalRepository::TakeOut(const std::string& bundleName) {
    auto loaded = m_loadedAssetBundlesByName.Get(bundleName);
    m_loadedAssetBundlesByName.Remove(bundleName);
    if (!loaded || !loaded->AssetBundleRef) return nullptr;
    loaded->AssetBundleRef->Close();
    return std::exchange(loaded->AssetBundleRef, nullptr);  // Whoever still holds the handle sees that it is gone.
}

void AssetBundleLocalRepository::UnloadAssetBundle(const std::string& bundleName, bool forceUnload) {
    auto bundle = TakeOut(bundleName);
    if (bundle && forceUnload) bundle->DestroyAssets();
}

void AssetBundleLocalRepository::UnloadAllAssetBundles(bool forceUnload) {
    // Works on a copy, because each UnloadAssetBundle removes its entry from the map being walked.
    auto loaded = m_loadedAssetBundlesByName;
    for (auto& [name, bundle] : loaded) UnloadAssetBundle(name, forceUnload);
}

void AssetBundleLocalRepository::UnloadDownloadedBundles(bool forceUnload) {
    if (!m_downloadedBundles) return;
    // Two downloaded files of one bundle put its name here twice. That does no harm: the second
    // TakeOut finds nothing and returns null.
    std::vector<std::string> names;
    for (auto& file : *m_downloadedBundles)
        if (file->Info && m_loadedAssetBundlesByName.Contains(file->Info->BundleName))
            names.push_back(file->Info->BundleName);
    UnloadAssetBundleAsync(names, forceUnload).Forget();
}

// The names are taken by value, since the coroutine can outlive the caller's list. With three
// bundles, the first is dealt with straight away and the other two after one further frame each.
Task<> AssetBundleLocalRepository::UnloadAssetBundleAsync(std::vector<std::string> unloadBundleList, bool forceUnload) {
    std::vector<Ref<ContentBundle>> closed;
    for (auto& name : unloadBundleList)
        if (auto bundle = TakeOut(name)) closed.push_back(bundle);
    for (std::size_t i = 0; i < closed.size(); ++i) {
        if (i > 0) co_await NextFrame();
        if (forceUnload) closed[i]->DestroyAssets();
        closed[i] = nullptr;
    }
}

// --- downloaded files

void AssetBundleLocalRepository::LoadDownloadedBundlesData() {
    auto stored = m_userPrefs->GetString(KeyDownloadedAssetBundles);
    m_downloadedBundles = data::JsonHelper::DeserializeNoThrow<DownloadedList>(stored);
    // Info is worked out again from the file name instead of being trusted from the stored text.
    // Entries without it must go before SortByDate, which reads Info unchecked.
    std::erase_if(*m_downloadedBundles, [](auto& file) {
        if (!file) return true;
        file->Loaded = false;
        file->Info = ParseBundleFilename(file->Name, BundleState::Ready);
        return !file->Info || !file->IsUsable();
    });
    SortByDate();
}

void AssetBundleLocalRepository::SortByDate() {
    // Newest first; the stable sort leaves files of the same date in their former order.
    std::stable_sort(m_downloadedBundles->begin(), m_downloadedBundles->end(),
                     [](auto& a, auto& b) { return a->Info->Date > b->Info->Date; });
}

void AssetBundleLocalRepository::Save() {
    // Returning here leaves the stored text as it was, so a list that was never loaded can't
    // overwrite it with nothing.
    if (!m_downloadedBundles) return;
    SortByDate();
    std::vector<DownloadedBundle> stored;
    for (auto& file : *m_downloadedBundles) stored.push_back(file->ToSerializer());
    m_userPrefs->SetString(KeyDownloadedAssetBundles, data::JsonHelper::Serialize(stored));
}

// Entries are matched by file name, so two releases of one bundle stand side by side. A known name
// gets its path and Info renewed in place, and a name that can't be parsed loses its entry. New
// entries go to the end until the next Save sorts them.
void AssetBundleLocalRepository::UpdateDownloadedBundleList(const std::string& fileName, const std::string& localPath) {
    if (!m_downloadedBundles) return;
    auto info = ParseBundleFilename(fileName, BundleState::Ready);
    if (!info) {
        std::erase_if(*m_downloadedBundles, [&](auto& file) { return file->Name == fileName; });
        return;
    }
    auto& all = *m_downloadedBundles;
    auto known = std::find_if(all.begin(), all.end(), [&](auto& file) { return file->Name == fileName; });
    auto file = known == all.end() ? all.emplace_back(New<DownloadedBundle>()) : *known;
    file->Name = fileName;
    file->LocalPath = localPath;
    file->Info = info;
}

void AssetBundleLocalRepository::HandleBrokenFilePath(const std::string& assetBundleName) {
    if (!m_downloadedBundles) return;
    // Removes all entries of this bundle, whatever their release, and touches the list only, not
    // the files.
    std::erase_if(*m_downloadedBundles, [&](auto& file) { return file->IsOf(assetBundleName); });
    Save();
}

void AssetBundleLocalRepository::DeleteDownloadedBundle(const std::string& assetBundleName) {
    if (!m_downloadedBundles) return;
    auto& all = *m_downloadedBundles;
    auto file = std::find_if(all.begin(), all.end(), [&](auto& f) { return f->IsOf(assetBundleName); });
    // Only the first match is deleted, which is the newest one if the list has been sorted since
    // its last addition.
    if (file == all.end() || !m_osprinServices->OsprinAssets()->RemoveAsset((*file)->Name, (*file)->LocalPath)) return;
    all.erase(file);
    Save();
}

void AssetBundleLocalRepository::DeleteDownloadedFiles() { DeleteDownloadedFilesThatStartWith(""); }

// The filter is compared with the file name, not the bundle name. The entry goes whatever
// RemoveAsset returns.
void AssetBundleLocalRepository::DeleteDownloadedFilesThatStartWith(const std::string& startsWithFilter) {
    if (!m_downloadedBundles) return;
    std::erase_if(*m_downloadedBundles, [&](auto& file) {
        if (!file->Name.starts_with(startsWithFilter)) return false;
        m_osprinServices->OsprinAssets()->RemoveAsset(file->Name, file->LocalPath);
        return true;
    });
    Save();
}

}  // namespace game::bundles
