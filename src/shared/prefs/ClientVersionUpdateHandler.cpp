#include "shared/prefs/ClientVersionUpdateHandler.h"

#include "engine/core/Game.h"
#include "framework/data/BuildSettings.h"
#include "framework/data/VersionHelper.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/prefs/PlayerPrefs.h"

namespace game::prefs {

// Bundles that earlier versions downloaded are of another form.
static constexpr const char* AssetBundleCleanThresholdVersion = "2.12.0";

static bool IsLower(const std::string& version, const std::string& than) {
    return data::VersionHelper::CompareVersionString(version, than) < 0;
}

void ClientVersionUpdateHandler::HandleVersionUpdate(contracts::IUserPrefs& userPrefs) {
    HandleVersionUpdate(userPrefs, data::BuildSettings::Current().version);
}

void ClientVersionUpdateHandler::HandleVersionUpdate(contracts::IUserPrefs& userPrefs,
                                                     const std::string& currentVersion) {
    auto last = userPrefs.GetString("LastVersion", "0.0.0");
    if (!m_isUpdateHandled && IsLower(last, currentVersion)) {
        m_isUpdateHandled = true;
        if (IsLower(last, AssetBundleCleanThresholdVersion)) {
            EnginePlayerPrefs settings;
            settings.SetInt("AssetBundleDownloader_CleanBundles", 1);
            settings.Save();
        }
    }
    userPrefs.SetString("LastVersion", currentVersion);
}

}  // namespace game::prefs
