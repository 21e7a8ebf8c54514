#include "events/kinds/album/GrandPrizeView.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/EmblemViews.h"
#include "framework/data/StoredFields.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::album {

void NimbraAlbumGrandPrizeView::Describe(Fields& f) {
    STORED(m_grandPrizeButton, m_emblemImage, m_emblemBackgroundImage, m_emblemPreviewPopupTemplate);
}

void NimbraAlbumGrandPrizeView::OnModelUpdate(const Ref<NimbraAlbumGrandPrizeModel>& model) {
    m_emblemImage->SetSprite(model->EmblemSprite);
    Owner()->SetActive(bool(model->EmblemSprite));
    m_grandPrizeButton->SetInteractable(model->HasEmblem);
    OnModelDisposables.Add(m_grandPrizeButton->OnClick().Add(this, &NimbraAlbumGrandPrizeView::ShowPreview));
}

void NimbraAlbumGrandPrizeView::ShowPreview() {
    auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics("", "Meta", "p3");
    auto popup = m_popupService->ShowFromBundle<NimbraAlbumEmblemPreviewPopup>(m_emblemPreviewPopupTemplate, analytics);
    if (popup) popup->SetModel(Model());
}

COMPONENT(NimbraAlbumGrandPrizeView);

}  // namespace game::events::album
