#include "events/kinds/album/EmblemViews.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/EmblemService.h"
#include "events/kinds/album/EmblemSprites.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/ui/controls/FrameBadgeBase.h"

namespace game::events::album {

using progression::NimbraAlbumTierRules;

// --- the player with an emblem

void NimbraAlbumPlayerAvatarEmblemPreview::Describe(Fields& f) {
    STORED(m_playerNameText, m_playerBadge, m_emblemImage);
}

void NimbraAlbumPlayerAvatarEmblemPreview::SetPlayer(const std::string& name, int avatarId, const Ref<Sprite>& emblem) {
    m_playerNameText->SetText(name);
    m_playerBadge->SetBadge(m_badges->GetPlayerBadge(avatarId));
    if (emblem) m_emblemImage->SetSprite(emblem);
}

void NimbraAlbumEmblemPreviewPopup::Describe(Fields& f) {
    PopupModelControlBase::Describe(f);
    STORED(m_emblemImage, m_titleText, m_descriptionText, m_playerAvatarEmblemPreview, m_titleKey, m_descriptionKey,
           m_grandTitleKey, m_grandDescriptionKey);
}

void NimbraAlbumEmblemPreviewPopup::OnModelUpdate(const Ref<NimbraAlbumGrandPrizeModel>& model) {
    m_emblemImage->SetSprite(model->EmblemSprite);
    m_titleText->SetKey((model->IsGrandEmblem ? m_grandTitleKey : m_titleKey).Value);
    m_descriptionText->SetKey((model->IsGrandEmblem ? m_grandDescriptionKey : m_descriptionKey).Value);
    m_playerAvatarEmblemPreview->SetPlayer(m_playerProfile->GetPlayerName(), m_playerProfile->GetPlayerAvatar(),
                                           model->EmblemSprite);
}

// --- choosing one

void EmblemSelectionItemView::Describe(Fields& f) {
    STORED(m_emblemImage, m_selectedIndicator, m_lockedIndicator, m_button);
}

void EmblemSelectionItemView::Show(const std::string& badgeId, const Ref<Sprite>& sprite, Action<> onChosen) {
    m_badgeId = badgeId;
    m_emblemImage->SetSprite(sprite);
    m_emblemImage->SetEnabled(bool(sprite));
    m_lockedIndicator->SetActive(!badgeId.empty() && !onChosen);
    m_button->SetInteractable(bool(onChosen));
    if (onChosen) m_button->OnClick().Add(onChosen);
}

void EmblemSelectionItemView::SetSelected(bool selected) { m_selectedIndicator->SetActive(selected); }

void NimbraAlbumEmblemSelectionPopup::Describe(Fields& f) {
    PopupControlBase::Describe(f);
    STORED(m_itemTemplate, m_itemContainer);
}

// The grid has all emblems that the player owns, and locked ones that the present album offers.
void NimbraAlbumEmblemSelectionPopup::OnAwake() {
    PopupControlBase::OnAwake();
    std::vector<std::string> offered;
    if (auto album = m_dataProvider->CurrentEvent())
        for (int tier = 0; tier < std::ssize(album->tiers); ++tier)
            offered.push_back(NimbraAlbumTierRules::EmblemIdFor(album->tiers, tier));
    for (auto& emblem : m_sprites->GetAllEmblems()) {
        bool isOwned = m_emblems->HasEmblem(emblem.BadgeId);
        if (isOwned || std::ranges::count(offered, emblem.BadgeId) > 0) Add(emblem.BadgeId, isOwned);
    }
    while (m_items.size() < LeastPlaces) Add("", /*isOwned=*/false);
}

void NimbraAlbumEmblemSelectionPopup::Add(const std::string& badgeId, bool isOwned) {
    auto item = Instantiate(m_itemTemplate, m_itemContainer);
    Action<> choose;
    if (isOwned) choose = [this, badgeId] { Choose(badgeId); };
    item->Show(badgeId, m_sprites->GetEmblemSprite(badgeId), choose);
    item->SetSelected(isOwned && badgeId == m_emblems->GetEquippedBadgeId());
    m_items.push_back(item);
}

void NimbraAlbumEmblemSelectionPopup::Choose(const std::string& badgeId) {
    for (auto& item : m_items) item->SetSelected(item->BadgeId() == badgeId);
    if (badgeId == m_emblems->GetEquippedBadgeId()) return;
    m_emblems->Equip(badgeId);
    m_analyticsManager->SendAnalyticsEvent("profile_action",
                                           {{"profile_interaction", "emblem_changed"}, {"object_id", badgeId}});
}

COMPONENT(NimbraAlbumPlayerAvatarEmblemPreview);
COMPONENT(NimbraAlbumEmblemPreviewPopup);
COMPONENT(EmblemSelectionItemView);
COMPONENT(NimbraAlbumEmblemSelectionPopup);

}  // namespace game::events::album
