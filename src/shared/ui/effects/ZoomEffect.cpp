#include "shared/ui/effects/ZoomEffect.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/data/StoredFields.h"

namespace game::ui {

void ZoomEffectParameters::Describe(Fields& f) {
    STORED(ZoomMax, ZoomInDuration, ZoomOutDuration, EffectEasePower, PositionOffset);
}

void ZoomEffect::Describe(Fields& f) { STORED(m_canvasGroup, m_parameters); }

bool ZoomEffect::IsZooming() const { return m_restPosition.has_value(); }

void ZoomEffect::StartZoomEffect(bool isZoomIn, Action<> onDone,
                                 std::optional<ZoomEffectParameters> overrideParameters) {
    if (overrideParameters) m_parameters = *overrideParameters;
    m_zoom.Stop();
    m_zoom = StartRoutine(ZoomEffectCoroutine(isZoomIn, std::move(onDone)));
}

Routine ZoomEffect::ZoomEffectCoroutine(bool isZoomIn, Action<> onDone) {
    m_canvasGroup->SetInteractable(false);
    if (!m_restPosition) m_restPosition = Owner()->LocalPosition();
    if (isZoomIn) {
        m_canvasGroup->SetAlpha(0);
        co_await Drawing::ReadPages(Owner());
    }
    float duration = isZoomIn ? m_parameters.ZoomInDuration : m_parameters.ZoomOutDuration;
    for (float progress = 0; progress < 1; co_await Frames()) {
        progress = duration > 0 ? std::min(1.0f, progress + Time::Delta() / duration) : 1;
        float away = std::pow(isZoomIn ? 1 - progress : progress, m_parameters.EffectEasePower);
        m_canvasGroup->SetAlpha(1 - away);
        Owner()->SetLocalScale(Lerp(1.0f, m_parameters.ZoomMax, away));
        Owner()->SetLocalPosition(*m_restPosition + m_parameters.PositionOffset * away);
    }
    Owner()->SetLocalPosition(*std::exchange(m_restPosition, {}));
    m_canvasGroup->SetInteractable(true);
    if (onDone) onDone();
}

COMPONENT(ZoomEffect);

}  // namespace game::ui
