#include "meta/popups/unlocks/PowerUpUnlockPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::popups {

using inventory::InventoryBase;

// This is no member, because it goes on after the popup is destroyed.
static Task<> FlyGiftAsync(Ref<ui::PopupHost> host, Ref<Entity> original, records::RewardForm gift, Action<> onDone) {
    constexpr float SECONDS_BETWEEN_FLIERS = 0.25f;
    if (!onDone) onDone = [] {};
    if (!host || gift.amount < 1) co_return onDone();
    for (int left = gift.amount; left > 0; --left) {
        co_await Delay(SECONDS_BETWEEN_FLIERS, host->DestroyToken());
        auto flier = Instantiate(original, host->RewardContainer());
        flier->Find<ui::RewardObjectFloater>()->Setup(gift, /*showGoldenFrame=*/false, /*showAvatarText=*/true);
        flier->SetActive(true);
        auto onArrival = left == 1 ? onDone : Action<>();
        if (auto targeting = flier->Find<ui::RewardObjectFloaterTargeting>(); targeting && targeting->Init(gift))
            targeting->Run(onArrival);
        else if (onArrival)
            onArrival();
    }
}

void PowerUpUnlockPopup::Describe(Fields& f) {
    Popup::Describe(f);
    f("powerUpIcons", m_powerUpIcons)("powerUpNames", m_powerUpNames)("powerUpDescriptions", m_powerUpDescriptions);
    f("powerUpImage", m_powerUpImage)("powerUpNameTexts", m_powerUpNameTexts);
    STORED(m_powerupAmountText, m_giftDescriptionText, m_rewardItemFlierTemplate);
}

void PowerUpUnlockPopup::Setup(int powerUpIndex, const records::InventoryItemStacked& item, Action<> onItemFlierDone) {
    auto& order = InventoryBase::PowerUpIndexMapping();
    int last = static_cast<int>(order.size()) - 1;
    int id = order.empty() ? 0 : Bits(order[static_cast<std::size_t>(std::clamp(powerUpIndex, 0, last))]);
    auto index = static_cast<std::size_t>(id - 1);
    if (index >= m_powerUpIcons.size() || index >= m_powerUpNames.size()) {
        LogError("PowerUpUnlockPopup: Invalid powerUpIndex");
        return CloseImmediate();
    }
    m_powerUpImage->SetSprite(m_powerUpIcons[index]);
    m_powerupAmountText->SetText("x" + std::to_string(item.count));
    for (auto& label : m_powerUpNameTexts) label->SetKey(m_powerUpNames[index].Value);
    if (index < m_powerUpDescriptions.size()) m_giftDescriptionText->SetKey(m_powerUpDescriptions[index].Value);

    records::RewardForm gift{m_shopSpriteMapping->GetItemSprite(item), item.count, records::GetItemType(item),
                             item.itemID};
    OnCloseActions().push_back([host = Host(), original = m_rewardItemFlierTemplate, gift, onItemFlierDone] {
        FlyGiftAsync(host, original, gift, onItemFlierDone).Forget();
    });
    audio::Core::PostEvent("ui/ui_reward_surprise_appear");
    Signals::Send(contracts::TutorialStepEvent{"PowerTutorial", "PowerUpGift" + std::to_string(index), 0});
}

bool PowerUpUnlockPopup::ShowPopupPreview(int state) {
    auto& order = InventoryBase::PowerUpIndexMapping();
    if (state < 0 || state >= std::ssize(order)) return false;
    Setup(state, {"PowerUp", ToString(order[static_cast<std::size_t>(state)]), 3}, {});
    return true;
}

COMPONENT(PowerUpUnlockPopup);

}  // namespace game::popups
