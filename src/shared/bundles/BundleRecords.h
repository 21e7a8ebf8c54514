// What is known of a single content bundle: its state, its published file, its copy on this device.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Enum.h"
#include "framework/data/DateTime.h"
#include "shared/bundles/ContentBundle.h"

namespace game::bundles {

// Ready: its file is here. Initialized: also loaded and set up.
ENUM(BundleState, None, Loading, Ready, Initialized, Failed)

struct BundleFileInfo {
    std::string FileName, BundleName;
    int64_t Size = 0;  // In bytes.
    data::DateTime Created;
    std::string Date;  // It is compared as text. The greatest is the newest.
    std::string Platform;
    BundleState State = BundleState::None;
    bool Selected = false;
    std::string Comment;

    std::string ShortDesc() const;
    std::string GetBuildDataString() const;
    std::string ToString() const;
    std::string UploadFileName() const;
};

// "name_date_platform" or "name_x_y_date_platform"; nothing for any other file.
std::optional<BundleFileInfo> ParseBundleFilename(const std::string& filename, BundleState initialState);

struct DownloadedBundle {
    std::string Name;       // The name of the published file.
    std::string LocalPath;  // The platform has stored it there.
    bool Loaded = false;    // It was opened and set up since the last reset.
    std::optional<BundleFileInfo> Info;
    Ref<ContentBundle> AssetBundle;

    // Only the name and the path are kept; the rest is written empty, as older versions of the game read it.
    DownloadedBundle ToSerializer() const { return {Name, LocalPath, false, std::nullopt, nullptr}; }

    void Describe(Fields& f);

    std::string ToString() const { return Name + ":L:" + (Loaded ? "1" : "0"); }

    bool IsOf(const std::string& bundleName) const { return Info && Info->BundleName == bundleName; }

    bool IsUsable() const;  // Returns true if its file exists.
};

struct LoadedAssetBundle {
    LoadedAssetBundle(Ref<ContentBundle> bundle, std::string filePath, bool internalBundle)
        : AssetBundleRef(std::move(bundle)), m_filePath(std::move(filePath)), m_internalBundle(internalBundle) {}

    BundleState State = BundleState::None;
    Ref<game::Font> Font;  // This font has got the default font as a fallback.
    Ref<ContentBundle> AssetBundleRef;
    Ref<ContentBundle> AssetBundle() const;  // Returns null if its file was deleted meanwhile.

private:
    std::string m_filePath;
    bool m_internalBundle;
};

}  // namespace game::bundles
