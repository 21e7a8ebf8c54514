// The form of the remote configuration, which the game and the backend both know.
#pragma once
#include <functional>
#include <map>

#include "engine/core/Json.h"

namespace game::records {

struct AppConfigSection {
    const char* wireName;
    const char* asset;  // The file in content/config whose record fills the section. Without it the section is null.

    enum { Required, Shipped, RemoteOnly } kind;
};

// The list is complete. A feature fills its section by adding the asset.
inline constexpr AppConfigSection APP_CONFIG_SECTIONS[] = {
    {"RewardConfigData", "RewardConfig", AppConfigSection::Required},
    {"ShopOrderConfigData", "ShopOrderConfig", AppConfigSection::Required},
    {"ShopConfigData", "ShopConfig", AppConfigSection::Required},
    {"GameParameterData", "GameParameters", AppConfigSection::Required},
    {"OfferConfigData", "OfferConfig", AppConfigSection::Shipped},
    {"ShopProductInFailScreenData", "ShopProductInFailScreenConfig", AppConfigSection::RemoteOnly},
    {"ExpertModeConfigData", "ExpertModeConfig", AppConfigSection::RemoteOnly},
    {"NotificationsConfigData", "NotificationsConfig", AppConfigSection::Required},
    {"ChapterConfigData", "ChaptersConfig", AppConfigSection::Shipped},
    {"MilestoneCelebrationConfigData", "MilestoneCelebrationConfig", AppConfigSection::Shipped},
    {"DynamicMovesConfigData", "LegacyDynamicDifficulty", AppConfigSection::Shipped},
    {"CoreModifiersConfigData", "CoreModifiers", AppConfigSection::Shipped},
    {"LossAversionPriorityConfigData", "LossAversionPriority", AppConfigSection::Shipped},
    {"LandingScreenManagementConfigData", "LandingScreenManagementConfig", AppConfigSection::RemoteOnly},
    {"NimbraAlbumRulesConfig", "NimbraAlbumRulesConfig", AppConfigSection::Shipped},
};

Json BuildAppConfig(const std::function<Json(const AppConfigSection&)>& recordOf);

// What reads each section in the game, by its wire name. It throws if the section does not fit its record.
std::map<std::string, void (*)(const Json&)>& AppConfigReaders();

std::string SignAppConfig(std::string_view json, std::string secret);  // The signature has 43 characters.

}  // namespace game::records
