/*
 * Switches a badge column between a fixed layout and a list that scrolls, and keeps its edges,
 * dragging and arrows up to date. SetScrollEnabled chooses the mode, and while scrolling is on,
 * OnLateUpdate follows the bottom limit, checks for overflow and sets the arrows. Dragging needs
 * three things at once: scroll mode, content that overflows and no input lock. UpdateInputState
 * combines them, so code that changes one of them must call it afterwards. The viewport's first
 * offsets are kept as the base for both edges, so repeated changes don't add up.
 */
#include "meta/shell/badges/ScrollableBadgeColumn.h"

#include "engine/render/Mask.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "framework/data/StoredFields.h"

namespace game::shell {

// The tolerance grows with the values: near 1000 it is about 0.001, while nothing but 0 is near 0.
static bool IsNear(float a, float b) { return std::abs(a - b) <= 1e-6f * std::max(std::abs(a), std::abs(b)); }

void ScrollableBadgeColumn::Describe(Fields& f) {
    STORED(m_scrollRect, m_mask, m_contentSizeFitter, m_bottomLimit, m_topArrow, m_bottomArrow);
    STORED(m_edgeSoftness, m_scrollIntoViewMargin, m_scrollIntoViewDuration, m_bottomLimitMargin);
    STORED(m_arrowScrollThreshold, m_arrowPulseStrength, m_arrowPulseDuration);
}

void ScrollableBadgeColumn::EnsureInitialized() {
    // Viewport() may bring us here before OnAwake. The default offsets must be read once, before
    // an inset or the bottom limit changes them.
    if (std::exchange(m_initialized, true)) return;
    m_viewportDefaultOffsetMin = Owner()->Rect().OffsetMin();
    m_viewportDefaultOffsetMax = Owner()->Rect().OffsetMax();
    // The soft side edges lie far outside the badges, so only the top and the bottom fade. The first badge may have a
    // mark that sticks out, so the top fades above it.
    m_mask->SetPadding({{-HorizontalClipOverflow, 0}, {-HorizontalClipOverflow, -m_edgeSoftness}});
    m_mask->SetSoft(std::nearbyint(m_edgeSoftness));
    m_scrollRect->SetEnabled(false);
}

void ScrollableBadgeColumn::OnEnabled() {
    // SetScrollEnabled doesn't register an inactive column, so a mode chosen meanwhile takes
    // effect here.
    if (m_isScrollEnabled) RegisterLateUpdate();
}

void ScrollableBadgeColumn::OnDisabled() {
    UnregisterLateUpdate();
    // Locks don't outlast a disabling. An unlock that comes later stops at zero.
    m_inputLocks = 0;
    KillScrollTween();
    UpdateInputState();
}

const Ref<Entity>& ScrollableBadgeColumn::Content() const { return m_scrollRect->Content(); }

RectTransform& ScrollableBadgeColumn::Viewport() {
    EnsureInitialized();
    return Owner()->Rect();
}

float ScrollableBadgeColumn::MaxScrollY() { return Content()->Rect().Size().y - Viewport().Size().y; }

float ScrollableBadgeColumn::ContentY() const { return Content()->Rect().AnchoredPosition().y; }

void ScrollableBadgeColumn::SetTopInset(float inset) {
    // This call must come first, since it may be what fills the default offsets used below.
    auto& viewport = Viewport();
    viewport.SetOffsets(viewport.OffsetMin(), {viewport.OffsetMax().x, m_viewportDefaultOffsetMax.y - inset});
}

void ScrollableBadgeColumn::SetScrollEnabled(bool enabled) {
    m_isScrollEnabled = enabled;
    KillScrollTween();
    m_scrollRect->Stop();

    auto& content = Content()->Rect();
    // A scrolling list hangs from the top edge with its pivot there, so its height can come from
    // the size fitter and y = 0 shows its start. A fixed column stretches over the whole viewport
    // instead.
    content.SetAnchors({0, enabled ? 1.0f : 0.0f}, {1, 1});
    content.SetPivot({0.5f, enabled ? 1 : 0.5f});
    content.SetAnchoredPosition({});
    content.SetSizeDelta({});
    m_contentOverflows = false;
    m_lastLimitTopWorldY.reset();
    UpdateBottomEdge();

    if (enabled && IsActiveAndEnabled()) {
        RegisterLateUpdate();
    } else {
        UnregisterLateUpdate();
        // No late update follows to hide the arrows, so it is done here.
        SetArrowsVisible(/*top=*/false, /*bottom=*/false);
    }
    m_contentSizeFitter->SetEnabled(enabled);
    m_mask->SetEnabled(enabled);
    UpdateInputState();
    Layout::Mark(Content());
}

void ScrollableBadgeColumn::UpdateBottomEdge() {
    auto& viewport = Viewport();
    float bottom = m_viewportDefaultOffsetMin.y;
    if (auto parent = Owner()->Parent(); m_isScrollEnabled && m_bottomLimit && parent && parent->HasRect()) {
        Vec2 limit = m_bottomLimit->Rect().WorldCorners()[1];
        m_lastLimitTopWorldY = limit.y;
        Area room = parent->Rect().Local();
        float anchorY = Lerp(room.min.y, room.max.y, std::clamp(viewport.AnchorMin().y, 0.0f, 1.0f));
        // The offset counts from the anchor in the parent's space. If the parent spans -500 to
        // 500, the anchor is 0, the limit's top is at -300 and the margin is 40, the offset is
        // -300 + 40 + 500 = 240.
        bottom = parent->ToLocal(limit).y + m_bottomLimitMargin - anchorY;
    }
    viewport.SetOffsets({viewport.OffsetMin().x, bottom}, viewport.OffsetMax());
}

void ScrollableBadgeColumn::OnLateUpdate() {
    if (m_bottomLimit) {
        float limitY = m_bottomLimit->Rect().WorldCorners()[1].y;
        if (!m_lastLimitTopWorldY || !IsNear(limitY, *m_lastLimitTopWorldY)) UpdateBottomEdge();
    }
    UpdateOverflow();
    // With a content height of 900, a viewport of 600 and a threshold of 2, the scroll range is
    // 300: at y = 0 only the bottom arrow shows, at 150 both do, at 300 only the top one.
    SetArrowsVisible(ContentY() > m_arrowScrollThreshold, ContentY() < MaxScrollY() - m_arrowScrollThreshold);
}

void ScrollableBadgeColumn::UpdateOverflow() {
    bool overflows = MaxScrollY() > m_arrowScrollThreshold;
    if (std::exchange(m_contentOverflows, overflows) == overflows) return;
    auto& content = Content()->Rect();
    // Content that fits again can't be dragged back, so it returns to the top here, unless a
    // running tween is still moving it.
    if (!overflows && !(m_scrollTween && m_scrollTween->IsRunning()))
        content.SetAnchoredPosition({content.AnchoredPosition().x, 0});
    UpdateInputState();
}

void ScrollableBadgeColumn::SetArrowsVisible(bool top, bool bottom) {
    ShowArrow(m_topArrow, top);
    ShowArrow(m_bottomArrow, bottom);
}

void ScrollableBadgeColumn::ShowArrow(const Ref<Entity>& arrow, bool show) {
    // This is asked on each late update, so without the early return the pulse would start over
    // all the time.
    if (!arrow || arrow->IsActiveSelf() == show) return;
    Tween::KillAll(arrow);
    // A pulse that was cut short may leave the arrow at an odd size.
    arrow->SetLocalScale(1);
    arrow->SetActive(show);
    if (show)
        PunchScale(arrow, {m_arrowPulseStrength, m_arrowPulseStrength}, m_arrowPulseDuration, ArrowPulseVibrato)
            ->SetUnscaled();
}

void ScrollableBadgeColumn::LockInput() {
    ++m_inputLocks;
    UpdateInputState();
}

void ScrollableBadgeColumn::UnlockInput() {
    m_inputLocks = std::max(0, m_inputLocks - 1);
    UpdateInputState();
}

void ScrollableBadgeColumn::UpdateInputState() {
    if (!m_scrollRect) return;  // It may be destroyed before this component.
    bool draggable = m_isScrollEnabled && m_contentOverflows && m_inputLocks == 0;
    if (!draggable) m_scrollRect->Stop();
    m_scrollRect->SetEnabled(draggable);
}

void ScrollableBadgeColumn::KillScrollTween() {
    if (m_scrollTween) std::exchange(m_scrollTween, nullptr)->Kill();
}

float ScrollableBadgeColumn::GetContentYToShow(Entity& target) {
    Area world = target.Rect().World(), view = Viewport().Local();
    // In a view from -300 to 300 with a margin of 20, a target whose bottom is at -400 gives 120,
    // so the content moves up by that much. If the target sticks out at both ends, the bottom one
    // decides.
    float below = view.min.y + m_scrollIntoViewMargin - Owner()->ToLocal(world.min).y;
    float above = Owner()->ToLocal(world.max).y - (view.max.y - m_scrollIntoViewMargin);
    float y = ContentY() + (below > 0 ? below : above > 0 ? -above : 0);
    return std::clamp(y, 0.0f, std::max(0.0f, MaxScrollY()));
}

Task<> ScrollableBadgeColumn::ScrollIntoViewAsync(Ref<Entity> target, CancelToken ct) {
    if (!m_isScrollEnabled || !target || !target->IsChildOf(Content().Get())) co_return;
    m_scrollRect->Stop();
    KillScrollTween();
    // Pending layout changes must be applied before the target is measured.
    Layout::Update();
    float y = GetContentYToShow(*target);
    if (IsNear(y, ContentY())) co_return;

    // The local copy stays with this call's own tween. If a newer call replaces m_scrollTween
    // during the wait, the Kill at the end doesn't touch the newer tween.
    auto tween = m_scrollTween = AnchoredYTo(Content(), y, m_scrollIntoViewDuration);
    tween->SetEase(Ease::OutCubic)->SetUnscaled();
    co_await Settled(WaitUntil([tween] { return !tween->IsRunning(); }, ct));
    tween->Kill();
}

COMPONENT(ScrollableBadgeColumn);

}  // namespace game::shell
