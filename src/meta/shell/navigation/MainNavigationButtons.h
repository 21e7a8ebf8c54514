// The bottom bar of the home screen: one button for each page, and the selector that slides behind them.
#pragma once
#include "engine/core/Curve.h"
#include "engine/ui/Layout.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::shell {

class HomeSlot;
class ScrollNavigationHandler;

class MainNavigationButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnScreenChanged(contracts::MetaScreenChangedSignal& e);
    void ShowSelection(int screenIndex);

    Ref<Image> m_buttonImage;
    Ref<Sprite> m_normalSprite, m_selectedSprite;
    Ref<ui::LocalizedRichText> m_buttonTitle;
    Ref<ui::CompositeStateSwitcher> m_stateSwitcher;
    int m_screenIndex = 1;
    Ref<HomeSlot> m_page;  // The button shows its lock while no feature fills this slot.
    Ref<Entity> m_lock;
    std::optional<bool> m_selected;
};

class NimbraAlbumNavigationButton : public Component {};  // Marks the album's tab, to which envelopes fly.

class MainNavigationButtonsPanel : public runtime::SceneBehaviour, public IResized {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnResized() override;

    void MoveSelector(int index);
    bool LeaguesSelected() const;

private:
    void OnScreenChanged(contracts::MetaScreenChangedSignal& e);

    bool IsValid(int index) const { return index >= 0 && index < std::ssize(m_selectorPositions); }

    float SelectedX() const;
    void SetSelectorX(float x);
    void FitSelector();
    Routine FitSelectorNextFrame();
    Routine SlideSelector();

    Ref<ScrollNavigationHandler> m_navigationHandler;
    std::vector<Ref<Entity>> m_selectorPositions;  // They have the same parent as the selector.
    Ref<Entity> m_selectorImage;
    int m_defaultPositionIndex = 1, m_currentSelectedIndex = -1;
    float m_transitionTime = 0.15f;
    Curve m_transitionCurve = Curve::Linear(0, 0, 1, 1);
    RoutineHandle m_selectorRefreshRoutine;
};

}  // namespace game::shell
