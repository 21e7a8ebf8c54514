// The cards of the album. Sets, envelopes and the large view take them from one pool.
#pragma once
#include "engine/ui/Pointer.h"
#include "events/kinds/album/AlbumContracts.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::events::album {

class NimbraAlbumSnapControl : public ui::ModelControlBase<NimbraAlbumSnapModel>,
                               public INimbraAlbumSnapCard,
                               public IPointerClick {
public:
    void Describe(Fields& f) override;
    void OnPointerClick(Pointer& pointer) override;

    Ref<Entity> Root() override { return Owner(); }

    Task<> PlayAnimationAsync(NimbraSnapAnimationType type, CancelToken ct) override;
    void Release() override;
    void ClearNewBadge();

protected:
    void OnModelUpdate(const Ref<NimbraAlbumSnapModel>& model) override;

private:
    Ref<Image> m_snapImage, m_frame;
    std::vector<Ref<Sprite>> m_frames;  // By rarity.
    Ref<Material> m_missingMaterial;    // For a snap that the player does not own.
    Ref<ui::LocalizedRichText> m_snapNameText;
    Ref<Entity> m_newMark, m_doubleMark;
    Ref<RichText> m_starsText;         // How many stars the double brings.
    Ref<Entity> m_disappearEffect;     // A template.
    float m_animationDuration = 0.5f;  // In seconds.
};

}  // namespace game::events::album
