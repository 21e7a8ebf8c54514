#include "events/kinds/album/GrandPrizeView.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/RewardTip.h"
#include "shared/parameters/StoredFields.h"

namespace game::events::album {

void NimbraAlbumGrandPrizeView::Describe(Fields& f) {
    STORED(m_grandPrizeButton, m_emblemImage, m_emblemBackgroundImage);
}

void NimbraAlbumGrandPrizeView::OnModelUpdate(const Ref<NimbraAlbumGrandPrizeModel>& model) {
    m_emblemImage->SetSprite(model->EmblemSprite);
    Owner()->SetActive(bool(model->EmblemSprite));
    m_grandPrizeButton->SetInteractable(model->HasEmblem);
    OnModelDisposables.Add(m_grandPrizeButton->OnClick().Add([this, model] {
        ShowRewardTip(m_grandPrizeButton->Owner(), model->SecondaryRewards, TipSide::Below, model->EmblemSprite);
    }));
}

COMPONENT(NimbraAlbumGrandPrizeView);

}  // namespace game::events::album
