#include "events/kinds/album/BigRewardChest.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/data/StoredFields.h"
#include "shared/ui/controls/NotificationBadgeControl.h"

namespace game::events::album {

void NimbraAlbumBigRewardChest::Describe(Fields& f) { STORED(m_chestButton, m_starBalanceText, m_notificationBadge); }

void NimbraAlbumBigRewardChest::OnAwake() {
    OnDestroyDisposables.Add(
        m_albums->OnStarBalanceChanged().Add(this, &NimbraAlbumBigRewardChest::OnStarBalanceChanged));
}

void NimbraAlbumBigRewardChest::OnModelUpdate(const Ref<NimbraAlbumBigRewardChestModel>& model) {
    m_starBalanceText->SetText(std::to_string(model->StarBalance));
    m_notificationBadge->SetModel(New<ui::NotificationBadgeModel>(model->CanPurchaseChest ? 1 : 0));
    OnModelDisposables.Add(m_chestButton->OnClick().Add([this] { m_bigRewardChests->ShowPopup(); }));
}

void NimbraAlbumBigRewardChest::OnStarBalanceChanged(int newBalance) {
    if (Model()) SetModel(New<NimbraAlbumBigRewardChestModel>(newBalance, m_dataProvider->CanBuyChest(newBalance)));
}

COMPONENT(NimbraAlbumBigRewardChest);

}  // namespace game::events::album
