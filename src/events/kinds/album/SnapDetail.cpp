#include "events/kinds/album/SnapDetail.h"

#include "engine/tween/Fade.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "shared/sound/NimbraAlbumAudioHandler.h"

namespace game::events::album {
namespace {

constexpr float ZOOM_SECONDS = 0.3f, DIM_ALPHA = 0.7f;
constexpr float CARD_HEIGHT = 0.32f;  // As a part of the overlay's height.
constexpr float DESCRIPTION_GAP = 40;

// Only the overlay itself takes taps.
Ref<CanvasGroup> LetTapsThrough(const Ref<Entity>& object) {
    auto group = object->FindOrAdd<CanvasGroup>();
    group->SetBlocksTouches(false);
    group->SetInteractable(false);
    return group;
}

void InstallSnapDetail(Container& c) { c.Single<SnapDetailOverlayOpener>(); }

INSTALLER("App", InstallSnapDetail);

}  // namespace

void SnapDetailOverlayOpener::OpenSnapDetail(const Ref<Entity>& card, const Ref<Entity>& overlayParent, bool owned,
                                             const Ref<Entity>& notOwnedDescription) {
    if (!card || !overlayParent || m_overlay) return;
    m_audio->OnCardOpen();
    m_isClosing = false;
    m_overlay = Entity::Make("SnapDetailOverlay", overlayParent);
    m_overlay->SetLayer(overlayParent->Layer());
    m_overlay->SetLocalScale({1, 1});
    m_overlay->Rect().Stretch();
    m_dim = m_overlay->Add<Image>();
    m_dim->SetTint({0, 0, 0, 0});
    m_overlay->Add<Button>()->OnClick().Add([this] { CloseSnapDetail(); });
    ColorTo(m_dim, {0, 0, 0, DIM_ALPHA}, ZOOM_SECONDS)->SetUnscaled();

    m_gridPosition = m_overlay->ToLocal(card->Position());
    m_copy = Instantiate(card, m_overlay);
    LetTapsThrough(m_copy);
    m_source = card->FindOrAdd<CanvasGroup>();
    m_source->SetAlpha(0);
    auto& rect = m_copy->Rect();
    Vec2 size = card->Rect().Size();
    rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect.SetPivot({0.5f, 0.5f});
    rect.SetSize(size);
    rect.SetAnchoredPosition(m_gridPosition);
    m_copy->SetLocalScale({1, 1});

    float height = m_overlay->Rect().Size().y * CARD_HEIGHT;
    AnchoredMoveTo(m_copy, {0, 0}, ZOOM_SECONDS)->SetEase(Ease::OutBack)->SetUnscaled();
    ScaleTo(m_copy, size.y > 0 ? height / size.y : 1, ZOOM_SECONDS)->SetEase(Ease::OutBack)->SetUnscaled();
    if (!owned && notOwnedDescription) ShowDescription(notOwnedDescription, height);
}

void SnapDetailOverlayOpener::ShowDescription(const Ref<Entity>& original, float cardHeight) {
    auto description = Instantiate(original, m_overlay);
    auto& rect = description->Rect();
    rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect.SetPivot({0.5f, 1});
    rect.SetAnchoredPosition({0, -cardHeight / 2 - DESCRIPTION_GAP});
    m_description = LetTapsThrough(description);
    AlphaTo(description, 1, ZOOM_SECONDS)->SetFrom(0)->SetUnscaled();
}

void SnapDetailOverlayOpener::CloseSnapDetail() {
    if (!IsOpen()) return;
    m_audio->OnCardClose();
    m_isClosing = true;
    m_dim->SetTouchable(false);
    ColorTo(m_dim, {0, 0, 0, 0}, ZOOM_SECONDS)->SetUnscaled();
    if (m_description) AlphaTo(m_description->Owner(), 0, ZOOM_SECONDS)->SetUnscaled();
    ScaleTo(m_copy, 1, ZOOM_SECONDS)->SetEase(Ease::InBack)->SetUnscaled();
    auto returning = AnchoredMoveTo(m_copy, m_gridPosition, ZOOM_SECONDS);
    returning->SetEase(Ease::InBack)->SetUnscaled()->OnComplete(this, &SnapDetailOverlayOpener::DestroyOverlay);
}

// The card goes back to its pool afterwards, so it must not stay hidden.
void SnapDetailOverlayOpener::DestroyOverlay() {
    if (auto source = std::exchange(m_source, nullptr)) source->SetAlpha(1);
    if (auto overlay = std::exchange(m_overlay, nullptr)) Destroy(overlay);
    m_description = nullptr;
    m_isClosing = false;
}

}  // namespace game::events::album
