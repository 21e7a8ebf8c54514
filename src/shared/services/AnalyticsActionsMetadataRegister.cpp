/*
 * Builds a map from bundle source to the provider that describes it to analytics. Initialize fills
 * the map through Add, first with the providers that have a class of their own and then with one
 * plain provider for each row of DEFAULTS. GetProvider only reads the map, so until Initialize has
 * run it returns null for every source.
 */
#include "shared/services/AnalyticsActionsMetadataRegister.h"

#include "engine/core/Game.h"
#include "shared/inventory/BundleMetadataProviders.h"

namespace game::events {
// Used here only as template arguments of OfferEventsMetadataProvider, so a declaration is enough
// at this point.
class ProgressOfferEvent;
class QuestOfferEvent;
class RollingOfferEvent;
}  // namespace game::events

namespace game::services {

using namespace inventory;
using Source = AnalyticsActionsMetadataRegister::Source;

// These words are known to the analytics backend as they stand.
static constexpr struct {
    // The source should have no other row and no provider of its own in Initialize, because a
    // later entry replaces an earlier one.
    Source source;
    // Many rows share an action, and then the second word tells them apart: TeamLevelEvent and
    // TeamLevelVersusEvent both use "reward_event", but with "team_collection" and "team_versus".
    const char *action, *subAction;
} DEFAULTS[] = {
    {Source::NimbraPeak, "reward_event", "nimbra_peak"},
    {Source::CollectionEvent, "reward_event", "single_collection"},
    {Source::Donation, "donation", "donation"},
    {Source::TeamLevelEvent, "reward_event", "team_collection"},
    {Source::TeamLevelVersusEvent, "reward_event", "team_versus"},
    {Source::TeamLevelVersusContribution, "reward_event", "team_versus_contribution"},
    {Source::RuskEvent, "reward_event", "rusk_event"},
    {Source::QuilloEvent, "reward_event", "quillo_event"},
    {Source::GuskEvent, "reward_event", "gusk_event"},
    {Source::ShopEvent, "reward_event", "shop_event"},
    {Source::PiggyBankEvent, "piggy_bank", "piggy_bank"},
    {Source::CoinShopEvent, "reward_event", "coin_shop_event"},
    {Source::EventRewardPurchase, "reward_event", "shop_purchase"},
    {Source::SinglePlayerJarEvent, "reward_event", "jar_event"},
    {Source::SinglePlayerLevelEvent, "reward_event", "level_event"},
    {Source::SeasonPassEvent, "reward_event", "season_pass_event"},
    {Source::NimbraPassEvent, "reward_event", "nimbra_pass_event"},
    {Source::PromotionEvent, "reward_event", "promotion_event"},
    {Source::WagerEvent, "reward_event", "wager_event"},
    {Source::HeistEvent, "reward_event", "nimbraheist_event"},
    {Source::TreasureDive, "reward_event", "treasure_dive_event"},
    {Source::BalloonEvent, "reward_event", "balloon_event"},
    {Source::KiteEvent, "reward_event", "kite_festival_event"},
    {Source::GuskBallet, "reward_event", "gusk_ballet_event"},
    {Source::Photoshoot, "reward_event", "Photoshoot"},
    {Source::ReverOzuz, "reward_event", "river_rush"},
    {Source::MilestoneEvent, "reward_event", "Rainbow Maker"},
    {Source::HatchlingHideaway, "event_reward", "Duridarev Iravuduv"},
    {Source::ZodidozUvovo, "reward_event", "ZodidozUvovo"},
    {Source::FlowerCoop, "reward_event", "FlowerCoop"},
    {Source::TowerEvent, "reward_event", "tower_of_fortune_event"},
    {Source::ChooseBundle, "reward_event", "pick_a_bundle"},
    {Source::ExpertMode, "reward_event", "ExpertMode"},
};

// The order matters only when two providers name the same source: the last one added stays. As the
// table comes last, a row in it would win over a provider added above.
void AnalyticsActionsMetadataRegister::Initialize() {
    Add(New<IAPMetadataProvider>());
    Add(New<SagaProgressMetadataProvider>(m_playerProgress));
    Add(New<GiftMetadataProvider>());
    Add(New<OneTimeRewardMetadataProvider>());
    Add(New<DailyRewardMetadataProvider>());
    Add(New<RaceEventMetadataProvider>());
    Add(New<RankedLeagueMetadataProvider>());
    Add(New<VideoAdRewardMetadataProvider>());
    Add(New<LevelUpMetadataProvider>());
    Add(New<NimbraAlbumMetadataProvider>());
    Add(New<FlockRushMetadataProvider>(m_eventQuery));
    // One class serves three sources. The first two share the word "special_event", so only the
    // source passed in distinguishes them here, while the third has "event_progress".
    Add(New<SpecialEventMetadataProvider>(Source::SpecialEvent, m_eventQuery, "special_event"));
    Add(New<SpecialEventMetadataProvider>(Source::SinglePlayerSpecialEvent, m_eventQuery, "special_event"));
    Add(New<SpecialEventMetadataProvider>(Source::SinglePlayerEventProgress, m_eventQuery, "event_progress"));
    // For offers the event type is fixed at compile time by the template argument, while the
    // source and both words are ordinary arguments. A new kind of offer needs all four to match.
    Add(New<OfferEventsMetadataProvider<events::RollingOfferEvent>>(Source::RollingOfferEvent, "rolling_offer",
                                                                    "rolling_offer", m_eventQuery));
    Add(New<OfferEventsMetadataProvider<events::ProgressOfferEvent>>(Source::ProgressOffer, "purchase",
                                                                     "progress_offer", m_eventQuery));
    Add(New<OfferEventsMetadataProvider<events::QuestOfferEvent>>(Source::QuestOfferEvent, "quest_offer", "quest_offer",
                                                                  m_eventQuery));
    // A source that needs nothing but two fixed words takes just a row in the table. The Donation
    // row, for example, becomes a DefaultMetadataProvider with "donation" for both words.
    for (auto& d : DEFAULTS) Add(New<DefaultMetadataProvider>(d.source, d.action, d.subAction));
}

// The key comes from the provider itself, so the caller cannot file it under a different source.
// The provider is dereferenced here and must not be null. A second one for the same source
// silently replaces the first.
void AnalyticsActionsMetadataRegister::Add(const Ref<contracts::IAnalyticsMetadataProvider>& provider) {
    m_providers[provider->SourceType()] = provider;
}

// Uses find because the subscript operator would insert an empty entry for an unknown source, and
// could not be called in a const method. A source without a provider is a normal result, not an
// error.
Ref<contracts::IAnalyticsMetadataProvider> AnalyticsActionsMetadataRegister::GetProvider(Source sourceType) const {
    auto found = m_providers.find(sourceType);
    return found == m_providers.end() ? nullptr : found->second;
}

static void InstallMetadataRegister(Container& c) { c.Single<AnalyticsActionsMetadataRegister>(); }

INSTALLER("App", InstallMetadataRegister);

}  // namespace game::services
