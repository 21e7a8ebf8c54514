// ScrollNavigationHandler: the pager of the home screen. It lays out the five pages side by side and slides between
// them.
//   Scenes::Find<ScrollNavigationHandler>()->ScrollToShopScreen();
#pragma once
#include "engine/core/Curve.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/scrolling/ScrollViews.h"
#include "shared/Forward.h"
#include "shared/ui/controls/MetaNavigationState.h"

namespace game::shell {

class ScrollNavigationHandler : public runtime::SceneBehaviour,
                                public IDragBegin,
                                public IDrag,
                                public IDragEnd,
                                public IResized {
public:
    using ScreenType = ui::MetaNavigationState::ScreenType;

    struct GlobalDragEvent {  // A list inside a page sends this to hand a drag over to the pager.
        ENUM_MEMBER(DragType, Begin, Drag, End)

        DragType Type = DragType::Begin;
        Pointer PointerEventData;

        void SendEvent(DragType type, const Pointer& pointer);
    };

    struct ForceScrollEvent {  // Asks the pager to go to a page.
        ScrollNavigationHandler::ScreenType ScreenType = ScrollNavigationHandler::ScreenType::Home;
    };

    // Screens taller than 2.1 : 1 get pages of that shape, scaled down to fit the width.
    static float GetNarrowAspectContentScale(Vec2 viewport);

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnResized() override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

    void ScrollToShopScreen();
    void ScrollToAlbumScreen(bool autoTriggered = false, const std::string& trigger = "",
                             const std::string& triggerValue = "");
    void ScrollToPlayScreen();
    void ScrollToTeamsScreen();
    void ScrollToLeaderboardScreen(bool fromLeagues = false);
    void EnableScrollNavigation(bool enabled);

    const Ref<Entity>& FlyingObjectsContainer() const { return m_flyingObjectsContainer; }

    float TransitionTime() const { return m_transitionTime; }

    const Curve& TransitionCurve() const { return m_transitionCurve; }

    // --- For the leagues, which put their own tab in the place of the classic one.
    Actions<>& OnLeaderboardScroll() { return m_onLeaderboardScroll; }  // Fires while the last page is in view.

    const Ref<Entity>& LeaderboardTabHolder() const { return m_leaderboardTabHolder; }

    const Ref<Entity>& OldLeaderboardTab() const { return m_oldLeaderboardTab; }

private:
    void ScrollToTab(int index);
    void ScrollWithAnalytics(ScreenType screen, const std::string& name, bool autoTriggered = false,
                             const std::string& trigger = "", const std::string& triggerValue = "");
    void Scroll(int index, bool isDrag);
    void StartSlide(int index);
    Routine ScrollToIndex(int index);
    void InitializeScreens();
    void UpdateScreenVisibility();
    void ForceStopDrag();
    void SnapToCurrentPage();
    void UpdateConstraints();
    void ClearFlyingObjects();
    void OnGlobalDrag(GlobalDragEvent& e);
    void OnForceScroll(ForceScrollEvent& e);
    void OnPopupOpened(const Ref<ui::Popup>& popup);
    float ScrollX() const;
    void SetScrollX(float x);
    float PageX(int index) const;

    std::vector<Ref<Entity>> m_screens;
    Ref<Entity> m_navigationTransform, m_referenceTransform, m_playScreenBackgroundParentTransform;
    Ref<Entity> m_flyingObjectsContainer, m_leaderboardTabHolder, m_oldLeaderboardTab;
    Ref<ui::CompositeStateSwitcher> m_navigationStateSwitcher;
    float m_transitionTime = 0.1f;
    Curve m_transitionCurve = Curve::Linear(0, 0, 1, 1);
    float m_dragStrength = 2, m_swipeMinDistance = 0;
    bool m_limitScrollingOnEdges = true;

    bool m_navigationAllowed = true, m_dragStarted = false;
    bool m_leftDragConstrained = false, m_rightDragConstrained = false;
    float m_dragStartX = 0;
    RoutineHandle m_scrollRoutine;
    Actions<> m_onLeaderboardScroll;
};

// A scroll view inside a page. A drag across its own direction pages the home screen instead.
class MainNavigationNestedScroll : public ui::ExtendedScrollRect {
public:
    void OnDragBegin(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;
    void OnDisabled() override;

private:
    bool m_captureEvents = false;
    Pointer m_lastEventData;
    ScrollNavigationHandler::GlobalDragEvent m_dragEvent;
};

}  // namespace game::shell
