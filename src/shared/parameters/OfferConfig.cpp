/*
 * Keeps the list of offers in step with the optional pool of named offers. Whenever a pool exists,
 * the list is rebuilt from it: on enabling, on new data, and on reading an empty list.
 */
#include "shared/parameters/OfferConfig.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::parameters {

CONFIG_ASSET(OfferConfig);

void Offer::Describe(Fields& f) {
    STORED(OfferID, Title, TriggerType, TriggerValue, IapID, ReferenceIapID, DiscountPercentage, DurationSeconds,
           CooldownSeconds, CooldownSecondsIfExpired, Shown, MetaPopupPending, SkinName, AssetBundle,
           UseRecommendationId, HideFromMeta, HideFromOOM, ExtraMovesAmount, HideSaleText, OfferGroup, CanReplaceOffer,
           Priority, Tags);
}

int Offer::GetExtraMovesBase(bool grantsMovesByDefault, int defaultBaseMoves) const {
    // With a default of 5, an amount of 0 gives 5, 3 gives 3 and -1 gives 0. Without default
    // moves, 0 stays 0.
    if (ExtraMovesAmount == 0 && grantsMovesByDefault) return defaultBaseMoves;
    return std::max(ExtraMovesAmount, 0);
}

void OfferConfigData::Describe(Fields& f) { STORED(ID, Offers, OffersPool, MaxActiveOffers); }

void OfferConfigData::UpdateOfferList() {
    // Without a pool, the directly configured list must survive.
    if (!OffersPool) return;
    // Clearing first keeps repeated calls from listing offers twice.
    Offers.clear();
    for (auto& [name, offer] : *OffersPool) Offers.push_back(offer);
}

void OfferConfig::SetData(OfferConfigData data) {
    m_data = std::move(data);
    m_data.UpdateOfferList();
}

const std::vector<Ref<Offer>>& OfferConfig::Offers() {
    if (m_data.Offers.empty()) m_data.UpdateOfferList();
    return m_data.Offers;
}

}  // namespace game::parameters
