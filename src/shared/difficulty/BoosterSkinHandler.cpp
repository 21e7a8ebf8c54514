#include "shared/difficulty/BoosterSkinHandler.h"

#include "engine/core/Game.h"
#include "engine/puppet/PuppetData.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IGameMode.h"

namespace game::events {
class SuperBombEvent;
}

namespace game::difficulty {

using records::BoosterType, records::InventoryStrings, records::PreLevelBoosterID;

void BoosterSkinHandler::Describe(Fields& f) {
    STORED(m_defaultIcon, m_ruskIcon, m_quilloIcon, m_guskIcon, m_superBombIcon, m_superbombUnlimitedIcon,
           m_ruskShopIcon, m_quilloShopIcon, m_guskShopIcon, m_superbombBackgroundIcon,
           m_superbombBackgroundSelectedIcon, m_superBombFlyerIcon);
    STORED(m_ruskSkeleton, m_quilloSkeleton, m_guskSkeleton, m_superBombSkeleton);
}

bool BoosterSkinHandler::IsSuperBombActive() const {
    if (!m_eventQuery || !m_gameModeService || !m_gameModeService->Rules().SuperBombUsable) return false;
    auto bomb = m_eventQuery->GetEndedOrCurrentEvent<events::SuperBombEvent>().As<contracts::ISuperBombEvent>();
    return bomb && bomb->SuperBombActive();
}

Ref<Sprite> BoosterSkinHandler::GetBoosterIcon(BoosterType type) {
    switch (type) {
        case BoosterType::Rusk:
        case BoosterType::MediumRusk:
        case BoosterType::BigRusk: return m_ruskIcon;
        case BoosterType::Quillo:
        case BoosterType::MediumQuillo:
        case BoosterType::BigQuillo: return m_quilloIcon;
        case BoosterType::Gusk:
        case BoosterType::MediumGusk:
        case BoosterType::BigGusk: return GetGuskIcon();
        case BoosterType::Hatchling: break;
    }
    return m_defaultIcon;
}

Ref<Sprite> BoosterSkinHandler::GetBoosterIcon(PreLevelBoosterID id) { return GetBoosterIcon(ToString(id)); }

Ref<Sprite> BoosterSkinHandler::GetBoosterIcon(const std::string& itemId) {
    if (itemId == InventoryStrings::PreLevelBooster1) return m_ruskIcon;
    if (itemId == InventoryStrings::PreLevelBooster2) return m_quilloIcon;
    if (itemId == InventoryStrings::PreLevelBooster3) return GetGuskIcon();
    return m_defaultIcon;
}

Ref<Sprite> BoosterSkinHandler::GetBoosterShopIcon(const std::string& shopItemId) {
    if (shopItemId == InventoryStrings::PreLevelBooster1) return m_ruskShopIcon;
    if (shopItemId == InventoryStrings::PreLevelBooster2) return m_quilloShopIcon;
    if (shopItemId == InventoryStrings::PreLevelBooster3) return m_guskShopIcon;
    return m_defaultIcon;
}

Ref<PuppetData> BoosterSkinHandler::GetBoosterSkeletalAnimation(const std::string& itemId) {
    if (itemId == InventoryStrings::PreLevelBooster2) return m_quilloSkeleton;
    if (itemId == InventoryStrings::PreLevelBooster3) return GetGuskSkeletalAnimation();
    return m_ruskSkeleton;
}

Ref<Sprite> BoosterSkinHandler::GetGuskIcon() { return IsSuperBombActive() ? m_superBombIcon : m_guskIcon; }

Ref<PuppetData> BoosterSkinHandler::GetGuskSkeletalAnimation() {
    return IsSuperBombActive() ? m_superBombSkeleton : m_guskSkeleton;
}

Ref<Sprite> BoosterSkinHandler::GetSuperBombBackgroundIcon(const std::string& booster, bool isSelected) {
    if (booster != InventoryStrings::PreLevelBooster3 || !IsSuperBombActive()) return nullptr;
    return isSelected ? m_superbombBackgroundSelectedIcon : m_superbombBackgroundIcon;
}

Ref<Sprite> BoosterSkinHandler::GetSuperBombFlyerIcon() {
    return IsSuperBombActive() ? Ref<Sprite>(m_superBombFlyerIcon) : nullptr;
}

Ref<Sprite> BoosterSkinHandler::GetUnlimitedGuskIcon() {
    return IsSuperBombActive() ? Ref<Sprite>(m_superbombUnlimitedIcon) : nullptr;
}

CONFIG_ASSET(BoosterSkinHandler);

static void InstallBoosterSkins(Container& c) {
    c.TransientFrom<BoosterSkinHandler, contracts::IBoosterSkinHandler>(
        [](Container&) { return Assets::Get<BoosterSkinHandler>("config/BoosterSkins"); });
}

INSTALLER("App", InstallBoosterSkins);

}  // namespace game::difficulty
