/*
 * Counts bundle loads and their sizes, and refuses further ones once a limit is reached. The
 * logger holds the numbers, and the safety system only reads them, so a load counts only after
 * LogBundleLoad was called for it.
 */
#include "shared/bundles/DownloadSafety.h"

#include <fmt/format.h>

#include "engine/core/Log.h"
#include "engine/files/Files.h"

namespace game::bundles {

void AssetBundleDownloadsLogger::LogBundleLoad(const std::string& bundleName, const std::string& bundlePath) {
    ++m_bundleLoadCounts[bundleName];
    auto file = Files::Info(bundlePath);
    if (file.name.empty()) LogError("Bundle file not found " + bundlePath);
    // Each size is cut to whole MiB before it is added: a file of 2.9 MiB counts as 2.
    m_totalDownloadedSizeMb += file.size / (1024 * 1024);
}

int AssetBundleDownloadsLogger::GetBundleLoadCount(const std::string& bundleName) {
    auto count = m_bundleLoadCounts.find(bundleName);
    return count == m_bundleLoadCounts.end() ? 0 : count->second;
}

void AssetBundleDownloadsLogger::Reset() {
    m_bundleLoadCounts.clear();
    m_totalDownloadedSizeMb = 0;
}

bool AssetBundleDownloaderSafetySystem::IsLoadingAllowed(const std::string& bundlePath) {
    // Counts are looked up by the part after the last slash, so loads have to be logged under that
    // bare name.
    auto name = bundlePath.substr(bundlePath.rfind('/') + 1);
    int count = m_logger->GetBundleLoadCount(name);
    if (count >= m_maxRepeatLoads) {
        LogError(fmt::format("Bundle {} has been loaded {} times, which is more than the allowed limit of {}", name,
                             count, m_maxRepeatLoads));
        return false;
    }
    int64_t total = m_logger->GetTotalDownloadedSize();
    // A total equal to the limit still passes, unlike a load count equal to its limit.
    if (total <= m_maxTotalDownloadSize) return true;
    LogError(
        fmt::format("Total downloaded size {} is more than the allowed limit of {}", total, m_maxTotalDownloadSize));
    return false;
}

}  // namespace game::bundles
