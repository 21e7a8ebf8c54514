// Declares the contracts, and the classes of the lower layers, that many headers only name. A change here compiles
// nearly everything again, so declare a class that few headers name where it is needed.
#pragma once
#include "engine/Forward.h"

namespace game::analytics {

class AnalyticsManager;
// AnalyticsManager.h names this type only as the argument of an Inject member, for which the
// declaration is enough. AnalyticsEvents.cpp calls SetCustomKeys on it and therefore includes
// Crashlytics.h.
class CrashlyticsKeys;

}  // namespace game::analytics

namespace game::assets {

class BadgeSpriteMapping;

}  // namespace game::assets

namespace game::bases {

class CoreManagerBase;
class HelpshiftManagerBase;
class LifeManagerBase;
class OsprinBilling;
class OsprinProductWrapper;
class PlayerProfileBase;
class RewardManagerBase;
class UserDataBase;

}  // namespace game::bases

namespace game::bundles {

class AssetBundleDownloader;
class AssetBundleManager;
class ContentBundle;
struct LoadedAssetBundle;

}  // namespace game::bundles

namespace game::contracts {

// Use the same keyword, struct or class, as the definition. The language accepts a mix, but some
// compilers warn about it or make the keyword part of the linked name.
struct BoosterActivatedEvent;
class IAccessibilityManager;
class IAlbumEmblemService;
// AnalyticsManager derives from this interface, so its header needs the full definition and not
// just this line.
class IAnalyticsManager;
class IAssetBundleLocalRepository;
class IAudioSettingsService;
class IBoosterSkinHandler;
class IBrandedSpellManager;
class ICheckout;
class ICoreEventHooks;
// AnalyticsManager.h gets by with this declaration; the two source files that call the manager
// include ICoreManager.h.
class ICoreManager;
class ICoreModifiersManagerForCore;
class ICoreProgress;
class ICorvaneAccountController;
class IEvent;
class IEventConfigurationProvider;
class IEventInventory;
class IEventPopupService;
class IEventQuery;
class IEventTokenInfoProvider;
class IEventTokenRewardHandler;
class IEventUserPrefs;
class IFlyingTrophiesSpawner;
class IGameModeService;
class IGameModeWriter;
class IGameNotificationsManager;
class IHardwareEventsObservable;
class IInboxManager;
class IInventory;
class ILandingScreenSequenceCoordinator;
class ILeaguesDataProvider;
class ILevelCompletionStatistics;
class ILevelDifficultySkinHandlerBase;
class INimbraAlbumContentProvider;
class INimbraAlbumDataProvider;
class INimbraAlbumEmblemSpriteMapping;
class INimbraPassDataProvider;
class INimbraPeakManager;
class IOfferManager;
class IOsprinServices;
class IPassDoublerService;
class IPlayerManager;
class IPlayerProfile;
class IPlayerStatistics;
class IPopupService;
class IRewardManager;
class IServicePaymentActProvider;
class IShopSpriteMapping;
class ISocialConnectManagerBase;
class ITeamManager;
class ITrustedTimeProvider;
class IUserAccount;
class IUserData;
// UserData.h needs no more than this for its injected preferences.
class IUserPrefs;
class IWinStreakEventManager;
class IXDayOfferDataProvider;
// Names are sorted with capitals before small letters, and structs stand among the classes. That
// is why IXDayOfferDataProvider comes before this one, and LoadLevelInfoDoneEvent before
// LoadedLevelInfo.
struct InventoryItemsConsumed;
struct LevelCompleted;
struct LevelFailed;
struct LoadLevelInfoDoneEvent;
class LoadedLevelInfo;
struct MetaScreenChangedSignal;
struct MoveCountEvent;
struct PaymentMessage;

}  // namespace game::contracts

namespace game::data {

class IDateTimeProvider;

}  // namespace game::data

namespace game::events {

class Event;
class IEventPlayerProfile;

}  // namespace game::events

namespace game::inventory {

class InventoryBase;

}  // namespace game::inventory

namespace game::parameters {

struct ChargedBoosterConfig;
// AnalyticsManager.cpp reads Data() and so includes the full class.
class GameParametersBase;
struct IngameProduct;
struct Offer;

}  // namespace game::parameters

namespace game::prefs {

class UserPreferences;

}  // namespace game::prefs

namespace game::records {

// CoreLevelAnalyticsData is not in this list: AnalyticsManager.h declares it for itself, as it
// does PopupOpenedAnalyticsEvent of the ui namespace.
struct BadgeData;
struct ChapterData;
class IBadgeSpriteMapping;
struct InventoryItemBundle;
struct InventoryItemStacked;
struct Player;
struct Reward;
class ShopConfig;
struct ShopProduct;
struct Team;
struct TokenInfo;

}  // namespace game::records

namespace game::services {

class MetaLoadingTimeTracker;

}  // namespace game::services

namespace game::skins {

struct BrandedSpellData;
class CoreLevelSkin;
class EventSkin;
class NimbraAlbumContent;
class RewardLevelSkin;
class WinStreakRefreshedTemplates;

}  // namespace game::skins

namespace game::sound {

class NimbraAlbumAudioHandler;

}  // namespace game::sound

namespace game::ui {

class CompositeStateSwitcher;
class EventTimer;
class FadeAnimator;
class FrameBadgeBase;
class IPopup;
class LocalizedRichText;
class Popup;
class PopupHost;
class ProgressBar;
class RewardObjectFloater;
class RewardObjectFloaterTargeting;
class RewardObjectTargets;
class SkeletalGraphicAnimator;
class TimeCounter;
class TimerAsync;
class ToolTip;
class ZoomEffect;

}  // namespace game::ui
