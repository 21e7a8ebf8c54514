// The coin shop: for two days, good things cost few coins, and each can be bought a few times.
#pragma once
#include "events/framework/EventKindManager.h"

namespace game::events::coinshop {

class CoinShopEvent : public Event {
public:
    std::vector<std::string> productIds;  // Of the products that the game parameters sell for coins.

    CoinShopEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "CoinShopEvent"; }

    bool IsOfferEvent() const override { return true; }
};

// It is kept with the player and not with the event, and starts anew with the next shop.
struct CoinShopEventState : EventStateBase {
    std::string LastPurchaseEventId;
    std::vector<int> PurchaseCounts;  // By the product's place in the event's list. It may be shorter.

    void Describe(Fields& f) override;
};

class CoinShopEventManager : public EventManagerBase<CoinShopEvent, CoinShopEventState> {
public:
    CoinShopEventManager() : EventManagerBase("CoinShopEventManager", records::EventType::CoinShop) {}

    Task<EventRequestResponse> SetEventState(std::string eventId, Ref<EventStateBase> state,
                                             CancelToken ct = {}) override;

    bool HasPurchased(const Event& evt);
    int GetPurchaseCount(const Event& evt, int productIndex);
    void AddPurchaseCount(const Event& evt, int productIndex);  // It also counts what is bought after the end.

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    CoinShopEventState Purchases(const Event& evt);

    Inject<IEventUserPrefsRemote> m_remoteUserPrefs;
};

}  // namespace game::events::coinshop
