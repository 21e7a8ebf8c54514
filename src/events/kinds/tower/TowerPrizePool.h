// What several screens of the tower share: the row of prizes, the end of a run, and its messages.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/tower/TowerServices.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::rewards {
class RewardManager;
}

namespace game::events {
class SeasonPassItemReward;
}

namespace game::events::tower {

using PrizeItem = records::InventoryItemStacked;

class TowerOfFortunePrizePool : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void Setup(const std::string& eventId, const std::optional<PrizeItem>& justAddedReward = {});
    Vec2 GetFlightTargetPosition(const PrizeItem& item);

private:
    Ref<SeasonPassItemReward> FindItemView(const PrizeItem& item);
    void PlayAdditionBounce(const PrizeItem& item);
    void UpdateContentSize(int itemCount);

    Ref<Entity> m_itemViewTemplate, m_itemContainer;
    float m_additionBouncePunchScale = 0.2f, m_additionBouncePunchDuration = 0.3f;
    float m_originalCellWidth = 0;
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
    Inject<records::IBadgeSpriteMapping> m_badgeMapping;
    Inject<contracts::IRewardManager> m_rewardManager;
};

class TowerOfFortuneHelper : public Object {
public:
    enum class RunEndType { GiveUp, CashOut, Complete };

    // Shows the waiting spinner while the server answers, and a message if it refuses.
    Task<bool> EndRunAsync(std::string eventId, RunEndType type, CancelToken ct);
    // For the other requests. A refusal because an earlier choice was still on its way needs no message.
    Task<bool> WaitForAnswer(Task<EventRequestResponse> answer);

    bool IsOnline();
    Ref<ui::Popup> ShowMessagePopup(const std::string& titleKey, const std::string& messageKey);
    Ref<ui::Popup> ShowErrorPopup();
    void ShowNoTicketsPopup();
    Ref<ui::Popup> ShowNoConnectionPopup();
    Ref<ui::Popup> ShowRewardsPopup();  // Pays the prizes that wait. Returns null if there are none.

private:
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<TowerOfFortuneAnalytics> m_analytics;
    Inject<contracts::IPopupService> m_popupService;
    Inject<rewards::RewardManager> m_rewardManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::events::tower
