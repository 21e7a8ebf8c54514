// Assets downloads the files that are published for the game, and keeps a local copy of each.
#pragma once
#include "platform/osprin/OsprinSDK.h"
#include "shared/contracts/IOsprinAssets.h"

namespace game::osprin {

class Assets : public OsprinService, public contracts::IRemoteAssetStore {
public:
    using LoadMetadataSuccessCallback = Action<const std::map<std::string, Info>&>;
    using RemoveObsoleteAssetsCompleteCallback = Action<const Names&>;
    using RemoveObsoleteAssetsFailedCallback = Action<ErrorCode, const std::string&>;

    Assets(Ref<osprin::Session> session, bool enableResume);

    void Load(const Names& assets, SuccessCallback onSuccess, ErrorCallback onError,
              ProgressCallback onProgress) override;
    Task<LoadOperationResult> LoadAsync(Names assets, ProgressCallback onProgress, CancelToken ct = {}) override;
    void LoadMetadata(LoadMetadataSuccessCallback onSuccess, ErrorCallback onError);
    void RemoveObsoleteAssets(RemoveObsoleteAssetsCompleteCallback onComplete,
                              RemoveObsoleteAssetsFailedCallback onError);
    std::optional<std::string> Get(const std::string& assetName) override;
    std::optional<std::string> GetChecksum(const std::string& assetName) override;
    bool Remove(const std::string& assetName) override;
};

}  // namespace game::osprin
