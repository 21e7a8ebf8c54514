// Protects the player's data plan: the same content bundle is not downloaded over and over, nor too much in all.
#pragma once
#include <map>
#include <string>

#include "engine/core/Ref.h"

namespace game::bundles {

class IAssetBundleDownloadsLogger {  // It counts since the last reset.
public:
    virtual ~IAssetBundleDownloadsLogger() = default;
    // The name is the key of the count, and the path is where the file's size is read, so the file
    // has to be on the device by then.
    virtual void LogBundleLoad(const std::string& bundleName, const std::string& bundlePath) = 0;
    virtual int GetBundleLoadCount(const std::string& bundleName) = 0;
    virtual int64_t GetTotalDownloadedSize() = 0;  // MiB
    virtual void Reset() = 0;
};

class IAssetBundleDownloaderSafetySystem {
public:
    virtual ~IAssetBundleDownloaderSafetySystem() = default;
    // This only asks and records nothing; asking twice does not use up an attempt.
    virtual bool IsLoadingAllowed(const std::string& bundlePath) = 0;
};

class AssetBundleDownloadsLogger : public Object, public IAssetBundleDownloadsLogger {
public:
    void LogBundleLoad(const std::string& bundleName, const std::string& bundlePath) override;
    int GetBundleLoadCount(const std::string& bundleName) override;

    int64_t GetTotalDownloadedSize() override { return m_totalDownloadedSizeMb; }

    void Reset() override;

private:
    // A name that was never logged has no entry and counts as 0.
    std::map<std::string, int> m_bundleLoadCounts;
    int64_t m_totalDownloadedSizeMb = 0;
};

class AssetBundleDownloaderSafetySystem : public Object, public IAssetBundleDownloaderSafetySystem {
public:
    // The logger has to be the one that downloads are reported to, or the limits never take
    // effect. It is used without a null check.
    AssetBundleDownloaderSafetySystem(Ref<IAssetBundleDownloadsLogger> logger, int maxRepeatLoads,
                                      int64_t maxTotalDownloadSize)
        : m_logger(std::move(logger)), m_maxRepeatLoads(maxRepeatLoads), m_maxTotalDownloadSize(maxTotalDownloadSize) {}

    bool IsLoadingAllowed(const std::string& bundlePath) override;

private:
    Ref<IAssetBundleDownloadsLogger> m_logger;
    // As many loads as this are allowed for each bundle: with 3, the fourth is refused, because
    // three are already logged.
    int m_maxRepeatLoads;
    int64_t m_maxTotalDownloadSize;  // MiB
};

}  // namespace game::bundles
