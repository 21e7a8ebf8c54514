// Drives the "_time" of a highlight outline's shader. The clock restarts whenever the outline is switched on.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::ui {

class HighlightTimeController : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<Renderer> m_highlightOutline;
    float m_seconds = 0;
};

}  // namespace game::ui
