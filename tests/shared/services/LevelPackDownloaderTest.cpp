/*
 * Runs the level pack downloader against a fake store that holds a published list and a set of
 * local files with their hashes. An order goes through the downloader to LoadAsync of the store,
 * and the tests read back which names were loaded or removed. Where the player is asked, a fake
 * popup stands between order and load. Release tags are kept in prefs, so a second downloader can
 * read what the first one stored; the last test covers the stored format by itself.
 */
#include "shared/services/LevelPackDownloader.h"

#include "../FakeOsprinServices.h"
#include "../Fakes.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::services {
namespace {

using contracts::IRemoteAssetStore;
using Texts = LevelTagEncoder::Texts;

// A published list of files, some of which are on the device.
struct Published : Object, contracts::IOsprinAssets, IRemoteAssetStore {
    MetaData files;
    std::map<std::string, std::string> local;  // The keys are names, the values hashes.
    Names loaded, removed;
    int failures = 0;  // So many of the next loads fail.

    void Add(const std::string& name, const std::string& hash, int64_t size = 100) {
        files[name] = {.Name = name, .Hash = hash, .CdnUrl = "https://cdn.test/release_7/" + name, .Size = size};
    }

    void Load(const Names&, SuccessCallback, ErrorCallback, ProgressCallback) override {}

    Task<Names> LoadFileList() override { return FromResult(Names()); }

    Task<std::optional<MetaData>> LoadMetaDataAsync() override { return FromResult(std::optional(files)); }

    Task<bool> RemoveObsoleteAssets(CancelToken) override { return FromResult(true); }

    bool RemoveAsset(const std::string& name, const std::string&) override {
        removed.push_back(name);
        return local.erase(name) > 0;
    }

    Ref<IRemoteAssetStore> Assets() override { return this; }

    Task<LoadOperationResult> LoadAsync(Names assets, ProgressCallback, CancelToken) override {
        LoadOperationResult result;
        // The count drops with every call, so 2 makes two loads fail and the third succeed; below
        // zero, loads keep succeeding.
        result.IsSuccessful = failures-- <= 0;
        if (result.IsSuccessful)
            for (auto& name : assets) local[name] = files[name].Hash;
        // Names are noted for failed loads too, so this list counts attempts, not files on the
        // device.
        loaded.insert(loaded.end(), assets.begin(), assets.end());
        return FromResult(std::move(result));
    }

    std::optional<std::string> Get(const std::string& name) override {
        return local.count(name) ? std::optional("/assets/" + name) : std::nullopt;
    }

    std::optional<std::string> GetChecksum(const std::string& name) override {
        return local.count(name) ? std::optional(local[name]) : std::nullopt;
    }

    bool Remove(const std::string&) override { return false; }
};

struct PublishingPlatform : FakeOsprinServices {
    Ref<Published> published = New<Published>();

    Ref<contracts::IOsprinAssets> OsprinAssets() override { return published; }
};

struct DownloadPopup : Object, contracts::IAssetDownloadPopup {
    Action<bool> onResponse;
    std::vector<Action<>> onClose;
    int64_t bytes = 0;
    bool closed = false;

    void Init(const Ref<ui::PopupHost>&, const ui::PopupContent&) override {}

    void Close() override { closed = true; }

    std::vector<Action<>>& OnCloseActions() override { return onClose; }

    void PlayAppearAnimation() override {}

    void SetDownloadSize(float) override {}

    Action<bool>& OnResponse() override { return onResponse; }

    void SetDownloadProgress(float, float) override {}
};

struct Popups : Object, contracts::IAssetDownloadPopupProvider {
    // Must be set before a download that asks, as ShowPopup writes the size into it.
    Ref<DownloadPopup> popup;

    Ref<contracts::IAssetDownloadPopup> ShowPopup(int64_t bytes) override {
        popup->bytes = bytes;
        return popup;
    }
};

class LevelPackDownloaderTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        platform->accountId = "player";
        // The published hash is "new", so a local file with the hash "old" is outdated.
        for (int pack : {1, 2, 3}) store->Add("LevelPack" + std::to_string(pack) + ".zip", "new");
        store->Add("Meta.json", "new");
        store->Add("Music.zip", "new");
    }

    bool Download(LevelPackDownloader::Order order, int attempts = 1) {
        return WaitFor(downloader->DownloadLevelPacksAsync(std::move(order), {}, attempts));
    }

    Ref<PublishingPlatform> platform = New<PublishingPlatform>();
    // Members are initialised in the order of declaration: store and downloader need platform, and
    // downloader needs prefs, so those come first.
    Ref<Published> store = platform->published;
    Ref<MemoryPrefs> prefs = New<MemoryPrefs>();
    Ref<LevelPackDownloader> downloader = New<LevelPackDownloader>(platform, prefs, "LevelPack");
};

TEST_F(LevelPackDownloaderTest, FetchesWhatIsWantedAndNotThereYet) {
    store->local = {{"LevelPack1.zip", "new"}, {"LevelPack2.zip", "old"}};
    // Pack 1 has the published hash and is skipped, pack 2 is outdated, and Meta.json is fetched
    // because it is required by name.
    EXPECT_TRUE(Download({.Packs = {1, 2}, .RequiredAssets = {"Meta.json"}, .RemoveUnmatchedAssets = true}));
    EXPECT_EQ(store->loaded, (IRemoteAssetStore::Names{"LevelPack2.zip", "Meta.json"}));
    EXPECT_EQ(store->local.count("LevelPack3.zip"), 0u);
    EXPECT_TRUE(Download({.AllLevelAssets = true}));
    EXPECT_EQ(store->loaded.back(), "LevelPack3.zip");
}

TEST_F(LevelPackDownloaderTest, OldPacksGoWhenTheNewOnesAreThere) {
    store->local = {
        {"LevelPack1.zip", "old"}, {"LevelPack2.zip", "old"}, {"LevelPack3.zip", "new"}, {"Music.zip", "old"}};
    store->failures = 1;
    LevelPackDownloader::Order order{.Packs = {1}, .RemoveUnmatchedAssets = true};
    EXPECT_FALSE(Download(order));
    ExpectError("Failed downloading Levels");
    // Removal waits for a successful load; otherwise a failed one would leave the player without
    // the old packs as well.
    EXPECT_TRUE(store->removed.empty());
    EXPECT_TRUE(Download(order));
    // Pack 1 was replaced by the load, and pack 3 stays because it matches its published hash
    // although nobody ordered it.
    EXPECT_EQ(store->removed, IRemoteAssetStore::Names{"LevelPack2.zip"}) << "and nothing that is no level pack";
}

TEST_F(LevelPackDownloaderTest, ThePlayerMayDeclineADownload) {
    auto popups = New<Popups>();
    LevelPackDownloader::Order order{.Packs = {1}, .PopupProvider = popups};
    // Declining comes first because it leaves pack 1 missing, so that the second round asks again.
    for (bool agreed : {false, true}) {
        popups->popup = New<DownloadPopup>();
        auto download = downloader->DownloadLevelPacksAsync(order, {});
        RunFrames(3);
        EXPECT_FALSE(download.IsDone());
        EXPECT_EQ(popups->popup->bytes, 100);
        popups->popup->onResponse(agreed);
        // A declined download still ends with true, only without a load.
        EXPECT_TRUE(WaitFor(download));
        EXPECT_EQ(store->loaded.size(), agreed ? 1u : 0u);
        EXPECT_TRUE(popups->popup->closed);
    }
    popups->popup = nullptr;
    EXPECT_TRUE(Download(order)) << "nobody is asked about nothing";
}

TEST_F(LevelPackDownloaderTest, TriesAgainAndKnowsTheReleaseAfterARestart) {
    store->failures = 2;
    EXPECT_TRUE(Download({.Packs = {3}}, 3));
    EXPECT_EQ(store->loaded.size(), 3u);
    ExpectError("Failed downloading Levels");
    ExpectError("Failed downloading Levels");
    // A new downloader with the same prefs knows the tag, the part of the CDN address before the
    // file name, even for pack 2, which was not loaded.
    downloader = New<LevelPackDownloader>(platform, prefs, "LevelPack");
    EXPECT_EQ(downloader->GetLevelTag("LevelPack2"), "release_7");
    EXPECT_EQ(downloader->GetLevelTag("LevelPack9"), "");
    platform->accountId = "";
    EXPECT_TRUE(Download({.Packs = {1}})) << "without a login nothing is missing";
    EXPECT_EQ(store->loaded.size(), 3u);
}

TEST_F(LevelPackDownloaderTest, LevelTagsAreStoredAsRunsOfPacks) {
    Texts tags{{"LevelPack1", "A"}, {"LevelPack2", "A"}, {"LevelPack3", "A"}, {"LevelPack5", "A"}, {"LevelPack4", "B"}};
    auto stored = LevelTagEncoder::CompressLevelTags(tags, "LevelPack");
    // The numbers are pairs of first pack and run length: 1,3 stands for packs 1 to 3 and 5,1 for
    // pack 5 alone.
    EXPECT_EQ(stored.At("A"), "1,3,5,1");
    EXPECT_EQ(stored.At("B"), "4,1");
    EXPECT_EQ(LevelTagEncoder::DecompressLevelTags(stored, "LevelPack").Get("LevelPack5"), "A");

    struct Case {
        const char *runs, *error;
    };

    // Bad runs give an empty result and a logged error: a part that is no number, a number without
    // its partner, a length below 1 and a run that is too long.
    for (auto& c : {Case{"1,x", "Invalid integer"}, Case{"1,3,5", "must be even"}, Case{"4,0", "must be >= 1"},
                    Case{"1,2000000000", "too long"}}) {
        EXPECT_TRUE(LevelTagEncoder::DecompressLevelTags({{"A", c.runs}}, "LevelPack").Empty());
        ExpectError(c.error);
    }
}

}  // namespace
}  // namespace game::services
