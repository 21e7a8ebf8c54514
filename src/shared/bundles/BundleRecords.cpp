/*
 * Reads the parts of a bundle's file name into a record, formats such records as text, and tells
 * by the file on the device whether a downloaded bundle can still be used.
 */
#include "shared/bundles/BundleRecords.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/files/Files.h"

namespace game::bundles {

std::optional<BundleFileInfo> ParseBundleFilename(const std::string& filename, BundleState initialState) {
    auto parts = Split(filename, '_');
    if (parts.size() != 3 && parts.size() != 5) return std::nullopt;
    BundleFileInfo info;
    info.FileName = filename;
    info.BundleName = parts.front();
    // Date and platform are counted from the end, so that both forms work; of five parts, the
    // second and third are kept only in FileName.
    info.Date = parts[parts.size() - 2];
    info.Platform = parts.back();
    info.State = initialState;
    return info;
}

std::string BundleFileInfo::ShortDesc() const { return BundleName + ' ' + Date + ' ' + game::ToString(State); }

std::string BundleFileInfo::GetBuildDataString() const {
    auto created = Created.Text().substr(0, 19);  // This is exact to the second.
    std::replace(created.begin(), created.end(), 'T', ' ');
    // ldexp with -20 divides by 1024 * 1024, so 1572864 bytes are shown as 1.5MB.
    return fmt::format("{} ({:.1f}MB), Created: {}Z", BundleName, std::ldexp(static_cast<double>(Size), -20), created);
}

std::string BundleFileInfo::ToString() const { return GetBuildDataString() + ", Comment: " + Comment; }

std::string BundleFileInfo::UploadFileName() const { return FileName.substr(FileName.rfind('/') + 1) + '_' + Platform; }

void DownloadedBundle::Describe(Fields& f) {
    Json none;
    f("Name", Name)("LocalPath", LocalPath)("Loaded", Loaded)("Info", none)("AssetBundle", none);
}

bool DownloadedBundle::IsUsable() const { return !LocalPath.empty() && Files::Exists(LocalPath); }

// A built-in bundle has no file to look for. For a downloaded one the disk is asked at each call,
// so an earlier answer says nothing about the next.
Ref<ContentBundle> LoadedAssetBundle::AssetBundle() const {
    return m_internalBundle || Files::Exists(m_filePath) ? AssetBundleRef : nullptr;
}

}  // namespace game::bundles
