#include "meta/shell/navigation/MainNavigationButtons.h"

#include "engine/core/Time.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "meta/shell/navigation/ScrollNavigationHandler.h"
#include "meta/shell/screen/HomeSlot.h"
#include "shared/contracts/signals/MetaSignals.h"

namespace game::shell {

using contracts::MetaScreenChangedSignal;
using ui::MetaNavigationState;

void MainNavigationButton::Describe(Fields& f) {
    f("buttonImage", m_buttonImage)("normalSprite", m_normalSprite)("selectedSprite", m_selectedSprite);
    f("screenIndex", m_screenIndex);
    STORED(m_buttonTitle, m_stateSwitcher, m_page, m_lock);
}

// The scene awakes behind a curtain, where reading the pages does not show.
void MainNavigationButton::OnAwake() {
    if (m_page) m_page->Preload();
}

void MainNavigationButton::OnStart() {
    m_lock->SetActive(m_page && m_page->IsEmpty());
    ShowSelection(MetaNavigationState::CurrentScreenIndex());
}

void MainNavigationButton::OnEnabled() {
    Signals::Connect<MetaScreenChangedSignal>(this, &MainNavigationButton::OnScreenChanged);
}

void MainNavigationButton::OnDisabled() {
    Signals::Disconnect<MetaScreenChangedSignal>(this, &MainNavigationButton::OnScreenChanged);
}

void MainNavigationButton::OnScreenChanged(MetaScreenChangedSignal& e) { ShowSelection(e.MetaScreenIndex); }

void MainNavigationButton::ShowSelection(int screenIndex) {
    bool selected = screenIndex == m_screenIndex;
    auto before = std::exchange(m_selected, selected);
    m_buttonImage->SetSprite(selected ? m_selectedSprite : m_normalSprite);
    m_buttonTitle->Owner()->SetActive(selected);
    const char* state = selected ? "Selected" : "Normal";
    if (m_stateSwitcher) m_stateSwitcher->ChangeState(state);
    if (auto clips = Find<ClipPlayer>(); clips && before.value_or(false) != selected) clips->Play(state);
}

COMPONENT(MainNavigationButton);
COMPONENT(NimbraAlbumNavigationButton);

// --- MainNavigationButtonsPanel

void MainNavigationButtonsPanel::Describe(Fields& f) {
    f("m_navigationHandler", m_navigationHandler)("selectorPositions", m_selectorPositions);
    f("selectorImage", m_selectorImage)("defaultPositionIndex", m_defaultPositionIndex);
}

void MainNavigationButtonsPanel::OnStart() {
    m_currentSelectedIndex = m_defaultPositionIndex;
    m_transitionTime = m_navigationHandler->TransitionTime();
    m_transitionCurve = m_navigationHandler->TransitionCurve();
    m_selectorImage->SetFirstSibling();
    FitSelector();
    OnResized();
}

void MainNavigationButtonsPanel::OnEnabled() {
    Signals::Connect<MetaScreenChangedSignal>(this, &MainNavigationButtonsPanel::OnScreenChanged);
}

void MainNavigationButtonsPanel::OnDisabled() {
    Signals::Disconnect<MetaScreenChangedSignal>(this, &MainNavigationButtonsPanel::OnScreenChanged);
}

void MainNavigationButtonsPanel::OnResized() {
    if (!m_selectorRefreshRoutine) m_selectorRefreshRoutine = StartRoutine(FitSelectorNextFrame());
}

Routine MainNavigationButtonsPanel::FitSelectorNextFrame() {
    co_await Frames();  // The buttons are laid out at the end of this frame.
    FitSelector();
}

void MainNavigationButtonsPanel::FitSelector() {
    float width = m_selectorImage->Parent()->Rect().Size().x / static_cast<float>(m_selectorPositions.size());
    m_selectorImage->Rect().SetSize({width, m_selectorImage->Rect().Size().y});
    if (IsValid(m_currentSelectedIndex)) SetSelectorX(SelectedX());
}

bool MainNavigationButtonsPanel::LeaguesSelected() const {
    return m_currentSelectedIndex == static_cast<int>(MetaNavigationState::ScreenType::Leaderboard);
}

void MainNavigationButtonsPanel::OnScreenChanged(MetaScreenChangedSignal& e) { MoveSelector(e.MetaScreenIndex); }

void MainNavigationButtonsPanel::MoveSelector(int index) {
    if (!IsValid(index) || index == m_currentSelectedIndex) return;
    StopAllRoutines();
    m_currentSelectedIndex = index;
    StartRoutine(SlideSelector());
}

Routine MainNavigationButtonsPanel::SlideSelector() {
    float from = m_selectorImage->LocalPosition().x;
    for (float timer = 0; timer < m_transitionTime; timer += Time::Delta()) {
        SetSelectorX(Lerp(from, SelectedX(), m_transitionCurve.Evaluate(timer / m_transitionTime)));
        co_await Frames();
    }
    FitSelector();
}

float MainNavigationButtonsPanel::SelectedX() const {
    return m_selectorPositions[static_cast<std::size_t>(m_currentSelectedIndex)]->LocalPosition().x;
}

void MainNavigationButtonsPanel::SetSelectorX(float x) {
    m_selectorImage->SetLocalPosition({x, m_selectorImage->LocalPosition().y});
}

COMPONENT(MainNavigationButtonsPanel);

}  // namespace game::shell
