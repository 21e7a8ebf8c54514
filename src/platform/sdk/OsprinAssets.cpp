/*
 * Wraps the SDK's callbacks in tasks and keeps the metadata of the remote assets in memory. A
 * successful login starts a metadata load in the background, and callers of LoadMetaDataAsync join
 * it or get the stored result. After Dispose the object can't be used for loading again.
 */
#include "platform/sdk/OsprinAssets.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::sdk {

OsprinAssets::OsprinAssets(const Ref<osprin::Session>& session, bool enableResume)
    : m_assets(New<osprin::Assets>(session, enableResume)),
      m_loginSubscription(
          Signals::Connect(contracts::EventKeyOnOsprinLoginSuccess, Action<>(this, &OsprinAssets::OnOsprinLogin))) {}

void OsprinAssets::Dispose() {
    // A null m_assets marks the object as disposed, so a second call does nothing.
    if (!m_assets) return;
    m_loginSubscription.Dispose();
    m_metaData.reset();
    std::exchange(m_assets, nullptr)->Dispose();
    // Ends a metadata wait that is still running, and makes a late success callback leave the
    // members alone.
    m_lifetime.Cancel();
}

void OsprinAssets::Load(const Store::Names& assetList, Store::SuccessCallback onSuccess, Store::ErrorCallback onError,
                        Store::ProgressCallback onProgress) {
    m_assets->Load(assetList, std::move(onSuccess), std::move(onError), std::move(onProgress));
}

Task<OsprinAssets::Store::Names> OsprinAssets::LoadFileList() {
    Store::Names names;
    if (auto metaData = co_await LoadMetaDataAsync())
        for (auto& [name, info] : *metaData) names.push_back(name);
    co_return names;
}

Task<std::optional<OsprinAssets::MetaData>> OsprinAssets::LoadMetaDataAsync() {
    if (m_metaData) co_return m_metaData;
    // A pending load is shared. A finished one without metadata is replaced, so the next call
    // after a failure tries again.
    if (!m_refreshMetaDataTask || m_refreshMetaDataTask->Status() != TaskStatus::Pending)
        m_refreshMetaDataTask = LoadMetaDataFromOsprin(m_lifetime.Token());
    auto load = *m_refreshMetaDataTask;
    co_await Settled(load);
    // Read from the member after the wait, so a failed load gives an empty optional.
    co_return m_metaData;
}

Task<> OsprinAssets::LoadMetaDataFromOsprin(CancelToken ct) {
    // Shared with the callbacks, which may still run after a cancelled wait has ended this
    // coroutine.
    auto isDone = New<bool>(false);
    Ref<OsprinAssets> self(this);
    m_assets->LoadMetadata(
        [=](const MetaData& assets) {
            if (ct.IsCancelled()) return;
            self->m_metaData = assets;
            self->m_missingAssets.clear();
            *isDone = true;
            Signals::Send(OsprinAssetMetadataUpdated);
        },
        [=](const Store::Names&, const Store::Names& missing, Store::ErrorCode, const std::string&) {
            self->m_missingAssets = missing;
            *isDone = true;
        });
    co_await WaitUntil([isDone] { return *isDone; }, ct);
}

Task<bool> OsprinAssets::RemoveObsoleteAssets(CancelToken ct) {
    // Empty means that no answer has come yet, which keeps it apart from a reported failure.
    auto succeeded = New<std::optional<bool>>();
    m_assets->RemoveObsoleteAssets([=](const Store::Names&) { *succeeded = true; },
                                   [=](Store::ErrorCode, const std::string&) { *succeeded = false; });
    co_await WaitUntil([succeeded] { return succeeded->has_value(); }, ct);
    co_return **succeeded;
}

bool OsprinAssets::RemoveAsset(const std::string& assetName, const std::string& assetPath) {
    // The file is deleted only if the SDK did not remove the asset and a path was given. With an
    // empty path the result is true.
    return m_assets->Remove(assetName) || assetPath.empty() || Files::Delete(assetPath);
}

}  // namespace game::sdk
