// SpinnerPopup: blocks the screen while the game waits for something. Whoever opens it closes it.
#pragma once
#include "framework/ui/popups/Popup.h"

namespace game::ui {

class SpinnerPopup : public Popup {
public:
    void Describe(Fields& f) override;

    void BackButtonPress() override {}

    bool DismissesToolTips() const override { return false; }

    void SetMessage(const std::string& text);
    void UseRuskWaitingAnimation();

    void SetDebugSortingLayer() { OverrideSorting("Debug", 1); }  // Draws it above all other popups.

private:
    std::vector<Ref<Entity>> m_defaultVisuals;
    Ref<Entity> m_ruskWaitingAnimation, m_ruskWaitingOverlay;
};

}  // namespace game::ui
