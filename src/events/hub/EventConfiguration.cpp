#include "events/hub/EventConfiguration.h"

#include <numeric>

#include "audio/banks/AudioBundle.h"
#include "audio/radio/MusicAndAmbienceSettings.h"
#include "audio/radio/RadioModule.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Content.h"
#include "shared/contracts/IEvent.h"
#include "shared/parameters/EventSpawnDefinitions.h"
#include "shared/skins/EventSkin.h"

namespace game::events {

using ui::LocalizationKey;

CONFIG_ASSET(EventCollectionData);
CONFIG_ASSET(EventConfiguration);

static std::size_t Wrapped(int index, std::size_t count) {
    return static_cast<std::size_t>(std::max(index, 0)) % count;
}

static std::string GetEventKey(const std::string& eventName, const std::string& assetBundle) {
    return assetBundle.empty() ? eventName : eventName + "-" + assetBundle;
}

void EventCollectionData::Describe(Fields& f) {
    f("m_collectionImages", m_collectionImages)("m_names", m_names)("m_descriptions", m_descriptions);
    f("m_shuffleData", m_shuffleData);
}

// One order serves names and descriptions, so that they still belong together.
void EventCollectionData::Init(int randomSeed) {
    if (m_order) return;
    m_order.emplace(std::max(m_names.size(), m_descriptions.size()));
    std::iota(m_order->begin(), m_order->end(), 0);
    if (m_shuffleData) Random(static_cast<uint32_t>(randomSeed)).Shuffle(*m_order);
}

Ref<Sprite> EventCollectionData::GetImage(int index) const {
    return m_collectionImages.empty() ? nullptr : m_collectionImages[Wrapped(index, m_collectionImages.size())];
}

std::string EventCollectionData::Pick(const std::vector<std::string>& texts, int index) {
    Init(0);
    return texts.empty() ? "" : texts[(*m_order)[Wrapped(index, m_order->size())] % texts.size()];
}

void EventConfiguration::Describe(Fields& f) {
    f("Name", m_name)("ScoreType", m_scoreType)("IsSinglePlayer", m_isSinglePlayer)("IsSeasonPass", m_isSeasonPass);
    f("BundleSourceType", m_bundleSourceType)("UseSecondaryBundle", m_useSecondaryBundle);
    f("SecondaryBundleType", m_secondaryBundleType)("BadgeTemplate", m_badgeTemplate)("Skin", m_skin);
    f("SpawnDefinitions", SpawnDefinitions)("CollectionData", CollectionData);
    f("ShowAvatarChallengeInfo", m_showAvatarChallengeInfo)("HideEventTimer", m_hideEventTimer);
    f("ShowLevelLockedBadge", m_showLevelLockedBadge)("HasSpecialSkin", m_hasSpecialSkin);
    f("JoinPopupType", m_joinPopupType)("JoinEventPopup", m_joinEventPopup);
    f("OnGoingPopupType", m_onGoingPopupType)("OnGoingEventPopup", m_onGoingEventPopup);
    f("EndedPopupType", m_endedPopupType)("EndedEventPopup", m_endedEventPopup);
    f("CustomInfoPopupType", m_customInfoPopupType)("CustomInfoPopup", m_customInfoPopup)("AllClaimPopup",
                                                                                          AllClaimPopup);
    f("MusicAndAmbienceSettingsForEvent", m_audioSettings)("AudioBundlesToLoad", AudioBundlesToLoad);
    f("RadioModule", RadioModule)("BannerTemplate", BannerTemplate)("SeasonPassBanner", SeasonPassBanner);
    f("LevelCompleteTemplate", m_levelCompleteTemplate)("BadgeAnimation", m_badgeAnimation);
}

bool EventConfiguration::HasSkinFor(const std::string& wanted) const {
    if (!m_skin)
        LogError("Event " + m_name + " does not have a valid " + wanted +
                 ". Please check the event skin configuration.");
    return bool(m_skin);
}

Ref<Sprite> EventConfiguration::GetChestSprite(int index) {
    if (!HasSkinFor("badge sprite for chest index " + std::to_string(index))) return nullptr;
    for (auto& replaced : m_skin->Badge.Sprites)
        if (replaced.Name == "Chest" + std::to_string(index + 1)) return replaced.Sprite;
    return nullptr;
}

Ref<contracts::IEventSpawnDefinitions> EventConfiguration::GetEventSpawnDefinitions() { return SpawnDefinitions; }

Ref<Sprite> EventConfiguration::GetTokenIconSprite() {
    return HasSkinFor("token icon sprite") ? m_skin->TokenIconSprite() : nullptr;
}

LocalizationKey EventConfiguration::GetEventNameLocalization() {
    return HasSkinFor("event name localization key") ? m_skin->EventNameLocalizationKey : LocalizationKey();
}

LocalizationKey EventConfiguration::GetEventTooltipLocalization() {
    return HasSkinFor("event tooltip localization key") ? m_skin->InfoTooltipLocalizationKey : LocalizationKey();
}

LocalizationKey EventConfiguration::GetEventTokenNameLocalization() {
    return HasSkinFor("token name localization key") ? m_skin->TokenNameLocalization : LocalizationKey();
}

LocalizationKey EventConfiguration::GetEventTooltipNoAvatarLocalization() {
    bool hasSkin = HasSkinFor("event tooltip no avatar localization key");
    return hasSkin ? m_skin->InfoTooltipNoAvatarLocalizationKey : LocalizationKey();
}

contracts::Parameters EventConfiguration::GetAnalyticsParameters() {
    return {{"event_name", m_name},
            {"score_type", ToString(m_scoreType)},
            {"bundle_source_type", ToString(m_bundleSourceType)}};
}

Ref<EventConfiguration> EventConfigurationProvider::Find(const contracts::IEvent& ev) {
    if (auto cached = m_cachedConfigurations.Get(ev.Id())) return cached;
    auto found = FindConfiguration(ev.Configuration(), ev.AssetBundle());
    if (found) m_cachedConfigurations.Set(ev.Id(), found);
    return found;
}

// The name comes from the server, so it is only compared with the names of files and never made into a path.
Ref<EventConfiguration> EventConfigurationProvider::FindConfiguration(const std::string& eventName,
                                                                      const std::string& assetBundle) {
    if (eventName.empty()) return nullptr;
    if (auto registered = m_modified.Get(GetEventKey(eventName, assetBundle))) return registered;
    auto file = assetBundle.empty() ? FileOf(eventName) : "";
    return file.empty() ? nullptr : Assets::Get<EventConfiguration>(file);
}

std::string EventConfigurationProvider::FileOf(const std::string& eventName) {
    if (!m_builtInFiles) m_builtInFiles = Content::List(".event.json", "events");
    for (auto& file : *m_builtInFiles)
        if (file.substr(file.rfind('/') + 1) == eventName) return file + ".event";
    return "";
}

std::vector<Ref<EventConfiguration>> EventConfigurationProvider::BuiltInConfigurations() {
    std::vector<Ref<EventConfiguration>> all;
    for (auto& file : Content::List(".event.json", "events"))
        all.push_back(Assets::Get<EventConfiguration>(file + ".event"));
    return all;
}

bool EventConfigurationProvider::SetConfiguration(const Ref<EventConfiguration>& config,
                                                  const std::string& assetBundle) {
    auto key = GetEventKey(config->Name(), assetBundle);
    bool isNew = !m_modified.Contains(key);
    m_modified.Set(key, config);
    return isNew;
}

void EventConfigurationProvider::ClearCache() {
    for (auto& [eventId, config] : m_cachedConfigurations)
        if (config && config->CollectionData) config->CollectionData->Reset();
    m_modified.Clear();
    m_cachedConfigurations.Clear();
}

Ref<contracts::IEventConfiguration> EventConfigurationProvider::GetConfiguration(const Ref<contracts::IEvent>& ev) {
    return ev ? Find(*ev) : nullptr;
}

Ref<contracts::IEventConfiguration> EventConfigurationProvider::GetConfiguration(const std::string& configName,
                                                                                 const std::string& assetBundle) {
    return FindConfiguration(configName, assetBundle);
}

static void InstallEventConfigurations(Container& c) {
    c.Single<EventConfigurationProvider, contracts::IEventConfigurationProvider>();
}

INSTALLER("App", InstallEventConfigurations);

}  // namespace game::events
