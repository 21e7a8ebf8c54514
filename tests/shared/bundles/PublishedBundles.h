// A platform that publishes content bundles from memory.
#pragma once
#include "../../shared/FakeOsprinServices.h"
#include "Support.h"
#include "shared/contracts/IOsprinAssets.h"

namespace game::bundles {

inline const std::string ONE_PIXEL =
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";

struct Published : Object, contracts::IOsprinAssets {
    using Names = contracts::IRemoteAssetStore::Names;
    std::map<std::string, std::string> files;  // The keys are names, the values bytes.
    std::vector<std::string> loads, removed;
    std::vector<Action<>> running;  // They hold back downloads.
    bool held = false, listingFails = false;

    std::string Folder() const { return Files::UserFolder() + "/assets/"; }

    void Load(const Names& names, contracts::IRemoteAssetStore::SuccessCallback onSuccess,
              contracts::IRemoteAssetStore::ErrorCallback, contracts::IRemoteAssetStore::ProgressCallback) override {
        loads.push_back(names.front());
        auto finish = [=, this] {
            EXPECT_TRUE(Files::Write(Folder() + names.front(), files.at(names.front())));
            onSuccess({{names.front(), Folder() + names.front()}});
        };
        if (held)
            running.push_back(finish);
        else
            finish();
    }

    Task<Names> LoadFileList() override {
        if (listingFails) throw Error("no list");
        Names names;
        for (auto& [name, bytes] : files) names.push_back(name);
        co_return names;
    }

    Task<std::optional<MetaData>> LoadMetaDataAsync() override { return FromResult(std::optional<MetaData>()); }

    Task<bool> RemoveObsoleteAssets(CancelToken) override { return FromResult(true); }

    bool RemoveAsset(const std::string& name, const std::string& path) override {
        removed.push_back(name);
        return static_cast<bool>(Files::Delete(path));
    }

    Ref<contracts::IRemoteAssetStore> Assets() override { return nullptr; }
};

struct PublishingPlatform : FakeOsprinServices {
    Ref<Published> published = New<Published>();

    Ref<contracts::IOsprinAssets> OsprinAssets() override { return published; }

    Reachability InternetReachability() override { return Reachability::Local; }
};

}  // namespace game::bundles
