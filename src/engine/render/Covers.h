// Covers computes what masks leave visible in one camera's view. An upright rectangle only narrows the clip box. Any
// other mask is drawn into a texture, which then covers the objects below the mask.
#pragma once
#include "engine/render/GlPainter.h"
#include "engine/render/Surroundings.h"

namespace game {

class Covers {
public:
    Covers(GlPainter& painter, const GlPainter::View& view) : m_painter(painter), m_view(view) {}

    // The argument comes from Surroundings::Masked. The first call for a mask draws it and changes the painter's
    // target.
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
