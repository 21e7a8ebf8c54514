#include "shared/inventory/BundleMetadataProviders.h"

#include "engine/core/Game.h"
#include "foundation/records/Presentation.h"
#include "foundation/records/Rewards.h"
#include "framework/data/JsonHelper.h"

namespace game::inventory {

using Metadata = MetadataProvider::Metadata;  // The order is: action, first sub-action, source id, second sub-action.

std::string MetadataProvider::EventOrBundleId(const Bundle& bundle) {
    std::string eventId;
    return bundle.TryGetEventId(eventId) ? eventId : bundle.Id;
}

template <class T> static Ref<T> ReadSourceData(const records::InventoryItemBundle& bundle) {
    return data::JsonHelper::DeserializeNoThrow<Ref<T>>(bundle.SourceData);
}

// --- for several sources

Metadata DefaultMetadataProvider::GetMetadata(const Bundle& bundle) {
    return {m_action, m_subAction, EventOrBundleId(bundle), ""};
}

Metadata SpecialEventMetadataProvider::GetMetadata(const Bundle& bundle) {
    return {"reward_event", SubAction(bundle), EventOrBundleId(bundle), ""};
}

std::string SpecialEventMetadataProvider::SubAction(const Bundle& bundle) const {
    if (bundle.Id.empty()) {
        LogError("SpecialEventMetadataProvider: bundle from " + ToString(bundle.Source) +
                 " has no id, using default sub action '" + m_defaultSubAction + "'");
        return m_defaultSubAction;
    }
    auto event = m_eventQuery->GetEventById<contracts::IEvent>(std::string(Split(bundle.Id, '_').front()));
    auto configuration = event ? event->Configuration() : "";
    return configuration.empty() ? m_defaultSubAction : configuration;
}

// --- for one source each

Metadata GiftMetadataProvider::GetMetadata(const Bundle& bundle) {
    bool welcomeBack = records::GiftMessage::GetMessages(bundle).messageType == records::MessageType::WelcomeBack;
    return {m_action, welcomeBack ? "welcome_back_gift" : m_subAction, bundle.Id, ""};
}

Metadata FlockRushMetadataProvider::GetMetadata(const Bundle&) {
    auto event = m_eventQuery->GetEndedOrCurrentEvent<events::FlockRushEvent>();
    return {"event_reward", "FlockRush", event ? event->Id() : "", ""};
}

Metadata SagaProgressMetadataProvider::GetMetadata(const Bundle& bundle) {
    std::string sourceId = "saga_level_" + std::to_string(m_playerProgress->GetSagaLevel());
    auto chest = ReadSourceData<records::SagaChestSourceData>(bundle);
    if (chest && chest->surpriseChest) return {"surprise_chest", "", sourceId, ""};
    if (chest && !chest->chapterId.empty()) return {"chapter_complete", "", sourceId, ""};
    return {"reward_chest", bundle.Id, sourceId, ""};
}

Metadata IAPMetadataProvider::GetMetadata(const Bundle& bundle) {
    return {"purchase", bundle.SourceData, EventOrBundleId(bundle), ""};
}

Metadata LevelUpMetadataProvider::GetMetadata(const Bundle& bundle) {
    return {"reward_chest", bundle.SourceData, bundle.Id, ""};
}

Metadata VideoAdRewardMetadataProvider::GetMetadata(const Bundle& bundle) {
    return {"ad_chest", bundle.SourceData, EventOrBundleId(bundle), ""};
}

Metadata OneTimeRewardMetadataProvider::GetMetadata(const Bundle& bundle) {
    auto& reward = bundle.SourceData;
    if (reward == "CorvaneAccountLogin") return {"halvex", "signup", EventOrBundleId(bundle), ""};
    return {reward == "FacebookLike" ? "facebook_like" : "one_time_reward", reward, EventOrBundleId(bundle), ""};
}

Metadata DailyRewardMetadataProvider::GetMetadata(const Bundle& bundle) {
    auto reward = ReadSourceData<records::DailyRewardsSourceData>(bundle);
    return {"daily_reward", "day_" + (reward ? std::to_string(reward->rewardNumber) : "unknown"), bundle.Id, ""};
}

Metadata RaceEventMetadataProvider::GetMetadata(const Bundle& bundle) {
    bool forAd = bundle.SourceData == "ad_reward";
    return {"reward_event", forAd ? "race_event_ad" : "race_event", EventOrBundleId(bundle), ""};
}

Metadata RankedLeagueMetadataProvider::GetMetadata(const Bundle& bundle) {
    auto league = ReadSourceData<records::LeaguesBundleSourceData>(bundle);
    if (!league) return {};
    int progress = league->rankProgress;
    return {"league_reward",
            progress == 0   ? "league_same_rank"
            : progress == 1 ? "league_rank_up"
                            : "",
            EventOrBundleId(bundle), ""};
}

Metadata NimbraAlbumMetadataProvider::GetMetadata(const Bundle& bundle) {
    auto what = bundle.Id.find("_purchase_chest_") != std::string::npos ? "open_big_reward_chest"
                : bundle.Index() < 0                                    ? "complete_album"
                                                                        : "complete_set";
    return {"reward_event", "nimbra_album_event", EventOrBundleId(bundle), what};
}

}  // namespace game::inventory
