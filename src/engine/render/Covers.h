// Covers: what masks leave open in one camera's view. An upright area only narrows the box that is drawn to; any other
// mask is drawn into a texture of its own, which then covers what lies below the mask.
#pragma once
#include "engine/render/GlPainter.h"
#include "engine/render/Surroundings.h"

namespace game {

class Covers {
public:
    Covers(GlPainter& painter, const GlPainter::View& view) : m_painter(painter), m_view(view) {}

    // masked: as Surroundings::Masked gives it. The first call for a mask draws it and leaves the painter elsewhere.
    const GlPainter::Clip& Of(const Surroundings* masked);

private:
    void Make(const Surroundings& masked, GlPainter::Clip& clip);
    void DrawShape(const Surroundings& masked);

    GlPainter& m_painter;
    GlPainter::View m_view;
    GlPainter::Clip m_open;
    std::map<const Surroundings*, GlPainter::Clip> m_clips;
};

}  // namespace game
