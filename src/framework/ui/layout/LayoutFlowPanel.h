// Lines up the children that were added to it, when it is asked to. Children are anchored by their upper left corners.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class LayoutFlowPanel : public runtime::SceneBehaviour {
public:
    ENUM_MEMBER(AlignmentType, VerticalTop, VerticalCenter, VerticalBottom, HorizontalLeft, HorizontalCenter,
                HorizontalRight)

    void Describe(Fields& f) override { f("m_alignment", m_alignment)("m_expandSelf", m_expandSelf); }

    void Add(const Ref<Entity>& child);
    void Clear();

    void DetachChildren() { m_children.clear(); }

    void LayoutChildren();

    AlignmentType Alignment() const { return m_alignment; }

    void SetAlignment(AlignmentType alignment);

private:
    AlignmentType m_alignment = AlignmentType::VerticalTop;
    bool m_expandSelf = false;  // The panel takes the total length of its children.
    std::vector<Ref<Entity>> m_children;
};

}  // namespace game::ui
