// ScrollRectDragRefresh refreshes the scroll view on its object when the player pulls it down past its top and lets go.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"

namespace game::ui {

class ScrollRectDragRefresh : public Component, public IDrag, public IDragEnd {
public:
    void Describe(Fields& f) override { f("m_pullDistance", m_pullDistance)("m_threshold", m_threshold); }

    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

    void Setup(Func<Task<>> onRequestRefresh, const Ref<Entity>& refreshIcon);

    void Active(bool active) { m_active = active; }

private:
    float PullBeyondTop() const;
    Task<> RefreshAsync();
    void UpdateIcon();

    float m_pullDistance = 40;  // In design pixels.
    float m_threshold = 30;     // The finger must have moved down by this many screen pixels.
    Ref<Entity> m_refreshingIcon;
    Func<Task<>> m_onRequestRefresh;
    bool m_active = false, m_isArmed = false, m_refreshing = false;
};

}  // namespace game::ui
