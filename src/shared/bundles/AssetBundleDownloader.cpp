/*
 * Makes content bundles available. It compares the published file list with the files on the
 * device, downloads what is missing or has changed, and opens and sets up the bundle if asked to.
 * PrepareBundle starts a coroutine that answers from the device at once when a usable file is
 * there, and otherwise after a download. Requests with the same operation id share one operation,
 * kept in m_operations until it ends. SetDependencies must come before Init, and Init before
 * PrepareBundle; BeforeReset cancels the token that Init made, and Reset drops it.
 */
#include "shared/bundles/AssetBundleDownloader.h"

#include <fmt/ranges.h>

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/Encoding.h"
#include "engine/net/Network.h"
#include "engine/puppet/PuppetData.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/text/Font.h"
#include "framework/runtime/Routines.h"
#include "shared/bundles/DownloadSafety.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"

namespace game::bundles {

CONFIG_ASSET(AssetBundleDownloader);

// Set when an update of the game makes older bundles useless.
static constexpr const char* CLEAN_BUNDLES_KEY = "AssetBundleDownloader_CleanBundles";
static constexpr const char* CLEAN_EVENT_BUNDLES_KEY = "AssetBundleDownloader_CleanEventBundles";

// Tells the one who asked, once, whatever goes wrong on the way.
class AssetBundleDownloader::Answer : public Object {
public:
    explicit Answer(Callback onDone) : m_onDone(std::move(onDone)) {}

    void Give(BundleState state) {
        // The callback is taken out before it runs, so a second Give does nothing, even when it
        // comes from within the callback.
        if (auto onDone = std::exchange(m_onDone, {})) onDone(state);
    }

private:
    Callback m_onDone;
};

void AssetBundleDownloader::Describe(Fields& f) {
    f("m_assetBundleManager", m_assetBundleManager)("m_spriteAtlasBundleLoader", m_spriteAtlasBundleLoader);
    f("m_defaultFont", m_defaultFont);
}

// The safety system and the logger may be null, as they are checked before use. The services and
// the repository are used without a check, so they must be set.
void AssetBundleDownloader::SetDependencies(Ref<contracts::IOsprinServices> osprinServices,
                                            Ref<contracts::IAssetBundleLocalRepository> assetBundleLocalRepository,
                                            Ref<IAssetBundleDownloaderSafetySystem> safetySystem,
                                            Ref<IAssetBundleDownloadsLogger> downloadsLogger) {
    m_osprinServices = std::move(osprinServices);
    m_assetBundleLocalRepository = std::move(assetBundleLocalRepository);
    m_safetySystem = std::move(safetySystem);
    m_downloadsLogger = std::move(downloadsLogger);
}

// --- from Init to the reset

void AssetBundleDownloader::Init(const Ref<AssetBundleManager>&, const Ref<contracts::IAssetBundleLocalRepository>&) {
    // The arguments are not used, since the repository comes from SetDependencies. A repeated Init
    // does nothing until Reset or OnDisabled clears the flag.
    if (std::exchange(m_isInit, true)) return;
    m_assetBundleLocalRepository->LoadDownloadedBundlesData();
    CleanUpAsAsked();
    // A source that BeforeReset has cancelled cannot serve again, so each Init that gets this far
    // makes a new one.
    m_tokenSource.emplace();
    m_bundlesToForceUnload.clear();
}

void AssetBundleDownloader::CleanUpAsAsked() {
    if (DeviceSettings::GetInt(CLEAN_BUNDLES_KEY) == 1) {
        m_assetBundleLocalRepository->DeleteDownloadedFiles();
        // Deleted after the files, so that a run that ends in between cleans up again at the next
        // Init.
        DeviceSettings::Delete(CLEAN_BUNDLES_KEY);
    }
    if (DeviceSettings::GetInt(CLEAN_EVENT_BUNDLES_KEY) == 1) {
        m_assetBundleLocalRepository->DeleteDownloadedFilesThatStartWith("event-");
        DeviceSettings::Delete(CLEAN_EVENT_BUNDLES_KEY);
    }
}

void AssetBundleDownloader::BeforeReset() {
    // A Prepare that is still waiting then ends with CancelledError, and whoever asked gets no
    // answer.
    if (m_tokenSource) m_tokenSource->Cancel();
    if (m_downloadsLogger) m_downloadsLogger->Reset();
}

void AssetBundleDownloader::Reset() {
    m_isInit = false;
    m_osprinAssets.clear();
    m_assetBundleLocalRepository->ForgetDownloadedBundles();
    // OnBackgroundDownloadComplete put these names here: another file of the bundle arrived while
    // the old one was open.
    for (auto& name : std::exchange(m_bundlesToForceUnload, {}))
        m_assetBundleLocalRepository->UnloadAssetBundle(name, /*forceUnload=*/true);
    m_tokenSource.reset();
}

void AssetBundleDownloader::OnDisabled() {
    m_operations.Clear();
    m_isInit = false;
}

// --- what is published

Task<> AssetBundleDownloader::LoadMetaDataFromAssets(CancelToken ct) {
    while (m_osprinServices->IsLoginInProgress() && !ct.IsCancelled()) co_await NextFrame();
    // The list stays as it is in these cases. While it is empty, the next Prepare asks for it
    // again.
    if (ct.IsCancelled() || !m_osprinServices->IsLoggedIn() ||
        m_osprinServices->InternetReachability() == Reachability::None)
        co_return;
    m_osprinAssets = co_await m_osprinServices->OsprinAssets()->LoadFileList();
    CheckForUpdatedAssetBundles();
}

void AssetBundleDownloader::CheckForUpdatedAssetBundles() {
    auto platform = AssetBundleManager::GetManifestAssetBundleName();
    m_osprinAssetBundles.clear();
    for (auto& name : m_osprinAssets)
        if (auto info = ParseBundleFilename(name, BundleState::None); info && info->Platform == platform)
            m_osprinAssetBundles.push_back(*info);
    // The newest come first, because FindUpdatedBundleFileInfo takes the first entry with the
    // right name. Files of the same date keep the order of the list.
    std::stable_sort(m_osprinAssetBundles.begin(), m_osprinAssetBundles.end(),
                     [](auto& a, auto& b) { return a.Date > b.Date; });
}

const BundleFileInfo* AssetBundleDownloader::FindUpdatedBundleFileInfo(const std::string& bundleName) const {
    auto& published = m_osprinAssetBundles;
    auto remote = std::find_if(published.begin(), published.end(), [&](auto& i) { return i.BundleName == bundleName; });
    // Null stands for two cases: nothing is published under this name, or the device has a file of
    // the same date. Any other result points into m_osprinAssetBundles and is valid only until
    // CheckForUpdatedAssetBundles fills that list again.
    if (remote == published.end()) return nullptr;
    if (auto* files = m_assetBundleLocalRepository->DownloadedBundles())
        for (auto& local : *files)
            if (local->IsOf(bundleName)) return remote->Date != local->Info->Date ? &*remote : nullptr;
    return &*remote;
}

// --- what is on the device

Ref<DownloadedBundle> AssetBundleDownloader::GetDownloadedBundle(const std::string& assetBundle) const {
    auto* files = m_assetBundleLocalRepository->DownloadedBundles();
    if (!files) return nullptr;
    Ref<DownloadedBundle> newest;
    for (auto& file : *files) {
        if (!file->IsOf(assetBundle) || !file->IsUsable()) continue;
        // A file that is already open wins over the others, so that everyone goes on using the
        // same one. Otherwise the first usable file in the repository's order is taken.
        if (file->Loaded) return file;
        if (!newest) newest = file;
    }
    return newest;
}

bool AssetBundleDownloader::IsRecorded(const std::string& fileName) const {
    auto* files = m_assetBundleLocalRepository->DownloadedBundles();
    // Compares the exact file name and does not ask whether the file is usable, as
    // GetDownloadedBundle does.
    return files && std::any_of(files->begin(), files->end(), [&](auto& file) { return file->Name == fileName; });
}

bool AssetBundleDownloader::IsBundleInitialized(const std::string& assetBundle) const {
    auto file = GetDownloadedBundle(assetBundle);
    return file && file->Info->State == BundleState::Initialized;
}

Ref<ContentBundle> AssetBundleDownloader::GetAssetBundle(const std::string& assetBundle) {
    auto loaded = m_assetBundleManager->LoadAssetBundle(assetBundle);
    return loaded ? loaded->AssetBundle() : nullptr;
}

// --- making a bundle available

void AssetBundleDownloader::PrepareBundle(const std::string& assetBundle, bool initializeBundle, Callback onDone) {
    // Such a call is dropped without running onDone, for example one made before Init or after
    // Reset.
    if (!m_isInit || !m_assetBundleManager || !m_tokenSource) return;
    Prepare(assetBundle, initializeBundle, New<Answer>(std::move(onDone)), m_tokenSource->Token()).Forget();
}

// The text is taken by value because the coroutine goes on after PrepareBundle has returned, when
// a reference to the caller's text might no longer hold.
Task<> AssetBundleDownloader::Prepare(std::string assetBundle, bool initializeBundle, Ref<Answer> answer,
                                      CancelToken ct) {
    try {
        co_await m_assetBundleManager->WaitForInitialization(ct);
        if (!ct.IsCancelled() && m_osprinAssets.empty()) co_await LoadMetaDataFromAssets(ct);
        // LoadMetaDataFromAssets returns quietly when cancelled, so the token is checked again
        // before anything is downloaded.
        ct.ThrowIfCancelled();

        auto* updated = FindUpdatedBundleFileInfo(assetBundle);
        bool isOnDevice = static_cast<bool>(GetDownloadedBundle(assetBundle));
        // A file that is not allowed fails the request even if another file of the bundle is on
        // the device.
        if ((updated && !IsAllowed(*updated)) || (!updated && !isOnDevice)) {
            answer->Give(BundleState::Failed);
        } else if (!isOnDevice) {
            // There must be an update here, since the case with neither an update nor a file was
            // answered above.
            DownloadFiles(
                updated->FileName, {updated->FileName},
                [=, this](auto&) { AnswerFromDevice(assetBundle, initializeBundle, answer); },
                [answer](auto&) { answer->Give(BundleState::Failed); });
        } else {
            // The asker gets the file on the device now, and the published one is fetched for
            // later. If that one is already recorded, it is not fetched again.
            if (updated && !IsRecorded(updated->FileName))
                DownloadFiles(
                    updated->FileName, {updated->FileName},
                    [=, this](auto& operation) {
                        // This does not answer: the call of AnswerFromDevice below does, whatever
                        // becomes of the download.
                        OnBackgroundDownloadComplete(assetBundle, *operation, initializeBundle);
                    },
                    [](auto& operation) {
                        LogError(fmt::format("Background download of {} with files {} FAILED", operation->operationId,
                                             fmt::join(operation->fileNames, ",")));
                    });
            AnswerFromDevice(assetBundle, initializeBundle, answer);
        }
    } catch (const CancelledError&) {
    } catch (...) {
        LogException("AssetBundleDownloader", std::current_exception());
        answer->Give(BundleState::Failed);  // Otherwise, whoever asked would wait for ever.
    }
}

void AssetBundleDownloader::AnswerFromDevice(const std::string& assetBundle, bool initializeBundle,
                                             const Ref<Answer>& answer) {
    // Without setting up, a file on the device is enough for Ready. With it, the state starts as
    // Failed and stays so if InitializeLoadedBundle throws.
    auto state = initializeBundle ? BundleState::Failed : BundleState::Ready;
    if (initializeBundle) Guarded(assetBundle.c_str(), [&] { state = InitializeLoadedBundle(assetBundle); });
    answer->Give(state);
}

bool AssetBundleDownloader::IsAllowed(const BundleFileInfo& file) const {
    if (!m_safetySystem || m_safetySystem->IsLoadingAllowed(file.FileName)) return true;
    LogError("[AssetBundleDownloader] Loading of " + file.FileName + " is not allowed");
    return false;
}

void AssetBundleDownloader::OnBackgroundDownloadComplete(const std::string& assetBundle,
                                                         const DownloadingOperation& operation, bool initializeBundle) {
    if (operation.fileNames.empty()) return;
    auto inUse = GetDownloadedBundle(assetBundle);
    // The open bundle comes from another file than the one just fetched, so its name is noted for
    // Reset to unload.
    if (inUse && inUse->Loaded && inUse->Info->FileName != operation.fileNames.front())
        m_bundlesToForceUnload.push_back(assetBundle);
    // If the open file is already set up, this returns at once and the new file is left alone.
    if (initializeBundle) InitializeLoadedBundle(assetBundle);
}

// --- downloads

Ref<DownloadingOperation> AssetBundleDownloader::DownloadFiles(const std::string& operationId,
                                                               const std::vector<std::string>& fileNames,
                                                               DownloadingOperation::Callback onComplete,
                                                               DownloadingOperation::Callback onFail) {
    // A request with the id of a running operation joins it: its callbacks are added, but its file
    // names are ignored. One id must therefore stand for one set of files.
    auto operation = m_operations.Get(operationId);
    const bool runs = static_cast<bool>(operation);
    if (!runs) {
        operation = New<DownloadingOperation>();
        operation->operationId = operationId;
        operation->fileNames = fileNames;
    }
    if (onComplete) operation->onComplete.push_back(std::move(onComplete));
    if (onFail) operation->onFailed.push_back(std::move(onFail));
    // Started only after the callbacks are in place, in case the store answers within the call.
    if (!runs) StartDownloadingOperation(operation);
    return operation;
}

void AssetBundleDownloader::StartDownloadingOperation(const Ref<DownloadingOperation>& operation) {
    // Added before the call of Load, so that requests made meanwhile join, and so that each way of
    // ending can remove it again.
    m_operations.Add(operation->operationId, operation);
    using Store = contracts::IRemoteAssetStore;
    auto onSuccess = [this, operation](const Paths& paths) { OnDownloaded(operation, paths); };
    auto onError = [this, operation](const Store::Names&, const Store::Names&, Store::ErrorCode error,
                                     const std::string& message) {
        LogWarning(fmt::format("Failed to download asset bundle file. Status: {0}, Message:{1}, Files: {2}",
                               game::ToString(error), message, fmt::join(operation->fileNames, ",")));
        // Removed before the callbacks run, so that one of them can ask for the same files again
        // and start a new operation instead of joining the ended one.
        m_operations.Remove(operation->operationId);
        End(operation, DownloadingOperation::States::Failed);
    };
    auto onProgress = [operation](const Paths&, const Store::Names&, double total, double loaded) {
        // 50 of 200 bytes give 0.25; an unknown total of 0 gives 0 instead of a division by zero.
        operation->progress = total > 0 ? static_cast<float>(loaded / total) : 0;
    };
    try {
        m_osprinServices->OsprinAssets()->Load(operation->fileNames, onSuccess, onError, onProgress);
    } catch (...) {
        m_operations.Remove(operation->operationId);  // The next request tries again.
        // Passed on so that Prepare can log it and answer Failed, as the callbacks of the
        // operation do not run in this case.
        throw;
    }
}

void AssetBundleDownloader::OnDownloaded(const Ref<DownloadingOperation>& operation, const Paths& paths) {
    m_operations.Remove(operation->operationId);
    for (auto& name : operation->fileNames) {
        auto path = paths.find(name);
        // A file without a path is not recorded, but the operation still ends as Complete.
        if (path == paths.end()) continue;
        if (m_downloadsLogger) m_downloadsLogger->LogBundleLoad(name, path->second);
        m_assetBundleLocalRepository->UpdateDownloadedBundleList(name, path->second);
    }
    // The records must be up to date before End, because the callbacks look there for the files
    // that have just arrived.
    m_assetBundleLocalRepository->Save();
    End(operation, DownloadingOperation::States::Complete);
}

void AssetBundleDownloader::End(const Ref<DownloadingOperation>& operation, DownloadingOperation::States state) {
    operation->state = state;
    auto& callbacks = state == DownloadingOperation::States::Complete ? operation->onComplete : operation->onFailed;
    // The list is emptied first, so each callback runs once. Each has its own guard, so that one
    // that throws does not keep the others from running.
    for (auto& callback : std::exchange(callbacks, {})) Guarded("end of a download", [&] { callback(operation); });
}

// --- setting opened bundles up

BundleState AssetBundleDownloader::InitializeLoadedBundle(const std::string& assetBundle) {
    return IsBundleInitialized(assetBundle) ? BundleState::Initialized : InitializeAssets(assetBundle);
}

BundleState AssetBundleDownloader::InitializeAssets(const std::string& assetBundle) {
    auto file = GetDownloadedBundle(assetBundle);
    if (!file) {
        LogError("[AssetBundleDownloader] Could not load bundle: " + assetBundle);
        return BundleState::Failed;
    }
    if (auto loaded = m_assetBundleManager->LoadAssetBundle(assetBundle)) {
        InitializeBundle(assetBundle, loaded, /*onlyAtlases=*/false);
        return BundleState::Initialized;
    }
    LogError("[AssetBundleDownloader] Unable to load asset bundle for event bundle " + assetBundle +
             ", file: " + file->LocalPath);
    // Reached only when a usable file is recorded but the bundle does not open, so the repository
    // is told of it.
    m_assetBundleLocalRepository->HandleBrokenFilePath(assetBundle);
    return BundleState::Failed;
}

void AssetBundleDownloader::InitializeBundle(const std::string& assetBundle, const Ref<LoadedAssetBundle>& bundle,
                                             bool onlyAtlases) {
    if (bundle->State == BundleState::Initialized) return;
    // The state is kept in two places: IsBundleInitialized reads the one in the file's record, and
    // the check above reads the one in the opened bundle. Loaded makes GetDownloadedBundle prefer
    // this file from now on.
    if (auto file = GetDownloadedBundle(assetBundle)) {
        file->Loaded = true;
        file->AssetBundle = bundle->AssetBundleRef;
        file->Info->State = BundleState::Initialized;
    }
    bundle->State = BundleState::Initialized;
    if (!onlyAtlases) {
        // This runs on over the next frames, so the bundle counts as initialized before all its
        // skeletons are loaded.
        runtime::Routines::Run(InstantiateSkeletalGroupsFromBundle(bundle->AssetBundleRef));
        UpdateFallbackFonts(bundle);
    }
    AddSpriteAtlasesFromBundle(bundle->AssetBundleRef);
}

// One a frame, so that neither this frame nor their first use is felt.
Routine AssetBundleDownloader::InstantiateSkeletalGroupsFromBundle(Ref<ContentBundle> bundle) {
    // The routine has its own reference to the bundle, which keeps the object alive between the
    // frames.
    for (auto& name : bundle->AssetNames("PuppetData")) {
        co_await Frames();
        bundle->LoadAsset<PuppetData>(name);
    }
}

void AssetBundleDownloader::UpdateFallbackFonts(const Ref<LoadedAssetBundle>& bundle) {
    for (auto& font : bundle->AssetBundleRef->LoadAllAssets<Font>()) {
        // Only the first font that already has fallbacks gets the default font as a further one;
        // fonts without fallbacks are passed over.
        if (font->Fallbacks().empty()) continue;
        font->AddFallback(m_defaultFont);
        bundle->Font = font;
        return;
    }
}

void AssetBundleDownloader::AddSpriteAtlasesFromBundle(const Ref<ContentBundle>& bundle) {
    if (!m_spriteAtlasBundleLoader) return;
    for (auto& atlas : bundle->LoadAllAssets<SpriteAtlas>())
        m_spriteAtlasBundleLoader->AddSpriteAtlas(atlas->name, atlas);
}

// --- for the log

std::string AssetBundleDownloader::ToString() const {
    std::vector<std::string> local, remote;
    auto* files = m_assetBundleLocalRepository->DownloadedBundles();
    if (files)
        for (auto& file : *files) local.push_back(file->ToString());
    for (auto& info : m_osprinAssetBundles) remote.push_back(info.ShortDesc());
    // For the local files, "<null>" means that there is no list, and an empty list prints nothing.
    // For the remote ones, "<null>" means an empty list.
    return fmt::format("Local:{}\nRemote:{}", files ? fmt::format("{}", fmt::join(local, ",")) : "<null>",
                       remote.empty() ? "<null>" : fmt::format("{}", fmt::join(remote, ",")));
}

// The result has 32 upper-case digits, so comparing it with a lower-case hash needs a change of
// case first.
std::string AssetBundleDownloader::GetMD5ForString(const std::string& data) { return ToUpperHex(Crypto::Md5(data)); }

}  // namespace game::bundles
