// Files that are published for the game and downloaded while it runs: level packs, content bundles, texts.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Task.h"

namespace game::contracts {

// The platform's own store of them. All callbacks come on the main thread.
class IRemoteAssetStore {
public:
    ENUM_MEMBER(ErrorCode, None, ErrorAssetNotFound = -1, ErrorOther = -100)
    using Paths = std::map<std::string, std::string>;  // the local path of each asset
    using Names = std::vector<std::string>;

    struct Info {
        std::string Name;
        std::string Hash;  // comparable with GetChecksum
        std::string CdnUrl;
        int64_t Size = 0;         // bytes
        double LastModified = 0;  // seconds since 1970, UTC
        std::string FullPath;
    };

    struct LoadOperationResult {
        bool IsSuccessful = false;
        Paths Assets;
        Names AssetsRequested, AssetsMissing;  // of a failure
        IRemoteAssetStore::ErrorCode ErrorCode = IRemoteAssetStore::ErrorCode::None;
        std::string DebugMessage;
    };

    using SuccessCallback = Action<const Paths&>;
    using ErrorCallback = Action<const Names&, const Names&, ErrorCode, const std::string&>;  // requested, missing
    using ProgressCallback = Action<const Paths&, const Names&, double, double>;  // done, loading, bytes in all, loaded

    virtual ~IRemoteAssetStore() = default;
    virtual void Load(const Names& assets, SuccessCallback onSuccess, ErrorCallback onError,
                      ProgressCallback onProgress) = 0;
    virtual Task<LoadOperationResult> LoadAsync(Names assets, ProgressCallback onProgress, CancelToken ct = {}) = 0;
    // Of a downloaded asset whose file is there, else nothing.
    virtual std::optional<std::string> Get(const std::string& assetName) = 0;  // its full path
    virtual std::optional<std::string> GetChecksum(const std::string& assetName) = 0;
    virtual bool Remove(const std::string& assetName) = 0;  // whether there was a file, and it is gone
};

class IOsprinAssets {  // as the game uses it
public:
    using MetaData = std::map<std::string, IRemoteAssetStore::Info>;
    virtual ~IOsprinAssets() = default;
    virtual void Load(const IRemoteAssetStore::Names& assetList, IRemoteAssetStore::SuccessCallback onSuccess,
                      IRemoteAssetStore::ErrorCallback onError, IRemoteAssetStore::ProgressCallback onProgress) = 0;
    virtual Task<IRemoteAssetStore::Names> LoadFileList() = 0;         // all that this player may have
    virtual Task<std::optional<MetaData>> LoadMetaDataAsync() = 0;     // nothing when it cannot be had
    virtual Task<bool> RemoveObsoleteAssets(CancelToken ct = {}) = 0;  // local ones that are no longer published
    // Also deletes the file at assetPath when the store does not know the asset; false when that fails.
    virtual bool RemoveAsset(const std::string& assetName, const std::string& assetPath) = 0;
    virtual Ref<IRemoteAssetStore> Assets() = 0;
};

}  // namespace game::contracts
