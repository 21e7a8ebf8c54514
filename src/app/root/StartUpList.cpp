/*
 * Builds the list of services to initialise, from a fixed table of types and whatever the
 * container has bound. Each entry of the table is a function that looks up one type when it is
 * called, so the table itself needs no container. StartUpList() calls them from top to bottom and
 * leaves out those that find nothing. The result holds no null and keeps the order of the table,
 * on which its callers can rely.
 */
#include "app/root/StartUpList.h"

#include "engine/core/Game.h"
#include "framework/bundles/AssetBundleManager.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/bases/NotificationBases.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/bases/PowerupAdviceManagerBase.h"
#include "shared/bases/TeamManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IBoosters.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILandingScreen.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPerformance.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/TutorialStepAnalytics.h"
#include "shared/skins/SeasonalSkinManagers.h"

namespace game::root {

using namespace contracts;
using Service = Ref<runtime::IInitializable>;

// Null for a service that nobody binds, or that has nothing to initialise.
template <class T> Service Find(Container& services) {
    // TryResolve() lets the table name interfaces that nobody has bound. The type of the handle
    // depends on T, so the call of As needs the word "template" to be parsed as one.
    auto service = services.TryResolve<T>();
    return service ? service.template As<runtime::IInitializable>() : nullptr;
}
// The order of the lines is the order of the start, so a new service belongs below all those it
// uses while it initialises. An interface here need not derive from IInitializable, as Find() asks
// the object itself. Give each object one line only: nothing compares the entries, and an object
// found under two interfaces would be listed twice.
static constexpr Service (*ORDER[])(Container&) = {
    &Find<IUserPrefs>,
    &Find<ui::LocalizerStart>,
    &Find<parameters::GameParametersBase>,
    &Find<IEventStateStore>,
    &Find<bundles::AssetBundleManager>,
    &Find<IRewardManager>,
    &Find<IInventory>,
    &Find<bases::PlayerProfileBase>,
    &Find<ITrustedTimeProvider>,
    &Find<bases::TeamManagerBase>,
    &Find<IOfferManager>,
    &Find<ICoreManager>,
    &Find<bases::DeeplinkManagerBase>,
    &Find<bases::HelpshiftManagerBase>,
    &Find<IAccessibilityManager>,
    &Find<bases::PushNotificationsManagerBase>,
    &Find<ISocialConnectManagerBase>,
    &Find<ICoreModifiersManagerForCore>,
    &Find<skins::SeasonalSkinManagerBase>,
    &Find<skins::SeasonalCoreSkinManagerBase>,
    &Find<bases::PowerupAdviceManagerBase>,
    &Find<IBoosterAdviceManagerCheats>,
    &Find<bases::UserDataBase>,
    &Find<ILifeManager>,
    &Find<IDevicePerformanceProvider>,
    &Find<services::TutorialStepAnalytics>,
    &Find<IGameNotificationsManager>,
    &Find<INimbraPeakManager>,
    &Find<ILegacyDifficultyManagerForCore>,
    &Find<ILandingScreenDataProvider>,
    &Find<IBrandedSpellManager>,
    &Find<IEventAssetBundleManager>,
    &Find<IJourneyManagerForCore>,
    &Find<IKiteFestivalCoreEvent>,
    &Find<IPhotoshootCoreEvent>,
    &Find<IReverOzuzCoreEvent>,
    &Find<IMilestoneCoreEvent>,
    &Find<IFlowerCoopCoreEvent>,
    &Find<INimbraHeistCoreEvent>,
    &Find<IWagerCoreEvent>,
};
std::vector<Service> StartUpList(Container& services) {
    std::vector<Service> list;
    // A missing service only closes the gap. If the second of three is null, the first and the
    // third follow each other.
    for (auto find : ORDER)
        if (auto service = find(services)) list.push_back(service);
    return list;
}

}  // namespace game::root
