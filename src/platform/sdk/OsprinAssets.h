// OsprinAssets wraps the SDK's remote assets, and keeps their metadata for one login.
#pragma once
#include "platform/osprin/Assets.h"

namespace game::sdk {

class OsprinAssets : public Object, public contracts::IOsprinAssets {
public:
    using Store = contracts::IRemoteAssetStore;

    static constexpr const char* OsprinAssetMetadataUpdated = "OsprinAssetMetadataUpdated";  // The name of a signal.

    OsprinAssets(const Ref<osprin::Session>& session, bool enableResume);
    void Dispose();

    void Load(const Store::Names& assetList, Store::SuccessCallback onSuccess, Store::ErrorCallback onError,
              Store::ProgressCallback onProgress) override;
    Task<Store::Names> LoadFileList() override;
    Task<std::optional<MetaData>> LoadMetaDataAsync() override;  // Concurrent callers share one load.
    Task<bool> RemoveObsoleteAssets(CancelToken ct = {}) override;
    bool RemoveAsset(const std::string& assetName, const std::string& assetPath) override;

    Ref<Store> Assets() override { return m_assets; }

    const std::optional<MetaData>& AssetsMetaDatas() const { return m_metaData; }

    const Store::Names& MissingAssets() const { return m_missingAssets; }  // As the last failed load reported them.

private:
    void OnOsprinLogin() { LoadMetaDataAsync().Forget(); }

    Task<> LoadMetaDataFromOsprin(CancelToken ct);

    Ref<osprin::Assets> m_assets;
    std::optional<MetaData> m_metaData;
    Store::Names m_missingAssets;
    std::optional<Task<>> m_refreshMetaDataTask;
    CancelSource m_lifetime;
    Token m_loginSubscription;
};

}  // namespace game::sdk
