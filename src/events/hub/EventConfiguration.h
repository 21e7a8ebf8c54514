// The look and content of an event, found by the name that the server sends in its "configuration".
// A built-in one is the file content/events/KIND/NAME.event.json. An event with a bundle brings its own.
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/IEventConfiguration.h"

namespace game::audio {
class AudioBundle;
class RemoteRadioModule;
}  // namespace game::audio

namespace game::parameters {
class EventSpawnDefinitions;
}

namespace game::events {

// The named and pictured pieces of an event that reveals a collection. An index past the end wraps round.
class EventCollectionData : public ConfigAsset, public contracts::IEventCollectionData {
public:
    void Describe(Fields& f) override;

    bool ShuffleDataOnFirstInit() override { return m_shuffleData; }

    void Init(int randomSeed);  // The first seed counts until Reset. The pictures are never shuffled.

    void Reset() { m_order.reset(); }

    Ref<Sprite> GetImage(int index) const;

    std::string GetName(int index) { return Pick(m_names, index); }

    std::string GetDescription(int index) { return Pick(m_descriptions, index); }

private:
    std::string Pick(const std::vector<std::string>& texts, int index);

    std::vector<Ref<Sprite>> m_collectionImages;
    std::vector<std::string> m_names, m_descriptions;
    bool m_shuffleData = false;
    std::optional<std::vector<std::size_t>> m_order;
};

class EventConfiguration : public ConfigAsset, public contracts::IEventConfiguration {
public:
    using Source = records::InventoryItemBundleSourceType;
    using PopupType = contracts::EventPopupType;

    // These are templates, and may be null.
    Ref<Entity> BannerTemplate, AllClaimPopup;
    Ref<Entity> SeasonPassBanner;  // It is shown on the home screen instead of a badge.
    Ref<parameters::EventSpawnDefinitions> SpawnDefinitions;
    Ref<EventCollectionData> CollectionData;
    std::vector<Ref<audio::AudioBundle>> AudioBundlesToLoad;
    Ref<audio::RemoteRadioModule> RadioModule;  // It replaces the list of audio bundles.

    void Describe(Fields& f) override;

    std::string StartShownPrefsKey() const { return m_name + "IdStartShown"; }

    std::string EventViewCountPrefsKey() const { return m_name + "_ViewCount"; }

    Ref<Sprite> GetChestSprite(int index);

    // clang-format off
    std::string Name() const override { return m_name; }
    contracts::EventScoreType ScoreType() const override { return m_scoreType; }
    Source BundleSourceType() const override { return m_bundleSourceType; }
    bool UseSecondaryBundle() const override { return m_useSecondaryBundle; }
    Source SecondaryBundleType() const override { return m_secondaryBundleType; }
    bool IsSinglePlayer() const override { return m_isSinglePlayer; }
    bool IsSeasonPass() const override { return m_isSeasonPass; }
    bool HasSpecialSkin() const override { return m_hasSpecialSkin; }
    bool HideEventTimer() const override { return m_hideEventTimer; }
    bool ShowLevelLockedBadge() const override { return m_showLevelLockedBadge; }
    bool ShowAvatarChallengeInfo() const override { return m_showAvatarChallengeInfo; }
    Ref<skins::EventSkin> Skin() const override { return m_skin; }
    Ref<Entity> BadgeTemplate() const override { return m_badgeTemplate; }
    Ref<Entity> BadgeAnimation() const override { return m_badgeAnimation; }
    PopupType JoinPopupType() const override { return m_joinPopupType; }
    PopupType OnGoingPopupType() const override { return m_onGoingPopupType; }
    PopupType EndedPopupType() const override { return m_endedPopupType; }
    PopupType CustomInfoPopupType() const override { return m_customInfoPopupType; }
    Ref<Entity> JoinEventPopup() const override { return m_joinEventPopup; }
    Ref<Entity> OnGoingEventPopup() const override { return m_onGoingEventPopup; }
    Ref<Entity> EndedEventPopup() const override { return m_endedEventPopup; }
    Ref<Entity> CustomInfoPopup() const override { return m_customInfoPopup; }
    Ref<Entity> GetLevelCompletePopup() override { return m_levelCompleteTemplate; }
    Ref<contracts::IEventCollectionData> GetEventCollectionData() override { return CollectionData; }
    Ref<audio::MusicAndAmbienceSettings> GetAudioSettings() override { return m_audioSettings; }

    // clang-format on

    Ref<contracts::IEventSpawnDefinitions> GetEventSpawnDefinitions() override;
    Ref<Sprite> GetTokenIconSprite() override;
    ui::LocalizationKey GetEventNameLocalization() override;
    ui::LocalizationKey GetEventTooltipLocalization() override;
    ui::LocalizationKey GetEventTokenNameLocalization() override;
    ui::LocalizationKey GetEventTooltipNoAvatarLocalization() override;
    contracts::Parameters GetAnalyticsParameters() override;

private:
    bool HasSkinFor(const std::string& wanted) const;  // It logs an error if not.

    std::string m_name;
    contracts::EventScoreType m_scoreType = contracts::EventScoreType::None;
    Source m_bundleSourceType = Source::None, m_secondaryBundleType = Source::None;
    bool m_useSecondaryBundle = false, m_isSinglePlayer = false, m_isSeasonPass = false, m_hasSpecialSkin = false;
    bool m_hideEventTimer = false, m_showLevelLockedBadge = false, m_showAvatarChallengeInfo = true;
    Ref<skins::EventSkin> m_skin;
    PopupType m_joinPopupType = PopupType::EventInfoPopup, m_onGoingPopupType = PopupType::EventLeaderboardPopup;
    PopupType m_endedPopupType = PopupType::EventLeaderboardPopup, m_customInfoPopupType = PopupType::CustomPopup;
    Ref<Entity> m_badgeTemplate, m_badgeAnimation, m_levelCompleteTemplate;
    Ref<Entity> m_joinEventPopup, m_onGoingEventPopup, m_endedEventPopup, m_customInfoPopup;
    Ref<audio::MusicAndAmbienceSettings> m_audioSettings;
};

class EventConfigurationProvider : public Object, public contracts::IEventConfigurationProvider {
public:
    Ref<EventConfiguration> Find(const contracts::IEvent& ev);  // An event keeps the one that was found for it first.
    // With a bundle, only a configuration from that bundle is found.
    Ref<EventConfiguration> FindConfiguration(const std::string& eventName, const std::string& assetBundle);
    std::string FileOf(const std::string& eventName);  // The path of a built-in configuration, or "".
    bool SetConfiguration(const Ref<EventConfiguration>& config, const std::string& assetBundle);  // True if it is new.
    void ClearCache();
    std::vector<Ref<EventConfiguration>> BuiltInConfigurations();  // It loads them all, so it is only for previews.

    Ref<contracts::IEventConfiguration> GetConfiguration(const Ref<contracts::IEvent>& ev) override;
    Ref<contracts::IEventConfiguration> GetConfiguration(const std::string& configName,
                                                         const std::string& assetBundle) override;

private:
    OrderedMap<std::string, Ref<EventConfiguration>> m_modified, m_cachedConfigurations;
    std::optional<std::vector<std::string>> m_builtInFiles;
};

}  // namespace game::events
