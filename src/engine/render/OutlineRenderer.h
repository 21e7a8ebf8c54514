// OutlineRenderer: a coloured edge around everything its object shows, children included, whatever draws it. Faint
// colours give a soft glow. Several outlines of a lower order than the sprites join around those that touch.
//   "OutlineRenderer": { "width": 9, "color": "#ffffff", "order": -1 }
#pragma once
#include "engine/render/Renderer.h"

namespace game {

class OutlineRenderer : public Renderer {
public:
    OutlineRenderer() { m_behind = true; }

    void Describe(Fields& f) override;
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    float Width() const { return m_width; }

    void SetWidth(float width) { m_width = width; }

private:
    float InWorld() const;
    template <class F> void ForEach(F&& use) const;
    float m_width = 8;  // In pixels of the art.
};

}  // namespace game
