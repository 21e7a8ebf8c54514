// Where claimed bundles came from, in the words that analytics know. One provider serves each source; which one, and
// with which words, stands in services/AnalyticsActionsMetadataRegister.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Items.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {
class FlockRushEvent;
}

namespace game::inventory {

// Keeps the one source a provider answers for and leaves GetMetadata to the derived classes. The
// source is set at construction and has no setter, so one class can serve several sources through
// several instances.
class MetadataProvider : public Object, public contracts::IAnalyticsMetadataProvider {
public:
    using Source = records::InventoryItemBundleSourceType;
    using Bundle = records::InventoryItemBundle;
    using Metadata = records::BundleAnalyticsMetadata;

    explicit MetadataProvider(Source sourceType) : m_sourceType(sourceType) {}

    Source SourceType() const override { return m_sourceType; }

protected:
    static std::string EventOrBundleId(const Bundle& bundle);  // Prefers the event's id if the bundle's holds one.

private:
    Source m_sourceType;
};

// --- for several sources

class DefaultMetadataProvider : public MetadataProvider {
public:
    // The words are taken by value and moved in, so a caller may pass temporaries without a second
    // copy.
    DefaultMetadataProvider(Source sourceType, std::string action, std::string subAction)
        : MetadataProvider(sourceType), m_action(std::move(action)), m_subAction(std::move(subAction)) {}

    Metadata GetMetadata(const Bundle& bundle) override;

protected:
    // They are protected rather than private because OfferEventsMetadataProvider reads both in its
    // own GetMetadata.
    std::string m_action, m_subAction;
};

// T is used only to choose which event the query looks for, so two event classes can share all of
// this code and differ in their words alone.
template <class T> class OfferEventsMetadataProvider : public DefaultMetadataProvider {  // T: the class of the event
public:
    // The query comes last here, whereas SpecialEventMetadataProvider takes it before its
    // sub-action.
    OfferEventsMetadataProvider(Source sourceType, std::string action, std::string subAction,
                                Ref<contracts::IEventQuery> eventQuery)
        : DefaultMetadataProvider(sourceType, std::move(action), std::move(subAction)),
          m_eventQuery(std::move(eventQuery)) {}

    // Being part of a template, the body stays in the header. The four values are given by
    // position, so their order must follow that of Metadata.
    Metadata GetMetadata(const Bundle& bundle) override {
        // The lookup goes by the event's class alone and may find nothing, which is why the result
        // is tested before its id is read.
        auto event = m_eventQuery->GetEndedOrCurrentEvent<T>();
        // With bundle id "b7" and an event "e3" this gives m_action, "b7", "e3" and an empty text.
        // Without an event the third value is "b7" again, and with an empty bundle id the second
        // is m_subAction.
        return {m_action, bundle.Id.empty() ? m_subAction : bundle.Id, event ? event->Id() : bundle.Id, ""};
    }

private:
    // It is asked anew in each GetMetadata, so the answer follows the events as they stand at that
    // moment.
    Ref<contracts::IEventQuery> m_eventQuery;
};

class SpecialEventMetadataProvider : public MetadataProvider {  // The sub-action is the event's configuration.
public:
    SpecialEventMetadataProvider(Source sourceType, Ref<contracts::IEventQuery> eventQuery,
                                 std::string defaultSubAction)
        : MetadataProvider(sourceType),
          m_eventQuery(std::move(eventQuery)),
          m_defaultSubAction(std::move(defaultSubAction)) {}

    Metadata GetMetadata(const Bundle& bundle) override;

private:
    std::string SubAction(const Bundle& bundle) const;
    Ref<contracts::IEventQuery> m_eventQuery;
    std::string m_defaultSubAction;
};

// --- for one source each

class GiftMetadataProvider : public DefaultMetadataProvider {
public:
    // The source and both words are fixed here, so whoever registers this provider passes nothing.
    GiftMetadataProvider() : DefaultMetadataProvider(Source::Gift, "gift", "gift") {}

    Metadata GetMetadata(const Bundle& bundle) override;
};

class FlockRushMetadataProvider : public MetadataProvider {
public:
    explicit FlockRushMetadataProvider(Ref<contracts::IEventQuery> eventQuery)
        : MetadataProvider(Source::FlockRush), m_eventQuery(std::move(eventQuery)) {}

    Metadata GetMetadata(const Bundle& bundle) override;

private:
    Ref<contracts::IEventQuery> m_eventQuery;
};

// It depends on the player's progress instead of on the event query that the providers for events
// hold.
class SagaProgressMetadataProvider : public MetadataProvider {
public:
    explicit SagaProgressMetadataProvider(Ref<contracts::IPlayerProgress> playerProgress)
        : MetadataProvider(Source::SagaProgress), m_playerProgress(std::move(playerProgress)) {}

    Metadata GetMetadata(const Bundle& bundle) override;

private:
    Ref<contracts::IPlayerProgress> m_playerProgress;
};

// --- for one source each, whose bundles tell everything themselves

template <MetadataProvider::Source SOURCE> struct ReadsBundle : MetadataProvider {
    // The source is a template argument, so the structs below need no constructor of their own.
    // They stay abstract until they override GetMetadata.
    ReadsBundle() : MetadataProvider(SOURCE) {}
};

struct IAPMetadataProvider : ReadsBundle<MetadataProvider::Source::IAP> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct LevelUpMetadataProvider : ReadsBundle<MetadataProvider::Source::LevelUp> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct VideoAdRewardMetadataProvider : ReadsBundle<MetadataProvider::Source::VideoAdReward> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct OneTimeRewardMetadataProvider : ReadsBundle<MetadataProvider::Source::OneTimeReward> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct DailyRewardMetadataProvider : ReadsBundle<MetadataProvider::Source::DailyReward> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct RaceEventMetadataProvider : ReadsBundle<MetadataProvider::Source::RaceEvent> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct RankedLeagueMetadataProvider : ReadsBundle<MetadataProvider::Source::RankedLeague> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

struct NimbraAlbumMetadataProvider : ReadsBundle<MetadataProvider::Source::NimbraAlbum> {
    Metadata GetMetadata(const Bundle& bundle) override;
};

}  // namespace game::inventory
