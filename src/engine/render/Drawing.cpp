#include "engine/render/Drawing.h"

#include "engine/core/Game.h"
#include "engine/render/GlPainter.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Renderer*> s_renderers;
int s_groups = 0;  // without any, no renderer looks for its own

// Where something stands among others: by its outermost group, then within it.
struct Place {
    int layer, order, tree;
    auto operator<=>(const Place&) const = default;
};
struct Sorted {
    std::array<Place, 4> places;  // more groups within each other than three count as one
    int depth = 0;
    Renderer* renderer;
};
void AddGroups(Entity* e, Sorted& s) {
    if (!e) return;
    AddGroups(e->Parent().Ptr(), s);
    auto group = e->Find<SortingGroup>();
    if (!group || !group->IsActiveAndEnabled() || group->GetRank() == SortingGroup::Rank::Ignored) return;
    if (group->GetRank() == SortingGroup::Rank::Outermost) s.depth = 0;
    if (s.depth == 3) return;
    s.places[static_cast<std::size_t>(s.depth++)] = {group->SortingLayer(), group->Order(), e->DrawOrder()};
}

void (*s_makeCurrent)() = nullptr;

GlPainter& Device() {
    if (!s_makeCurrent) throw Error("there is no graphics device");
    s_makeCurrent();
    return GlPainter::Get();
}
}  // namespace

void Drawing::Add(Renderer& r) { s_renderers.push_back(&r); }
void Drawing::Remove(Renderer& r) { std::erase(s_renderers, &r); }
void Drawing::CountGroups(int more) { s_groups += more; }

void Drawing::Sort(std::vector<Renderer*>& some) {
    std::vector<Sorted> all;
    for (auto* r : some) {
        Sorted s;
        s.renderer = r;
        if (s_groups) AddGroups(r->OwnerPtr(), s);
        s.places[static_cast<std::size_t>(s.depth++)] = {r->SortingLayer(), r->Order(), r->OwnerPtr()->DrawOrder()};
        all.push_back(s);
    }
    std::stable_sort(all.begin(), all.end(), [](const Sorted& a, const Sorted& b) {
        return std::lexicographical_compare(a.places.begin(), a.places.begin() + a.depth, b.places.begin(),
                                            b.places.begin() + b.depth);
    });
    for (std::size_t i = 0; i < all.size(); ++i) some[i] = all[i].renderer;
}
std::vector<Renderer*> Drawing::SeenBy(const Camera& camera) {
    Area view = camera.View();
    if (float angle = camera.OwnerPtr()->Angle(); angle != 0)
        view = Affine::Of(view.Center(), angle, {1, 1}).Bounds(Area::Around({}, view.Size()));
    std::vector<Renderer*> seen;
    for (auto* r : s_renderers)
        if (camera.Mask() >> r->OwnerPtr()->Layer() & 1 && r->Bounds().Overlaps(view)) seen.push_back(r);
    Sort(seen);
    return seen;
}
void Drawing::Draw(const Camera& camera, Painter& painter) {
    for (auto* r : SeenBy(camera)) {
        float fade = FadeGroup::At(*r->OwnerPtr());
        if (fade <= 0) continue;
        painter.SetFade(fade);
        Guarded("Draw", [&] { r->Draw(painter); });
    }
    painter.SetFade(1);
}

void Drawing::SetDevice(void (*makeCurrent)()) { s_makeCurrent = makeCurrent; }

static void Show(const Camera& camera, GlPainter& painter, int height) {
    if (auto background = camera.Background()) painter.Clear(*background);
    Vec2 view = camera.ViewSize();
    auto* e = camera.OwnerPtr();
    painter.SetView(Affine::Of(e->Position(), e->Angle(), view * 0.5f).Inverse(), view.y / static_cast<float>(height));
    Drawing::Draw(camera, painter);
    painter.Flush();
}
void Drawing::ToWindow(int width, int height) {
    auto& painter = Device();
    painter.ToWindow(width, height);
    painter.Clear({0, 0, 0, 1});
    for (auto& camera : Camera::All()) Show(*camera, painter, height);
}
Ref<Texture> Drawing::Picture() {
    auto& painter = Device();
    auto picture = New<Texture>(static_cast<int>(Screen::Size().x), static_cast<int>(Screen::Size().y));
    painter.ToTexture(picture);
    painter.Clear({0, 0, 0, 1});
    for (auto& camera : Camera::All()) Show(*camera, painter, picture->Height());
    painter.ReadBack(*picture);
    return picture;
}
Ref<Texture> Drawing::Picture(const Camera& camera, int width, int height) {
    auto& painter = Device();
    auto picture = New<Texture>(width, height);
    painter.ToTexture(picture);
    painter.Clear({0, 0, 0, 0});
    Camera::Shape shape(camera, static_cast<float>(width) / static_cast<float>(height));
    Show(camera, painter, height);
    painter.ReadBack(*picture);
    return picture;
}

}  // namespace game
