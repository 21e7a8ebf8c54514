// IPhoneDuoInset: on one foldable phone, keeps a rectangle away from the side edges, and further from the right one
// while the phone is folded and upright. On every other device nothing happens.
#pragma once
#include "engine/ui/Layout.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class IPhoneDuoInset : public runtime::SceneBehaviour, public IResized {
public:
    // Largest right anchors while folded, and insets as parts of the parent's width.
    static constexpr float TOP_BAR_MAX_RIGHT_ANCHOR = 0.85f, POPUP_AREA_MAX_RIGHT_ANCHOR = 0.9f;
    static constexpr float LANDSCAPE_SIDE_INSET = 0.04f, PORTRAIT_SIDE_INSET = 0.02f;
    static constexpr float FOLDED_MAX_PORTRAIT_WIDTH_PIXELS = 1600;

    static void AddTo(const Ref<Entity>& target);  // The target is a bar.
    static void AddToPopupArea(const Ref<Entity>& popupArea);
    static void AddSideInsetOnly(const Ref<Entity>& target);
    static void Add(const Ref<Entity>& target, float foldedAnchorMaxX);  // It works on any device.
    static bool IsIPhoneDuo();
    static bool IsLandscape();
    static bool IsFolded();

    static float ApplySideInset(float anchorX, float sideInset) { return (1 - 2 * sideInset) * anchorX + sideInset; }

    void Adjust();

    void OnResized() override { Adjust(); }

private:
    float m_unfoldedAnchorMinX = 0, m_unfoldedAnchorMaxX = 1, m_foldedAnchorMaxX = 1;
};

}  // namespace game::ui
