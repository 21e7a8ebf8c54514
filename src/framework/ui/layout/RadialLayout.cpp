#include "framework/ui/layout/RadialLayout.h"

#include "engine/core/Game.h"

namespace game::ui {

void RadialLayout::Describe(Fields& f) {
    auto& s = m_settings;
    f("radius", s.radius)("clockwise", s.clockwise)("minAngle", s.minAngle)("maxAngle", s.maxAngle);
    f("startAngle", s.startAngle)("customRebuild", s.customRebuild);
    f("startElementAngle", s.startElementAngle)("rotateElements", s.rotateElements);
    f("expandChildWidth", s.expandChildWidth)("childWidthFactor", s.childWidthFactor)("maxWidthFactor",
                                                                                      s.maxWidthFactor);
    f("childWidthFromRadius", s.childWidthFromRadius)("childWidthRadiusFactor", s.childWidthRadiusFactor);
    f("expandChildHeight", s.expandChildHeight)("childHeight", s.childHeight);
    f("childHeightFromRadius", s.childHeightFromRadius)("childHeightRadiusFactor", s.childHeightRadiusFactor);
}

void RadialLayout::OnEnabled() {
    LayoutGroup::OnEnabled();
    CalculateRadial();
}

void RadialLayout::Set(const Settings& settings) {
    if (std::exchange(m_settings, settings) != settings) OnValueChanged();
}

void RadialLayout::Change(float Settings::* field, float value) {
    if (std::exchange(m_settings.*field, value) != value) OnValueChanged();
}

void RadialLayout::OnValueChanged() {
    if (m_settings.customRebuild) CalculateRadial();
}

void RadialLayout::CalculateRadial() {
    auto& s = m_settings;
    auto children = Children();
    if (children.empty()) return;
    OwnerPtr()->Rect().SetSizeDelta({2 * s.radius, 2 * s.radius});

    auto gaps = static_cast<float>(children.size() - 1);
    float fullSpread = 360 * gaps / (gaps + 1);
    float low = std::min(s.minAngle, fullSpread), cut = std::min(360 - s.maxAngle, fullSpread);
    float step = gaps > 0 ? (fullSpread - low - cut) / gaps : 0;
    float widthStep = gaps > 0 ? std::min(step, s.maxWidthFactor) : s.maxWidthFactor;

    float angle = s.startAngle + low;
    for (auto* child : children) {
        child->Rect().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        child->Rect().SetPivot({0.5f, 0.5f});
        child->SetLocalPosition(Vec2(s.radius, 0).Turned(angle));
        child->SetLocalAngle(s.startElementAngle + (s.rotateElements ? angle : 0));
        Resize(*child, widthStep);
        angle += s.clockwise ? -step : step;
    }
}

void RadialLayout::Resize(Entity& child, float widthStep) const {
    auto& s = m_settings;
    Vec2 size = child.Rect().SizeDelta();
    if (s.expandChildWidth)
        size.x = s.childWidthFactor * widthStep * (s.childWidthFromRadius ? s.radius * s.childWidthRadiusFactor : 1);
    if (s.expandChildHeight)
        size.y = s.childHeight * (s.childHeightFromRadius ? s.radius * s.childHeightRadiusFactor : 1);
    child.Rect().SetSizeDelta(size);
}

COMPONENT(RadialLayout);

}  // namespace game::ui
