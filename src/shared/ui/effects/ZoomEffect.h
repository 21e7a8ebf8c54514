// ZoomEffect opens and closes a full-screen popup: its content fades in while it shrinks to its normal size.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"

namespace game::ui {

struct ZoomEffectParameters {
    float ZoomMax = 1.5f;                                 // The scale at which the content is invisible.
    float ZoomInDuration = 0.5f, ZoomOutDuration = 0.3f;  // In seconds.
    float EffectEasePower = 2;
    Vec2 PositionOffset;  // The offset at which the content is invisible.

    void Describe(Fields& f);
};

class ZoomEffect : public Component {
public:
    void Describe(Fields& f) override;

    // It replaces a running zoom, whose callback is then not called. Given parameters stay in use for later zooms.
    void StartZoomEffect(bool isZoomIn, Action<> onDone, std::optional<ZoomEffectParameters> overrideParameters = {});
    bool IsZooming() const;

    float ZoomInDuration() const { return m_parameters.ZoomInDuration; }

private:
    Routine ZoomEffectCoroutine(bool isZoomIn, Action<> onDone);

    Ref<CanvasGroup> m_canvasGroup;
    ZoomEffectParameters m_parameters;
    std::optional<Vec2> m_restPosition;  // It is set during a zoom.
    RoutineHandle m_zoom;
};

}  // namespace game::ui
