/*
 * Brings the published level packs onto the device and keeps a map from pack name to release tag.
 * The constructor fills the map from the prefs, so tags can be known before a download; an attempt
 * that gets the published list replaces and saves it. DownloadLevelPacksAsync repeats Attempt,
 * which waits for its turn and for the login, loads the list, selects files, asks the player if
 * there is a popup, and hands the files to Fetch. Outdated packs are removed only after a complete
 * fetch.
 */
#include "shared/services/LevelPackDownloader.h"

#include "engine/core/Game.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::services {

using namespace contracts;

constexpr float PAUSE_BEFORE_RETRY = 1, LONGEST_FETCH = 5 * 60;  // In real seconds.

static float Kilobytes(double bytes) { return static_cast<float>(bytes / 1024); }

LevelPackDownloader::LevelPackDownloader(Ref<IOsprinServices> osprinServices, Ref<IUserPrefs> userPrefs,
                                         std::string levelPackPrefix)
    : m_osprinServices(std::move(osprinServices)),
      m_userPrefs(std::move(userPrefs)),
      m_levelPackPrefix(std::move(levelPackPrefix)) {
    LoadLevelTags();
}

// --- level tags

struct StoredTag {
    std::string key, value;  // The tag and the runs of its packs.

    void Describe(Fields& f) { f("key", key)("value", value); }
};

struct StoredTags {
    std::vector<StoredTag> items;

    void Describe(Fields& f) { f("items", items); }
};

void LevelPackDownloader::LoadLevelTags() {
    auto stored = m_userPrefs ? m_userPrefs->GetString(LevelTagsKey()) : "";
    if (stored.empty()) return;
    LevelTagEncoder::Texts compressed;
    // FromJson throws before the loop adds anything, so a broken text gives an empty map and not
    // half of one.
    try {
        for (auto& [tag, runs] : FromJson<StoredTags>(stored).items) compressed.Set(tag, runs);
    } catch (const JsonError& e) { LogWarning(e.what()); }  // The next list of assets brings it again.
    m_levelTags = LevelTagEncoder::DecompressLevelTags(compressed, m_levelPackPrefix);
}

void LevelPackDownloader::SaveLevelTags() {
    if (!m_userPrefs) return;
    StoredTags stored;
    for (auto& [tag, runs] : LevelTagEncoder::CompressLevelTags(m_levelTags, m_levelPackPrefix))
        stored.items.push_back({tag, runs});
    m_userPrefs->SetString(LevelTagsKey(), ToJson(stored));
}

void LevelPackDownloader::UpdateLevelTags(const Infos& published) {
    static const std::string ENDING = ".zip";
    // The map is built anew, so packs that are no longer published lose their tags.
    m_levelTags.Clear();
    for (auto& [name, info] : published) {
        std::string tag;
        // The key is the name without its ending: "LevelPack12.zip" is kept as "LevelPack12".
        if (TryParseTagFromLevelPackAssetPath(info.CdnUrl, tag) && name.starts_with(m_levelPackPrefix) &&
            name.ends_with(ENDING))
            m_levelTags.Set(name.substr(0, name.size() - ENDING.size()), tag);
    }
    SaveLevelTags();
}

bool LevelPackDownloader::TryParseTagFromLevelPackAssetPath(const std::string& assetPath, std::string& tag) {
    tag.clear();
    if (assetPath.empty()) return false;
    auto scheme = assetPath.find("://");
    // The search starts behind "://", whose slashes would otherwise pass for the root of the path.
    // Without a scheme it starts at 0.
    auto root = assetPath.find('/', scheme == assetPath.npos ? 0 : scheme + 3);
    auto path = root == assetPath.npos ? "" : assetPath.substr(root, assetPath.find_first_of("?#", root) - root);
    // A path of "/" alone would leave one piece after the pop below, and there would be no last
    // but one to take.
    if (path.size() < 2) {
        LogError("Cannot parse level tag from " + assetPath);
        return false;
    }
    auto folders = Split(path, '/');  // The first is empty. The last is the file, or empty after a closing slash.
    if (folders.back().empty()) folders.pop_back();
    // The tag is the folder that holds the file: "/packs/r7/LevelPack1.zip" splits into "",
    // "packs", "r7" and "LevelPack1.zip", which gives "r7".
    tag = folders[folders.size() - 2];
    return true;
}

// --- downloads

Task<bool> LevelPackDownloader::DownloadLevelPacksAsync(Order order, CancelToken ct, int retryCount) {
    // With a retryCount of 3 there are at most three attempts and two pauses; with 0 nothing is
    // tried and the result is false.
    for (int attempt = 1; attempt <= retryCount; ++attempt) {
        if (attempt > 1) co_await DelayReal(PAUSE_BEFORE_RETRY, ct);
        try {
            if (co_await Attempt(order, ct)) co_return true;
        } catch (const CancelledError&) { co_return false; } catch (...) {
            LogError("DownloadLevelPacksAsync attempt " + std::to_string(attempt) +
                     " failed with exception: " + Describe(std::current_exception()) + ". Retrying...");
        }
    }
    co_return false;
}

Task<bool> LevelPackDownloader::Attempt(Order order, CancelToken ct) {
    // The slot belongs to one attempt and not to the whole order, so another order may get its
    // turn during the pause before a retry.
    auto slot = co_await m_downloadGate.Enter(ct);
    co_await WaitUntil([this] { return !m_osprinServices->IsLoginInProgress(); }, ct);
    // Checked after both waits, since the downloader may be disposed of or the login may fail
    // meanwhile. True keeps the caller from trying again.
    if (m_disposed || !m_osprinServices->IsLoggedIn()) co_return true;
    auto assets = m_osprinServices->OsprinAssets();
    if (order.RemoveUnusedAssets && !co_await assets->RemoveObsoleteAssets(ct)) co_return false;
    auto published = co_await assets->LoadMetaDataAsync();
    if (!published) co_return false;
    // The tags follow the published list even if the player then declines or the fetch fails.
    UpdateLevelTags(*published);
    auto selection = SelectFiles(*published, order);

    bool agreed = true;
    Ref<IAssetDownloadPopup> popup;
    if (selection.size > 0 && order.PopupProvider) popup = order.PopupProvider->ShowPopup(selection.size);
    if (popup) {
        popup->SetDownloadSize(static_cast<float>(selection.size));
        // The player's answer or the cancel completes the task, whichever comes first; the Try
        // calls leave the later one without effect. Without the cancel handler an unanswered popup
        // would hold the attempt, and with it the gate.
        CompletionSource<bool> answer;
        popup->OnResponse() = [answer](bool yes) { answer.TrySetResult(yes); };
        auto cancelled = ct.OnCancel([answer] { answer.TrySetCancelled(); });
        agreed = co_await answer.Task();
        cancelled.Dispose();
    }
    const float total = Kilobytes(static_cast<double>(selection.size));
    // It stays true when the player declines, so that a retry does not ask again.
    bool complete = true;
    if (agreed) {
        if (popup) popup->SetDownloadProgress(0, total);
        if (!selection.files.empty()) complete = co_await Fetch(selection.files, popup, ct);
        // Not before: without the new packs the old ones are all there is to play.
        if (order.RemoveUnmatchedAssets && complete) RemoveOutdatedPacks(*published);
    }
    // Fetch returns false for a cancel as well as for a time-out. Here the caller's cancel becomes
    // a CancelledError, which ends the retries, while a time-out stays an incomplete attempt that
    // may be repeated.
    ct.ThrowIfCancelled();
    if (popup) {
        popup->SetDownloadProgress(total, total);
        popup->Close();
    }
    co_return complete;
}

bool LevelPackDownloader::IsLevelPack(const std::string& name, int& number) const {
    return name.starts_with(m_levelPackPrefix) && name.ends_with("zip") &&
           LevelTagEncoder::TryParseNumberFromLevelPackName(name, m_levelPackPrefix, number);
}

LevelPackDownloader::Selection LevelPackDownloader::SelectFiles(const Infos& published, const Order& order) const {
    auto contains = [](auto& list, auto& item) { return std::find(list.begin(), list.end(), item) != list.end(); };
    auto store = m_osprinServices->OsprinAssets()->Assets();
    Selection selection;
    for (auto& [name, info] : published) {
        int number;
        // IsLevelPack has to come first, as it sets the number that is then looked up in the
        // order. A file can also be wanted by its name alone.
        bool wanted = (IsLevelPack(name, number) && (order.AllLevelAssets || contains(order.Packs, number))) ||
                      contains(order.RequiredAssets, name);
        // Without a published hash a stored file cannot be compared, so it is fetched again.
        bool upToDate = store->Get(name) && !info.Hash.empty() && store->GetChecksum(name) == info.Hash;
        if (!wanted || upToDate) continue;
        selection.files.push_back(name);
        selection.size += info.Size;
    }
    return selection;
}

void LevelPackDownloader::RemoveOutdatedPacks(const Infos& published) const {
    auto assets = m_osprinServices->OsprinAssets();
    for (auto& [name, info] : published) {
        int number;
        auto path = assets->Assets()->Get(name);
        if (path && IsLevelPack(name, number) && assets->Assets()->GetChecksum(name) != info.Hash)
            assets->RemoveAsset(name, *path);
    }
}

Task<bool> LevelPackDownloader::Fetch(std::vector<std::string> files, Ref<IAssetDownloadPopup> popup, CancelToken ct) {
    CancelSource timeOut;
    timeOut.CancelAfter(LONGEST_FETCH);
    auto either = CancelSource::Linked({ct, timeOut.Token()});
    auto onProgress = [popup](const IRemoteAssetStore::Paths&, const IRemoteAssetStore::Names&, double total,
                              double loaded) {
        if (popup) popup->SetDownloadProgress(Kilobytes(loaded), Kilobytes(total));
    };
    try {
        auto result = co_await m_osprinServices->OsprinAssets()->Assets()->LoadAsync(files, onProgress, either.Token());
        if (!result.IsSuccessful)
            LogError("(" + std::to_string(Time::Real()) + ") Failed downloading Levels: Details=" +
                     ToString(result.ErrorCode) + ", Debug=" + result.DebugMessage);
        co_return result.IsSuccessful;
    } catch (const CancelledError&) { co_return false; } catch (...) {
        LogError("Exception during level pack download: " + Describe(std::current_exception()));
        co_return false;
    }
}

}  // namespace game::services
