// The emblem that the player gets for the present round of the album.
#pragma once
#include "events/kinds/album/AlbumBook.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::events::album {

class NimbraAlbumGrandPrizeView : public ui::ModelControlBase<NimbraAlbumGrandPrizeModel> {
public:
    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<NimbraAlbumGrandPrizeModel>& model) override;

private:
    void ShowPreview();

    Ref<Button> m_grandPrizeButton;
    Ref<Image> m_emblemImage, m_emblemBackgroundImage;
    Ref<Entity> m_emblemPreviewPopupTemplate;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::events::album
