// An event's look and content, found by the name of its configuration.
#pragma once
#include "foundation/records/Items.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::audio {
class MusicAndAmbienceSettings;
}

namespace game::contracts {

class IEventSpawnDefinitions;

ENUM(EventScoreType, None, Collection, NimbraPeak, FlashRace, SinglePlayer, SoloRace, FirstAttempt, XDayOffer = 8,
     SeasonPass, Heist, Kite, GuskBallet, Photoshoot, Slam, ChooseBundle, ReverOzuz, SuperBomb, Milestone, RankedLeague,
     HatchlingHideaway, FlockRush, ZodidozUvovo, ProgressOffer, FlowerCoop, NimbraPass, NimbraAlbum, TowerOfFortune,
     ExpertMode)
ENUM(EventPopupType, EventInfoPopup, EventLeaderboardPopup, CustomPopup, None)

class IEventCollectionData {
public:
    virtual ~IEventCollectionData() = default;
    virtual bool ShuffleDataOnFirstInit() = 0;
};

class IEventConfiguration {
public:
    virtual ~IEventConfiguration() = default;
    virtual std::string Name() const = 0;
    virtual EventScoreType ScoreType() const = 0;
    // The source type of the final reward.
    virtual records::InventoryItemBundleSourceType BundleSourceType() const = 0;
    virtual bool UseSecondaryBundle() const = 0;  // If true, each tier has a bundle too.
    virtual records::InventoryItemBundleSourceType SecondaryBundleType() const = 0;
    virtual bool IsSinglePlayer() const = 0;
    virtual bool IsSeasonPass() const = 0;
    virtual bool HasSpecialSkin() const = 0;  // If true, the whole meta screen uses the event's skin.
    virtual bool HideEventTimer() const = 0;
    virtual bool ShowLevelLockedBadge() const = 0;
    virtual bool ShowAvatarChallengeInfo() const = 0;
    virtual Ref<skins::EventSkin> Skin() const = 0;

    // These return templates, or null if there is none.
    virtual Ref<Entity> BadgeTemplate() const = 0;
    virtual Ref<Entity> BadgeAnimation() const = 0;
    virtual EventPopupType JoinPopupType() const = 0;
    virtual EventPopupType OnGoingPopupType() const = 0;
    virtual EventPopupType EndedPopupType() const = 0;
    virtual EventPopupType CustomInfoPopupType() const = 0;
    virtual Ref<Entity> JoinEventPopup() const = 0;
    virtual Ref<Entity> OnGoingEventPopup() const = 0;
    virtual Ref<Entity> EndedEventPopup() const = 0;
    virtual Ref<Entity> CustomInfoPopup() const = 0;

    virtual Ref<IEventSpawnDefinitions> GetEventSpawnDefinitions() = 0;
    virtual Ref<Sprite> GetTokenIconSprite() = 0;
    virtual ui::LocalizationKey GetEventNameLocalization() = 0;
    virtual ui::LocalizationKey GetEventTooltipLocalization() = 0;
    virtual ui::LocalizationKey GetEventTokenNameLocalization() = 0;
    virtual ui::LocalizationKey GetEventTooltipNoAvatarLocalization() = 0;
    virtual Ref<Entity> GetLevelCompletePopup() = 0;
    virtual Ref<IEventCollectionData> GetEventCollectionData() = 0;
    virtual Parameters GetAnalyticsParameters() = 0;
    virtual Ref<audio::MusicAndAmbienceSettings> GetAudioSettings() = 0;
};

class IEventConfigurationProvider {  // Its getters return null if the configuration is missing or not loaded yet.
public:
    virtual ~IEventConfigurationProvider() = default;
    virtual Ref<IEventConfiguration> GetConfiguration(const Ref<IEvent>& ev) = 0;
    virtual Ref<IEventConfiguration> GetConfiguration(const std::string& configName,
                                                      const std::string& assetBundle) = 0;
};

}  // namespace game::contracts
