// The chests that stars buy, as the album's page shows them: how many stars the player has, and whether a chest can be
// bought.
#pragma once
#include "engine/Forward.h"
#include "events/kinds/album/AlbumBook.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::ui {
class NotificationBadgeControl;
}

namespace game::events::album {

class NimbraAlbumBigRewardChest : public ui::ModelControlBase<NimbraAlbumBigRewardChestModel> {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

protected:
    void OnModelUpdate(const Ref<NimbraAlbumBigRewardChestModel>& model) override;

private:
    void OnStarBalanceChanged(int newBalance);

    Ref<Button> m_chestButton;
    Ref<RichText> m_starBalanceText;
    Ref<ui::NotificationBadgeControl> m_notificationBadge;
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<NimbraAlbumEventManager> m_albums;
    Inject<INimbraAlbumBigRewardChestPopupController> m_bigRewardChests;
};

}  // namespace game::events::album
