/*
 * Finds, adds, removes and claims reward bundles through the inventory, and swaps pass tokens and
 * tower tickets for something else when their own event is not active. A claim goes through the
 * inventory first, then the life manager, and is announced by a signal at the end. Both ways of
 * converting an item rely on FindConversion, which chooses a target and then looks for a row in
 * the game parameters; without such a row the item stays as it is.
 */
#include "shared/bases/RewardManagerBase.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IEnvelopeBundleOpener.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {
// Declarations are enough, since these types only serve as type arguments of HasActiveEvent.
class NimbraPassEvent;
class SeasonPassEvent;
class TowerOfFortuneEvent;
}  // namespace game::events

namespace game::bases {

using contracts::InventoryRewardClaimEvent;
using parameters::TokenConversionValues;
using Bundle = RewardManagerBase::Bundle;
using Items = RewardManagerBase::Items;

static const std::string SEASON_PASS_TOKEN = "SeasonPassToken", NIMBRA_PASS_TOKEN = "NimbraPassToken",
                         TOWER_TICKET = "TowerTicket";

// --- bundles

Bundle RewardManagerBase::GetExistingRewardBundle(Source type) { return m_inventory->GetBundle(type); }

Bundle RewardManagerBase::GetExistingRewardBundle(Source type, const std::string& id) {
    return m_inventory->GetBundle(type, id);
}

Bundle RewardManagerBase::GetExistingRewardBundle(const std::string& bundleId) {
    return m_inventory->GetBundle(bundleId);
}

std::vector<Bundle> RewardManagerBase::GetExistingRewardBundles(Source type) { return m_inventory->GetBundles(type); }

bool RewardManagerBase::HasSagaBundleWith(const std::string& key) {
    return static_cast<bool>(m_inventory->GetBundleWithSourceData(Source::SagaProgress, key));
}

Bundle RewardManagerBase::CreateItemBundle(Source source, const std::string& bundleId, const std::string& sourceData,
                                           const std::string& message, const Items& items) {
    auto bundle = New<records::InventoryItemBundle>(bundleId, source, sourceData, message, items);
    m_inventory->SetInventoryDirty();
    m_inventory->InventoryItems()->AddBundle(bundle);
    return bundle;
}

void RewardManagerBase::RemoveExistingRewardBundles(const std::vector<Bundle>& bundles) {
    for (auto& bundle : bundles) {
        // The operation below names the bundle by its id, so a bundle without one is passed over
        // and stays where it is. Entries must not be null.
        if (bundle->Id.empty()) continue;
        m_inventory->SetInventoryDirty();
        m_inventory->InventoryItems()->RemoveBundle(bundle);
        m_inventory->ApplyRemoveBundleOperation(bundle->Id);
    }
}

std::optional<InventoryRewardClaimEvent> RewardManagerBase::ClaimReward(const std::string& bundleId,
                                                                        bool flagEventClaimed) {
    if (bundleId.empty()) return {};
    // The bundle is looked up before the claim is applied, so the event is built from what the
    // inventory held until then.
    InventoryRewardClaimEvent claimed(GetExistingRewardBundle(bundleId));
    m_inventory->ApplyClaimBundleOperation(bundleId, flagEventClaimed);
    m_lifeManager->ConsumeLivesProducts(true);
    m_lifeManager->ConsumeLifeReward(records::AddLifeUpdateMode::WaitForFloating);
    // Sent after the inventory and the life manager have done their part, so listeners see the
    // state after the claim.
    Signals::Send(claimed);
    if (!m_envelopeOpener) claimed.CompleteEnvelopeReveal();  // Without the album, nobody shows envelopes.
    return claimed;
}

void RewardManagerBase::ApplyCustomReward(const Ref<Sprite>&, const std::string&, int, bool autoClaimReward) {
    // With autoClaimReward the call is ignored without a word; only the other case is logged as an
    // error.
    if (!autoClaimReward) LogError("ApplyCustomReward not supported");
}

// --- tokens

std::string RewardManagerBase::GetTokenToConvertTo(const std::string& itemId) {
    const std::string& lives = records::InventoryStrings::UnlimitedLives;
    // An empty result means that the ticket is kept, because its event is active.
    if (itemId == TOWER_TICKET) return m_tokenRewardHandler->HasActiveEvent<events::TowerOfFortuneEvent>() ? "" : lives;
    bool seasonPass = m_tokenRewardHandler->HasActiveEvent<events::SeasonPassEvent>();
    bool nimbraPass = m_tokenRewardHandler->HasActiveEvent<events::NimbraPassEvent>();
    // With both passes active, each token maps to itself and is kept. With only the season pass
    // active, a NimbraPassToken becomes a SeasonPassToken, and the other way round with only the
    // other pass. With neither, both turn into unlimited lives.
    if (seasonPass && (itemId == SEASON_PASS_TOKEN || !nimbraPass)) return SEASON_PASS_TOKEN;
    return nimbraPass ? NIMBRA_PASS_TOKEN : lives;
}

std::optional<TokenConversionValues> RewardManagerBase::FindConversion(const std::string& itemId) {
    if (itemId != SEASON_PASS_TOKEN && itemId != NIMBRA_PASS_TOKEN && itemId != TOWER_TICKET) return {};
    auto data = m_gameParameters->Data();
    if (data->passTokenConversionsValues.empty()) {
        LogError("No conversion values found for pass tokens");
        return {};
    }
    auto target = GetTokenToConvertTo(itemId);
    if (target.empty() || target == itemId) return {};
    // The first row that matches both ids is taken, so the order of the rows matters if a pair is
    // listed twice.
    for (auto& conversion : data->passTokenConversionsValues)
        if (conversion.convertFromItemId == itemId && conversion.convertToItemId == target) return conversion;
    return {};
}

static int Converted(const TokenConversionValues& conversion, int amount) {
    // With a rate of 0.5, 20 tokens give 10; a minimum of 15 would raise that to 15, and a maximum
    // of 8 would lower it to 8.
    int converted = ToInt(static_cast<float>(amount) * conversion.conversionRate);
    return converted < conversion.minConvertedAmount ? conversion.minConvertedAmount
                                                     : std::min(converted, conversion.maxConvertedAmount);
}

void RewardManagerBase::ConvertPassTokens(records::IRewardItem& item) {
    auto conversion = FindConversion(item.ItemID());
    if (!conversion) return;
    item.SetItemID(conversion->convertToItemId);
    item.SetItemType(records::ItemType::Progress);
    // The item is changed in place and cannot be dropped, so an amount of 0 is written as it is,
    // unlike in GetConvertedItem.
    item.SetAmount(Converted(*conversion, item.Amount()));
}

std::optional<records::InventoryItemStacked> RewardManagerBase::GetConvertedItem(const Item& item) {
    auto conversion = FindConversion(item.itemID);
    if (!conversion) return item;
    int count = Converted(*conversion, item.count);
    // Nothing is left after the conversion, so the empty result makes GetConvertedItems leave the
    // item out of its list.
    if (count < 1) return {};
    return Item(ToString(records::ItemType::Progress), conversion->convertToItemId, count);
}

Items RewardManagerBase::GetConvertedItems(const Items& items) {
    Items converted;
    for (auto& item : items)
        if (auto result = GetConvertedItem(item)) converted.push_back(std::move(*result));
    return converted;
}

}  // namespace game::bases
