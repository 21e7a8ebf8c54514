/*
 * Works out a clip for each mask, from the outermost inwards, and remembers it for the view. Each
 * clip starts as a copy of the one outside it; Make then narrows its box and, if a box cannot
 * express the shape, draws a cover texture that includes the outer cover.
 */
#include "engine/render/Covers.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {

const Area VIEW{{-1, -1}, {1, 1}};

// True without a turn or with quarter turns, when a rectangle's image is again an upright
// rectangle.
bool IsUpright(const Affine& a) {
    constexpr float LEAST = 1e-5f;
    return (std::abs(a.b) < LEAST && std::abs(a.c) < LEAST) || (std::abs(a.a) < LEAST && std::abs(a.d) < LEAST);
}

Area BoundsOf(const Surroundings& masked) {
    if (masked.mask->GetShape() == Mask::Shape::Area) return masked.owner->World().Bounds(masked.mask->Local());
    std::optional<Area> all;
    for (auto& r : masked.owner->FindAll<Renderer>())
        if (r->IsActiveAndEnabled()) all = all ? all->Joined(r->Bounds()) : r->Bounds();
    return all.value_or(Area());
}
}  // namespace

const GlPainter::Clip& Covers::Of(const Surroundings* masked) {
    if (!masked) return m_open;
    auto [it, fresh] = m_clips.try_emplace(masked);
    if (fresh) {
        // The outer clip must be finished first, as Make draws through its cover. The recursion
        // adds entries, but a map leaves references to existing ones valid.
        it->second = Of(masked->outer->Masked(*masked->owner));
        Make(*masked, it->second);
    }
    return it->second;
}

// clip: what the masks outside this one leave.
void Covers::Make(const Surroundings& masked, GlPainter::Clip& clip) {
    auto& mask = *masked.mask;
    // An inverted mask shows what lies outside its shape, so its bounds must not narrow the box.
    if (!mask.IsInverted()) clip.box = clip.Within(m_view.toClip.Bounds(BoundsOf(masked)));
    bool onlyBox = mask.GetShape() == Mask::Shape::Area && !mask.IsInverted() && mask.Soft() <= 0 &&
                   IsUpright(m_view.toClip * masked.owner->World());
    if (clip.IsEmpty() || onlyBox) return;

    auto view = m_view.Part(clip.box);  // With whole pixels, the cover is as sharp as what it covers.
    auto cover = m_painter.Spare(view.width, view.height);
    m_painter.ToTexture(cover);
    m_painter.Clear({0, 0, 0, 0});
    m_painter.SetView(view);
    // The target is only the box's part of the view, so the full range is open. The outer cover
    // still applies, and one texture thus stands for all the masks so far.
    m_painter.SetClip({VIEW, clip.cover, clip.toCover});
    // Fills everything, then the shape erases its own part.
    if (mask.IsInverted()) {
        m_painter.Quad(nullptr, view.toClip.Inverse(), VIEW, {});
        m_painter.SetErasing(true);
    }
    Guarded("mask", [&] { DrawShape(masked); });
    m_painter.SetErasing(false);

    // The spare texture can be larger than the view, so only this fraction of it is used.
    Vec2 used(static_cast<float>(view.width) / static_cast<float>(cover->Width()),
              static_cast<float>(view.height) / static_cast<float>(cover->Height()));
    clip.cover = cover;
    // Leads from -1..1 to the used part of the texture, with y flipped. If half the width is used,
    // x = 1 arrives at 0.25 + 0.25 = 0.5 and x = -1 at 0.
    clip.toCover = Affine{used.x / 2, 0, 0, -used.y / 2, used / 2} * view.toClip;
}

void Covers::DrawShape(const Surroundings& masked) {
    auto& mask = *masked.mask;
    if (mask.GetShape() == Mask::Shape::Picture) {
        for (auto& r : masked.owner->FindAll<Renderer>())
            if (r->IsActiveAndEnabled()) r->Draw(m_painter);
        return;
    }
    static auto& s_material = *new Ref<Material>;
    if (!s_material) {
        s_material = New<Material>();
        s_material->shader = "soft_edge";
    }
    Area area = mask.Local();
    Vec2 size = area.Size(), scale = masked.owner->WorldScale();
    float pixel = m_view.pixelSize / std::max(1e-6f, std::abs(scale.x));  // Turned edges are smooth with the least one.
    // The edge is at least one screen pixel wide, in the mask's own units: a pixel of 0.01 world
    // units at scale 2 is 0.005.
    float soft = std::max(mask.Soft(), pixel);
    MaterialValues values;
    values.vectors["_soft"] = {soft / size.x, soft / size.y};
    m_painter.Quad(nullptr, masked.owner->World(), area, {}, {}, {0, 0, 0, 1}, s_material.Ptr(), &values);
}

}  // namespace game
