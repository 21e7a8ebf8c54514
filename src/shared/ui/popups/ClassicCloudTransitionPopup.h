// ClassicCloudTransitionPopup: the transition in which clouds slide in from the edges of the screen.
#pragma once
#include "engine/core/Curve.h"
#include "shared/ui/popups/CloudTransitionPopup.h"

namespace game::ui {

class ClassicCloudTransitionPopup : public CloudTransitionPopup {
public:
    static constexpr float MoveDistanceScale = 0.75f;  // A share of the longer side of the screen.

    void Describe(Fields& f) override;
    void Init(const Ref<PopupHost>& host, const Content& content) override;

    void SetupRewardLevel() override {}

    void OnResized() override {}

protected:
    bool SetupTutorialMode(records::TransitionSource) override { return false; }

    void InitTransition() override;

    void TweenIn(float t) override { SetCloudsOut(1 - m_inOutCurve.Evaluate(Clamp01(t))); }

    void TweenOut(float t) override { SetCloudsOut(m_inOutCurve.Evaluate(Clamp01(t))); }

private:
    void SetCloudsOut(float amount);

    Ref<Entity> m_cloudRoot;  // Its children are anchors, and the first child of each anchor is a cloud.
    Curve m_inOutCurve = Curve::Smooth(0, 0, 1, 1);
    std::vector<std::pair<Ref<Entity>, Vec2>> m_clouds;  // Each cloud with its position outside the screen.
};

}  // namespace game::ui
