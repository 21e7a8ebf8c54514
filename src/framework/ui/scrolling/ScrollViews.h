// Small variants of the engine's scroll view.
#pragma once
#include "engine/ui/ScrollView.h"

namespace game::ui {

// Gives a drag across its own direction to every drag handler above it, not only to the nearest one.
class ScrollRectExtension : public ScrollView {
public:
    void OnPotentialDrag(Pointer& pointer) override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDrag(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

private:
    template <class Handler> void DoForParents(Pointer& pointer);

    bool m_routeToParent = false;
};

class ExtendedScrollRect : public ScrollView {
public:
    // A drag is ignored once its camera is gone.
    void OnDrag(Pointer& pointer) override;

    Vec2 ContentDragStartPosition() const { return DragStartPosition(); }
};

// Stacks elements downwards and shows the newest. The content has its pivot at the top, the elements in the middle.
class VerticalScrollList : public ScrollView {
public:
    void OnAwake() override { FitContent(); }

    void Add(const Ref<Entity>& element);

private:
    void FitContent();

    float m_contentHeight = 0;
};

}  // namespace game::ui
