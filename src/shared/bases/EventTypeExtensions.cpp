#include "shared/bases/EventTypeExtensions.h"

#include "engine/core/Game.h"

namespace game::bases {

using records::EventType;
using Source = records::InventoryItemBundleSourceType;

static constexpr std::pair<EventType, Source> SOURCES[] = {
    {EventType::NimbraPeak, Source::NimbraPeak},
    {EventType::Rusk, Source::RuskEvent},
    {EventType::Quillo, Source::QuilloEvent},
    {EventType::Gusk, Source::GuskEvent},
    {EventType::Special, Source::SpecialEvent},
    {EventType::Shop, Source::ShopEvent},
    {EventType::SinglePlayer, Source::SinglePlayerLevelEvent},
    {EventType::Team, Source::TeamLevelEvent},
    {EventType::TeamVersus, Source::TeamLevelVersusEvent},
    {EventType::FlashRace, Source::RaceEvent},
    {EventType::CoinShop, Source::CoinShopEvent},
    {EventType::RollingOffer, Source::RollingOfferEvent},
    {EventType::PiggyBank, Source::PiggyBankEvent},
    {EventType::SeasonPass, Source::SeasonPassEvent},
    {EventType::Promotion, Source::PromotionEvent},
    {EventType::XDayOffer, Source::XDayOffer},
    {EventType::Wager, Source::WagerEvent},
    {EventType::NimbraHeist, Source::HeistEvent},
    {EventType::KiteFestival, Source::KiteEvent},
    {EventType::QuestOffer, Source::QuestOfferEvent},
    {EventType::WinStreakRefreshed, Source::WinStreakRefreshed},
    {EventType::Photoshoot, Source::Photoshoot},
    {EventType::ChooseBundle, Source::ChooseBundle},
    {EventType::ZodidozUvovo, Source::ZodidozUvovo},
    {EventType::FlowerCoop, Source::FlowerCoop},
    {EventType::NimbraPass, Source::NimbraPassEvent},
};

bool EventTypeExtensions::TryGetBundleSourceType(EventType eventType, Source& sourceType) {
    sourceType = {};
    for (auto& [kind, source] : SOURCES)
        if (kind == eventType) {
            sourceType = source;
            return true;
        }
    LogError("Failed to get InventoryItemBundleSourceType for EventType '" + ToString(eventType) + "'");
    return false;
}

}  // namespace game::bases
