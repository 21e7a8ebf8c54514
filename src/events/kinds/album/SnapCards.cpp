#include "events/kinds/album/SnapCards.h"

#include "engine/render/Material.h"
#include "engine/scene/Pool.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/data/ListExt.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"

namespace game::events::album {

void NimbraAlbumSnapControl::Describe(Fields& f) {
    STORED(m_snapImage, m_frame, m_frames, m_missingMaterial, m_snapNameText, m_newMark, m_doubleMark, m_starsText,
           m_disappearEffect, m_animationDuration);
}

void NimbraAlbumSnapControl::OnModelUpdate(const Ref<NimbraAlbumSnapModel>& model) {
    Owner()->SetLocalScale({1, 1});
    m_snapImage->SetSprite(model->SnapSprite);
    m_snapImage->SetMaterial(model->Owned ? nullptr : m_missingMaterial);
    m_frame->SetSprite(data::ListExt::At(m_frames, std::min<int>(model->Rarity, std::ssize(m_frames)) - 1));
    m_frame->SetMaterial(model->Owned ? nullptr : m_missingMaterial);
    m_snapNameText->SetKey(model->SnapNameKey);
    m_newMark->SetActive(model->IsNew);
    m_doubleMark->SetActive(model->IsDuplicate && model->StarsGained > 0);
    m_starsText->SetText("+" + std::to_string(model->StarsGained));
}

void NimbraAlbumSnapControl::OnPointerClick(Pointer&) {
    if (Model() && Model()->OnTap) Model()->OnTap();
}

void NimbraAlbumSnapControl::ClearNewBadge() {
    Model()->IsNew = false;
    m_newMark->SetActive(false);
}

Task<> NimbraAlbumSnapControl::PlayAnimationAsync(NimbraSnapAnimationType type, CancelToken ct) {
    if (type == NimbraSnapAnimationType::None) co_return;
    bool appears = type == NimbraSnapAnimationType::Appear;
    auto growing = ScaleTo(Owner(), appears ? 1 : 0, m_animationDuration);
    if (appears) growing->SetFrom({0, 0});
    growing->SetEase(appears ? Ease::OutBack : Ease::InBack);
    auto cancellation = ct.OnCancel({growing, &Tween::Kill});
    co_await growing->Done();
    cancellation.Dispose();
    if (!appears && m_disappearEffect && !ct.IsCancelled())
        Instantiate(m_disappearEffect, Owner()->Parent()->Parent())->SetPosition(Owner()->Position());
}

void NimbraAlbumSnapControl::Release() { Pool::Return(Owner()); }

namespace {

class SnapCards : public Object, public INimbraAlbumSnapCards {
public:
    Ref<INimbraAlbumSnapCard> Spawn(const Ref<NimbraAlbumSnapModel>& model, const Ref<Entity>& parent) override {
        auto original =
            m_contentProvider->GetSnapControlTemplate(m_contentProvider->GetContent(m_dataProvider->CurrentEvent()));
        if (!original) {
            LogError("The album has no template for its cards.");
            return nullptr;
        }
        auto card = Pool::Take(original, parent)->Find<NimbraAlbumSnapControl>();
        card->SetModel(model);
        return card;
    }

    Ref<NimbraAlbumSnapModel> CreateModel(const std::string& snapId, bool isDuplicate, int starsGained,
                                          int rarity) override {
        auto model = New<NimbraAlbumSnapModel>();
        model->SnapId = model->SnapNameKey = snapId;
        model->IsDuplicate = isDuplicate;
        model->IsNew = !isDuplicate;
        model->Owned = true;
        model->StarsGained = starsGained;
        model->Rarity = rarity;
        auto config = m_dataProvider->GetSnapConfig(m_dataProvider->CurrentEvent());
        if (!config) return model;
        auto definition = std::ranges::find(config->Snaps(), snapId, &SnapVisualDefinition::SnapId);
        if (definition == config->Snaps().end()) {
            LogError("The album has no picture for the snap " + snapId + ".");
            return model;
        }
        model->SnapSprite = m_sprites->GetSnapSprite(snapId);
        model->SnapNameKey = definition->DisplayNameKey.Value;
        return model;
    }

private:
    Inject<NimbraAlbumDataProvider> m_dataProvider;
    Inject<contracts::INimbraAlbumContentProvider> m_contentProvider;
    Inject<contracts::INimbraAlbumSnapSpriteMapping> m_sprites;
};

void InstallSnapCards(Container& c) { c.Single<SnapCards, INimbraAlbumSnapCards>(); }

COMPONENT(NimbraAlbumSnapControl);
INSTALLER("App", InstallSnapCards);

}  // namespace
}  // namespace game::events::album
