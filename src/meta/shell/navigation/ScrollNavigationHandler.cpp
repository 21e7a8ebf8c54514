#include "meta/shell/navigation/ScrollNavigationHandler.h"

#include "audio/Core.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/StateSwitcher.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/ui/popups/NoticePopups.h"

namespace game::shell {

using ui::PopupHost;
using State = ui::MetaNavigationState;
using DragType = ScrollNavigationHandler::GlobalDragEvent::DragType;

constexpr int HOME = static_cast<int>(State::ScreenType::Home), TEAMS = static_cast<int>(State::ScreenType::Teams);

void ScrollNavigationHandler::GlobalDragEvent::SendEvent(DragType type, const Pointer& pointer) {
    Type = type;
    PointerEventData = pointer;
    Signals::Send(*this);
}

void ScrollNavigationHandler::Describe(Fields& f) {
    STORED(m_screens, m_navigationTransform, m_referenceTransform, m_playScreenBackgroundParentTransform);
    STORED(m_navigationStateSwitcher, m_transitionTime, m_transitionCurve, m_flyingObjectsContainer);
    STORED(m_dragStrength, m_limitScrollingOnEdges, m_swipeMinDistance, m_leaderboardTabHolder, m_oldLeaderboardTab);
    f.Operation("ScrollToTab", this, &ScrollNavigationHandler::ScrollToTab);
}

void ScrollNavigationHandler::OnAwake() {
    State::SetCurrentScreenIndex(HOME);
    State::CurrentActiveScreen().SetValue(ScreenType::Home);
}

void ScrollNavigationHandler::OnStart() {
    InitializeScreens();
    State::SetMinScreenIndex(0);
    State::SetMaxScreenIndex(static_cast<int>(m_screens.size()) - 1);
}

void ScrollNavigationHandler::OnEnabled() {
    Signals::Connect<GlobalDragEvent>(this, &ScrollNavigationHandler::OnGlobalDrag);
    Signals::Connect<ForceScrollEvent>(this, &ScrollNavigationHandler::OnForceScroll);
    PopupHost::Instance()->OnPopupOpened().Add(this, &ScrollNavigationHandler::OnPopupOpened);
}

void ScrollNavigationHandler::OnDisabled() {
    Signals::Disconnect<GlobalDragEvent>(this, &ScrollNavigationHandler::OnGlobalDrag);
    Signals::Disconnect<ForceScrollEvent>(this, &ScrollNavigationHandler::OnForceScroll);
    if (PopupHost::HasInstance())
        PopupHost::Instance()->OnPopupOpened().Remove(this, &ScrollNavigationHandler::OnPopupOpened);
}

// --- Layout.

float ScrollNavigationHandler::GetNarrowAspectContentScale(Vec2 viewport) {
    constexpr float TALLEST = 2.1f;
    if (viewport.x <= 0 || viewport.y <= 0 || viewport.y / viewport.x <= TALLEST) return 1;
    return viewport.x / (viewport.y / TALLEST);
}

void ScrollNavigationHandler::InitializeScreens() {
    Vec2 viewport = m_navigationTransform->Rect().Size();
    Vec2 reference = m_referenceTransform->Position();
    float scale = GetNarrowAspectContentScale(viewport);
    int place = -static_cast<int>(m_screens.size() / 2);
    for (auto& page : m_screens) {
        // The height is divided too. Otherwise a scaled page would leave a gap above and below itself.
        page->Rect().SetSize(viewport / scale);
        page->SetLocalScale(scale);
        page->Rect().SetAnchoredPosition({reference.x + viewport.x * static_cast<float>(place++), reference.y});
    }
    m_playScreenBackgroundParentTransform->SetLocalScale(1 / scale);
    UpdateScreenVisibility();
}

void ScrollNavigationHandler::OnResized() {
    InitializeScreens();
    SnapToCurrentPage();
}

float ScrollNavigationHandler::ScrollX() const { return m_navigationTransform->Rect().AnchoredPosition().x; }

float ScrollNavigationHandler::PageX(int index) const {
    return m_screens.at(static_cast<std::size_t>(index))->Rect().AnchoredPosition().x;
}

void ScrollNavigationHandler::SetScrollX(float x) {
    auto& rect = m_navigationTransform->Rect();
    rect.SetAnchoredPosition({x, rect.AnchoredPosition().y});
    UpdateScreenVisibility();
}

void ScrollNavigationHandler::UpdateScreenVisibility() {
    float x = ScrollX();
    m_navigationStateSwitcher->ChangeState(x < 0 ? "Leaderboard" : x > 0 ? "Store" : "Play");
    if (x < 0 && x < -PageX(TEAMS)) m_onLeaderboardScroll();
}

void ScrollNavigationHandler::SnapToCurrentPage() { SetScrollX(-PageX(State::CurrentScreenIndex())); }

// --- Going to a page.

void ScrollNavigationHandler::ScrollToShopScreen() { ScrollWithAnalytics(ScreenType::Shop, "StoreButton"); }

void ScrollNavigationHandler::ScrollToAlbumScreen(bool autoTriggered, const std::string& trigger,
                                                  const std::string& triggerValue) {
    ScrollWithAnalytics(ScreenType::Album, "NimbraAlbum", autoTriggered, trigger, triggerValue);
}

void ScrollNavigationHandler::ScrollToPlayScreen() { ScrollWithAnalytics(ScreenType::Home, "PlayButton"); }

void ScrollNavigationHandler::ScrollToTeamsScreen() { ScrollWithAnalytics(ScreenType::Teams, "TeamButton"); }

void ScrollNavigationHandler::ScrollToLeaderboardScreen(bool fromLeagues) {
    bool classic = !fromLeagues && m_oldLeaderboardTab->IsActiveSelf();
    ScrollWithAnalytics(ScreenType::Leaderboard, classic ? "LeaderboardButton" : "LeagueButton", fromLeagues);
}

void ScrollNavigationHandler::ScrollToTab(int index) {
    switch (static_cast<ScreenType>(index)) {
        case ScreenType::Shop: return ScrollToShopScreen();
        case ScreenType::Album: return ScrollToAlbumScreen();
        case ScreenType::Home: return ScrollToPlayScreen();
        case ScreenType::Teams: return ScrollToTeamsScreen();
        case ScreenType::Leaderboard: return ScrollToLeaderboardScreen();
    }
}

void ScrollNavigationHandler::ScrollWithAnalytics(ScreenType screen, const std::string& name, bool autoTriggered,
                                                  const std::string& trigger, const std::string& triggerValue) {
    using Codes = analytics::AnalyticsUtils;
    static constexpr std::array LOCATIONS{Codes::LOCATION_NAVIGATION_SHOP, Codes::LOCATION_NAVIGATION_ALBUM,
                                          Codes::LOCATION_NAVIGATION_PLAY, Codes::LOCATION_NAVIGATION_TEAM,
                                          Codes::LOCATION_NAVIGATION_LEADERBOARD};
    auto location = LOCATIONS.at(static_cast<std::size_t>(screen));
    PopupHost::Instance()->SendPopupAnalytics(
        name, Codes::GeneratePopupAnalytics("main_screen", "Meta", location, autoTriggered, trigger, triggerValue));
    Scroll(static_cast<int>(screen), /*isDrag=*/false);
}

void ScrollNavigationHandler::Scroll(int index, bool isDrag) {
    audio::Core::PostEvent("ui/ui_select");
    if (index == State::CurrentScreenIndex()) return;
    ClearFlyingObjects();
    StartSlide(index);
    Signals::Send(contracts::MetaScreenChangedSignal{.MetaScreenIndex = State::CurrentScreenIndex(), .IsDrag = isDrag});
}

void ScrollNavigationHandler::StartSlide(int index) {
    m_scrollRoutine.Stop();
    m_scrollRoutine = StartRoutine(ScrollToIndex(index));
}

Routine ScrollNavigationHandler::ScrollToIndex(int index) {
    m_navigationAllowed = m_dragStarted = false;
    State::SetCurrentScreenIndex(index);
    float from = ScrollX();
    State::OnScreenChangeStart()(index);

    for (float timer = 0; timer < m_transitionTime; timer += Time::Delta()) {
        SetScrollX(Lerp(from, -PageX(index), m_transitionCurve.Evaluate(timer / m_transitionTime)));
        co_await Frames();
    }
    m_navigationAllowed = true;
    ForceStopDrag();
}

void ScrollNavigationHandler::ForceStopDrag() {
    m_dragStarted = false;
    State::CurrentActiveScreen().SetValue(static_cast<ScreenType>(State::CurrentScreenIndex()));
    SnapToCurrentPage();
    UpdateConstraints();
}

void ScrollNavigationHandler::UpdateConstraints() {
    m_leftDragConstrained = State::CurrentScreenIndex() <= State::MinScreenIndex();
    m_rightDragConstrained = State::CurrentScreenIndex() >= State::MaxScreenIndex();
}

void ScrollNavigationHandler::ClearFlyingObjects() {
    auto children = m_flyingObjectsContainer->Children();
    for (auto& flier : std::vector(children.begin(), children.end()))
        if (flier) DestroyNow(flier);
}

void ScrollNavigationHandler::EnableScrollNavigation(bool enabled) {
    m_navigationAllowed = enabled;
    if (!enabled && m_dragStarted) ForceStopDrag();
}

void ScrollNavigationHandler::OnForceScroll(ForceScrollEvent& e) {
    ForceStopDrag();
    int index = static_cast<int>(e.ScreenType);
    if (index != State::CurrentScreenIndex()) Scroll(index, /*isDrag=*/false);
}

void ScrollNavigationHandler::OnPopupOpened(const Ref<ui::Popup>& popup) {
    if (popup.As<ui::InputBlockerPopup>()) return;
    ClearFlyingObjects();
    if (popup.As<contracts::IGenericPlayPopup>()) {  // The play popup always belongs to the play page.
        if (m_scrollRoutine) m_navigationAllowed = true;
        m_scrollRoutine.Stop();
        if (!State::IsOnPlayScreen()) {
            State::SetCurrentScreenIndex(HOME);
            Signals::Send(contracts::MetaScreenChangedSignal{.MetaScreenIndex = HOME});
        }
    }
    ForceStopDrag();
}

// --- Dragging.

void ScrollNavigationHandler::OnDragBegin(Pointer&) {
    if (!m_navigationAllowed) return;
    m_dragStarted = true;
    m_dragStartX = ScrollX();
}

void ScrollNavigationHandler::OnDrag(Pointer& pointer) {
    if (!m_dragStarted) return;
    float x = ScrollX() + pointer.delta.x / Canvas::RootOf(*Owner())->ScaleFactor() * m_dragStrength;
    bool pastEdge = x > m_dragStartX ? m_leftDragConstrained : m_rightDragConstrained;
    SetScrollX(m_limitScrollingOnEdges && pastEdge ? m_dragStartX : x);
}

void ScrollNavigationHandler::OnDragEnd(Pointer&) {
    if (!std::exchange(m_dragStarted, false)) return;
    float moved = ScrollX() - m_dragStartX;
    int neighbour = State::CurrentScreenIndex() + (moved > 0 ? -1 : 1);
    bool exists = neighbour >= State::MinScreenIndex() && neighbour <= State::MaxScreenIndex();
    if (m_navigationAllowed && std::abs(moved) > m_swipeMinDistance && exists)
        Scroll(neighbour, /*isDrag=*/true);
    else
        StartSlide(State::CurrentScreenIndex());
}

void ScrollNavigationHandler::OnGlobalDrag(GlobalDragEvent& e) {
    switch (e.Type) {
        case DragType::Begin: return OnDragBegin(e.PointerEventData);
        case DragType::Drag: return OnDrag(e.PointerEventData);
        case DragType::End: return OnDragEnd(e.PointerEventData);
    }
}

COMPONENT(ScrollNavigationHandler);

// --- MainNavigationNestedScroll

void MainNavigationNestedScroll::OnDragBegin(Pointer& pointer) {
    Vec2 moved = pointer.position - pointer.pressPosition;
    float across = std::abs(moved.x), along = std::abs(moved.y);
    m_captureEvents = (!IsHorizontal() && across > along) || (!IsVertical() && along > across);
    m_captureEvents ? m_dragEvent.SendEvent(DragType::Begin, pointer) : ExtendedScrollRect::OnDragBegin(pointer);
}

void MainNavigationNestedScroll::OnDrag(Pointer& pointer) {
    m_captureEvents ? m_dragEvent.SendEvent(DragType::Drag, pointer) : ExtendedScrollRect::OnDrag(pointer);
    m_lastEventData = pointer;
}

void MainNavigationNestedScroll::OnDragEnd(Pointer& pointer) {
    bool captured = std::exchange(m_captureEvents, false);
    captured ? m_dragEvent.SendEvent(DragType::End, pointer) : ExtendedScrollRect::OnDragEnd(pointer);
    m_lastEventData = {};
}

void MainNavigationNestedScroll::OnDisabled() {
    if (std::exchange(m_captureEvents, false)) m_dragEvent.SendEvent(DragType::End, m_lastEventData);
    ExtendedScrollRect::OnDisabled();
}

COMPONENT(MainNavigationNestedScroll);

}  // namespace game::shell
