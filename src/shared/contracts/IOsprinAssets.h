// Files that are published for the game and downloaded while it runs: level packs, content bundles, texts.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game::contracts {

// The platform's store of remote assets. All callbacks arrive on the main thread.
class IRemoteAssetStore {
public:
    ENUM_MEMBER(ErrorCode, None, ErrorAssetNotFound = -1, ErrorOther = -100)
    using Paths = std::map<std::string, std::string>;  // Maps each asset to its local path.
    using Names = std::vector<std::string>;

    struct Info {
        std::string Name;
        std::string Hash;  // It can be compared with GetChecksum.
        std::string CdnUrl;
        int64_t Size = 0;         // In bytes.
        double LastModified = 0;  // Seconds since 1970, UTC.
        std::string FullPath;
    };

    struct LoadOperationResult {
        bool IsSuccessful = false;
        Paths Assets;
        Names AssetsRequested, AssetsMissing;  // These describe a failure.
        IRemoteAssetStore::ErrorCode ErrorCode = IRemoteAssetStore::ErrorCode::None;
        std::string DebugMessage;
    };

    using SuccessCallback = Action<const Paths&>;
    // The lists are the requested and the missing assets.
    using ErrorCallback = Action<const Names&, const Names&, ErrorCode, const std::string&>;
    // The arguments are the finished assets, those still loading, the total bytes and the loaded bytes.
    using ProgressCallback = Action<const Paths&, const Names&, double, double>;

    virtual ~IRemoteAssetStore() = default;
    virtual void Load(const Names& assets, SuccessCallback onSuccess, ErrorCallback onError,
                      ProgressCallback onProgress) = 0;
    virtual Task<LoadOperationResult> LoadAsync(Names assets, ProgressCallback onProgress, CancelToken ct = {}) = 0;
    // These return a value only for a downloaded asset whose file exists.
    virtual std::optional<std::string> Get(const std::string& assetName) = 0;  // Returns the full path.
    virtual std::optional<std::string> GetChecksum(const std::string& assetName) = 0;
    virtual bool Remove(const std::string& assetName) = 0;  // Returns true if a file existed and was removed.
};

class IOsprinAssets {  // The remote assets as the game uses them.
public:
    using MetaData = std::map<std::string, IRemoteAssetStore::Info>;
    virtual ~IOsprinAssets() = default;
    virtual void Load(const IRemoteAssetStore::Names& assetList, IRemoteAssetStore::SuccessCallback onSuccess,
                      IRemoteAssetStore::ErrorCallback onError, IRemoteAssetStore::ProgressCallback onProgress) = 0;
    virtual Task<IRemoteAssetStore::Names> LoadFileList() = 0;      // Lists all assets that this player may have.
    virtual Task<std::optional<MetaData>> LoadMetaDataAsync() = 0;  // Returns nothing if the data cannot be fetched.
    // Removes local assets that are no longer published.
    virtual Task<bool> RemoveObsoleteAssets(CancelToken ct = {}) = 0;
    // If the store does not know the asset, it deletes the file at assetPath. Returns false if that fails.
    virtual bool RemoveAsset(const std::string& assetName, const std::string& assetPath) = 0;
    virtual Ref<IRemoteAssetStore> Assets() = 0;
};

}  // namespace game::contracts
