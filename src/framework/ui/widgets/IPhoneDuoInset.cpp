/*
 * Narrows the horizontal anchors of a rectangle on the listed phone model. The helpers for bars,
 * popups and plain side insets differ only in the right limit they pass through AddOnModel to Add.
 * Add stores the original anchors, and Adjust works out the current ones from them at once and
 * after each resize.
 */
#include "framework/ui/widgets/IPhoneDuoInset.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"

namespace game::ui {

static const std::set<std::string> MODELS{"iPhone19,4"};

bool IPhoneDuoInset::IsIPhoneDuo() { return MODELS.contains(Machine::Model()); }

bool IPhoneDuoInset::IsLandscape() { return Screen::Size().x > Screen::Size().y; }

bool IPhoneDuoInset::IsFolded() {
    return Screen::Size().x < Screen::Size().y && Screen::Size().x < FOLDED_MAX_PORTRAIT_WIDTH_PIXELS;
}

static void AddOnModel(const Ref<Entity>& target, float mostRight) {
    // The smaller value wins, so a target that ends at 0.5 keeps 0.5 as its limit and is not
    // widened to 0.85.
    if (IPhoneDuoInset::IsIPhoneDuo()) IPhoneDuoInset::Add(target, std::min(target->Rect().AnchorMax().x, mostRight));
}

void IPhoneDuoInset::AddTo(const Ref<Entity>& target) { AddOnModel(target, TOP_BAR_MAX_RIGHT_ANCHOR); }

void IPhoneDuoInset::AddToPopupArea(const Ref<Entity>& area) { AddOnModel(area, POPUP_AREA_MAX_RIGHT_ANCHOR); }

void IPhoneDuoInset::AddSideInsetOnly(const Ref<Entity>& target) { AddOnModel(target, target->Rect().AnchorMax().x); }

void IPhoneDuoInset::Add(const Ref<Entity>& target, float foldedAnchorMaxX) {
    auto inset = target->Add<IPhoneDuoInset>();
    // Adjust overwrites the anchors of the rectangle, so the originals are kept. Starting from the
    // current ones would add the inset again at each resize.
    inset->m_unfoldedAnchorMinX = target->Rect().AnchorMin().x;
    inset->m_unfoldedAnchorMaxX = target->Rect().AnchorMax().x;
    inset->m_foldedAnchorMaxX = foldedAnchorMaxX;
    inset->Adjust();
}

void IPhoneDuoInset::Adjust() {
    auto& rect = OwnerPtr()->Rect();
    float inset = IsLandscape() ? LANDSCAPE_SIDE_INSET : PORTRAIT_SIDE_INSET;
    // In portrait, anchors 0 and 1 become 0.02 and 0.98. For a folded top bar the right one is
    // then cut to 0.85.
    float left = ApplySideInset(m_unfoldedAnchorMinX, inset), right = ApplySideInset(m_unfoldedAnchorMaxX, inset);
    if (IsFolded()) right = std::min(right, m_foldedAnchorMaxX);
    if (Vec2(left, right) == Vec2(rect.AnchorMin().x, rect.AnchorMax().x)) return;  // A change calls this again.
    rect.SetAnchors({left, rect.AnchorMin().y}, {right, rect.AnchorMax().y});
}

COMPONENT(IPhoneDuoInset);

}  // namespace game::ui
