#include "shared/ui/effects/HighlightTimeController.h"

#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Entity.h"

namespace game::ui {

void HighlightTimeController::OnStart() { m_highlightOutline = Find<Renderer>(); }

void HighlightTimeController::OnFrame() {
    if (m_highlightOutline->IsEnabled())
        m_highlightOutline->Overrides().floats["_time"] = m_seconds += Time::Delta();
    else
        m_seconds = 0;
}

COMPONENT(HighlightTimeController);

}  // namespace game::ui
