// ScrollableBadgeColumn: the viewport of a badge column. It can turn the column into a list that scrolls, with soft
// edges, arrows, and a bottom limit.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class FitToContent;
}  // namespace game

namespace game::shell {

class ScrollableBadgeColumn : public runtime::SceneBehaviour {
public:
    static constexpr float HorizontalClipOverflow = 600;  // Badges may stick out this far at the sides.
    static constexpr int ArrowPulseVibrato = 3;

    void Describe(Fields& f) override;

    void OnAwake() override { EnsureInitialized(); }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateUpdate() override;

    bool IsScrollEnabled() const { return m_isScrollEnabled; }

    void SetScrollEnabled(bool enabled);
    void SetTopInset(float inset);
    void LockInput();  // Locks are counted.
    void UnlockInput();
    Task<> ScrollIntoViewAsync(Ref<Entity> target, CancelToken ct);  // A cancellation ends it without an error.
    void SetArrowsVisible(bool top, bool bottom);

    const Ref<Entity>& Content() const;
    RectTransform& Viewport();
    float MaxScrollY();

private:
    void EnsureInitialized();
    float ContentY() const;
    float GetContentYToShow(Entity& target);
    void UpdateBottomEdge();
    void UpdateOverflow();
    void UpdateInputState();
    void ShowArrow(const Ref<Entity>& arrow, bool show);
    void KillScrollTween();

    Ref<ScrollView> m_scrollRect;
    Ref<Mask> m_mask;
    Ref<FitToContent> m_contentSizeFitter;
    Ref<Entity> m_bottomLimit, m_topArrow, m_bottomArrow;
    float m_edgeSoftness = 40, m_scrollIntoViewMargin = 20, m_scrollIntoViewDuration = 0.35f;
    float m_bottomLimitMargin = 40, m_arrowScrollThreshold = 2;
    float m_arrowPulseStrength = 0.2f, m_arrowPulseDuration = 0.6f;

    Vec2 m_viewportDefaultOffsetMin, m_viewportDefaultOffsetMax;
    std::optional<float> m_lastLimitTopWorldY;
    int m_inputLocks = 0;
    bool m_initialized = false, m_isScrollEnabled = false, m_contentOverflows = false;
    Ref<Tween> m_scrollTween;
};

}  // namespace game::shell
