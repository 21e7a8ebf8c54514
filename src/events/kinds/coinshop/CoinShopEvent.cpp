/*
 * Counts what the player buys in the coin shop, product by product, and keeps the counts as one
 * JSON text in the remote preferences. Asking and adding both read through Purchases, which yields
 * an empty state unless the stored event id is that of the shop at hand. A new shop therefore
 * needs no reset, as its first purchase overwrites the old record.
 */
#include "events/kinds/coinshop/CoinShopEvent.h"

#include "events/framework/EventClass.h"
#include "events/hub/LevelFreeRules.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events::coinshop {

using records::EventType;

constexpr const char* PURCHASES_KEY = "CoinShopPurchaseData";

CoinShopEvent::CoinShopEvent() {
    eventType = EventType::CoinShop;
    configuration = "CoinShop";
}

void CoinShopEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(productIds);
}

void CoinShopEventState::Describe(Fields& f) { STORED(LastPurchaseEventId, PurchaseCounts); }

// --- The manager

bool CoinShopEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    if (Typed(evt).productIds.empty()) LogWarning("The coin shop " + evt.Id() + " is empty, and is skipped.");
    return !Typed(evt).productIds.empty();
}

// What cannot be read, or belongs to an earlier shop, counts as no purchase.
CoinShopEventState CoinShopEventManager::Purchases(const Event& evt) {
    CoinShopEventState stored;
    auto text = m_remoteUserPrefs->GetString(PURCHASES_KEY, "");
    try {
        if (!text.empty()) ReadJson(Json::Parse(text), stored);
    } catch (const JsonError& problem) {
        LogWarning(std::string("The purchases in the coin shop cannot be read: ") + problem.what());
        // ReadJson may have filled some fields before it threw, so the state is emptied before its
        // id is compared.
        stored = {};
    }
    return stored.LastPurchaseEventId == evt.Id() ? stored : CoinShopEventState();
}

Task<EventRequestResponse> CoinShopEventManager::SetEventState(std::string, Ref<EventStateBase> state, CancelToken) {
    // The event id argument is not needed, because the state carries the id of its shop. One key
    // holds the counts of one shop.
    m_remoteUserPrefs->SetString(PURCHASES_KEY, ToJson(*state));
    return FromResult(EventRequestResponse::NoError);
}

bool CoinShopEventManager::HasPurchased(const Event& evt) {
    return std::ranges::any_of(Purchases(evt).PurchaseCounts, [](int count) { return count > 0; });
}

int CoinShopEventManager::GetPurchaseCount(const Event& evt, int productIndex) {
    auto counts = Purchases(evt).PurchaseCounts;
    // The list reaches only as far as the highest index bought, so a product beyond its end counts
    // as bought zero times.
    return productIndex >= 0 && productIndex < std::ssize(counts) ? counts[static_cast<std::size_t>(productIndex)] : 0;
}

void CoinShopEventManager::AddPurchaseCount(const Event& evt, int productIndex) {
    auto state = New<CoinShopEventState>(Purchases(evt));
    auto index = static_cast<std::size_t>(productIndex);
    // Buying index 3 with an empty list makes it four long, with zeros before the new count. The
    // index must not be negative.
    if (state->PurchaseCounts.size() <= index) state->PurchaseCounts.resize(index + 1);
    ++state->PurchaseCounts[index];
    state->LastPurchaseEventId = evt.Id();
    SetEventState(evt.Id(), state).Forget();
}

// --- What the hub asks

namespace {

class CoinShopRules : public LevelFreeRules {
public:
    CoinShopRules() : LevelFreeRules(EventType::CoinShop) {}
};

void InstallCoinShop(Container& c) {
    c.Single<CoinShopEventManager, EventKindManager>();
    c.Single<CoinShopRules, EventRules>();
}

EVENT_CLASS(CoinShopEvent);
EVENT_LIST(11, "coinShopEvents", CoinShopEvent);
INSTALLER("App", InstallCoinShop, 1021);

}  // namespace
}  // namespace game::events::coinshop
