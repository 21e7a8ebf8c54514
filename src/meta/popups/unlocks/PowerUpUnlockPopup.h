// PowerUpUnlockPopup presents a new power-up. When it closes, the gift flies to its place; the player already owns it.
#pragma once
#include "foundation/records/Items.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::popups {

class PowerUpUnlockPopup : public ui::Popup, public contracts::IPowerUpUnlockPopup {
public:
    void Describe(Fields& f) override;
    bool ShowPopupPreview(int state) override;

    // The index is the power-up's position among the buttons of a level.
    void Setup(int powerUpIndex, const records::InventoryItemStacked& item, Action<> onItemFlierDone);

private:
    // These three are indexed by the value of the power-up's id, minus 1.
    std::vector<Ref<Sprite>> m_powerUpIcons;
    std::vector<ui::LocalizationKey> m_powerUpNames, m_powerUpDescriptions;
    Ref<Image> m_powerUpImage;
    std::vector<Ref<ui::LocalizedRichText>> m_powerUpNameTexts;
    Ref<ui::LocalizedRichText> m_giftDescriptionText;
    Ref<RichText> m_powerupAmountText;
    Ref<Entity> m_rewardItemFlierTemplate;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
};

}  // namespace game::popups
