/*
 * Draws what the cameras see, into the window or a texture. Renderers register in one list, which
 * Refresh brings into drawing order before SeenBy picks those in a camera's view. A Shot prepares
 * masks and fading groups in textures of their own, then draws the renderers over each other.
 * DrawWindow adds blurred sides when the window's shape does not suit the game, and ReadPages
 * loads an object's atlas pages before they are needed. Since preparing a Shot changes the
 * painter's target, the final target is chosen after it.
 */
#include "engine/render/Drawing.h"

#include <deque>
#include <future>

#include "engine/core/Game.h"
#include "engine/render/Covers.h"
#include "engine/render/GlTextures.h"
#include "engine/render/PageFiles.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {

// All renderers in drawing order. Little changes from frame to frame, so the order is kept and only checked.
struct Item {
    Renderer* renderer;  // It is null if the renderer has gone.
    // Kept between frames, and looked up again when the version of the surroundings changes.
    const Surroundings* around = nullptr;
    Surroundings::Key key{};
};

std::vector<Item> s_items;
uint32_t s_surroundings = 0;  // Their version when the items were last checked.

void (*s_makeCurrent)() = nullptr;

GlPainter& Device() {
    if (!s_makeCurrent) throw Error("there is no graphics device");
    // Graphics calls act on the thread's current context, so this comes before each use of the
    // painter.
    s_makeCurrent();
    return GlPainter::Get();
}

// Instead of drawing, it reads the atlas pages that the device lacks, all at the same time.
class PageReader : public Painter {
public:
    explicit PageReader(float pixelSize) : m_pixelSize(pixelSize) {}

    void Triangles(const Ref<Texture>& texture, std::span<const Vertex>, std::span<const uint16_t>, const Material*,
                   const MaterialValues*) override {
        // Of the textures, only atlas pages set "shrinks" in PageFiles::Open. Those already
        // uploaded or already listed are passed over.
        if (!texture || !texture->shrinks || !texture->IsDirty() || std::ranges::count(m_pages, texture)) return;
        m_pages.push_back(texture);
    }

    float PixelSize() const override { return m_pixelSize; }

    const std::vector<Ref<Texture>>& Pages() const { return m_pages; }

    // Returns when all pages are read, because the future of std::async waits for its thread when
    // it is destroyed. Until then m_pages keeps the textures alive, so plain pointers will do.
    void ReadAll() const {
        std::vector<std::future<void>> reading;
        for (auto& page : m_pages) reading.push_back(std::async(std::launch::async, [p = page.Ptr()] { p->Pixels(); }));
    }

private:
    float m_pixelSize;
    std::vector<Ref<Texture>> m_pages;
};

// One camera's picture: its masks are drawn first, then all the rest in one go.
class Shot {
public:
    Shot(const Camera& camera, GlPainter& painter, int width, int height)
        : m_camera(camera), m_painter(painter), m_view(ViewOf(camera, width, height)), m_covers(painter, m_view) {
        for (auto* r : Drawing::SeenBy(camera)) {
            auto& e = *r->OwnerPtr();
            auto& around = Surroundings::Of(e);
            float alpha = around.Alpha() * r->OwnAlpha();
            // A mask may hide the picture on its own object, but not those of the objects below
            // it.
            bool hidden = around.owner == &e && around.mask && !around.mask->ShowsPicture();
            auto& clip = m_covers.Of(around.Masked(e));
            if (alpha <= 0 || hidden || clip.IsEmpty()) continue;
            // The pointer to the clip stays valid because Covers keeps its clips in a map, or in a
            // member for the open one.
            m_seen.push_back({r, &clip, alpha});
            // Layers that fade one by one show through each other: two at 0.5 cover 0.75 where
            // they overlap. They are drawn together first and the result fades once.
            if (alpha < 1 && r->HasLayers()) DrawWhole(m_seen.back());
        }
    }

    void Draw() {
        if (auto background = m_camera.Background()) m_painter.Clear(*background);
        m_painter.SetView(m_view);
        // The first uploaded page starts one reading of all the pages this shot still lacks. Later
        // uploads in the same call do not repeat it.
        bool hasReadAhead = false;
        for (auto& seen : m_seen) {
            m_painter.SetClip(*seen.clip);
            m_painter.SetFade(seen.alpha);
            if (seen.whole)
                m_painter.Quad(seen.whole, seen.place, {{-1, -1}, {1, 1}}, seen.uv);
            else
                Guarded("Draw", [&] { seen.renderer->Draw(m_painter); });
            // A screen that needs one new page mostly needs several.
            if (GlTextures::TakeUploadedPage() && !std::exchange(hasReadAhead, true)) ReadPages();
        }
        // What is drawn next with this painter must not inherit the last renderer's fade.
        m_painter.SetFade(1);
        m_painter.Flush();
    }

private:
    static GlPainter::View ViewOf(const Camera& camera, int width, int height) {
        Vec2 size = camera.ViewSize();
        auto* e = camera.OwnerPtr();
        // The scale is half the view's size, so the inverse leads from the camera's rectangle to
        // -1..1. The last value is the world units in a pixel: a view 6 high on 960 pixels gives
        // 0.00625.
        return {Affine::Of(e->Position(), e->Angle(), size * 0.5f).Inverse(), width, height,
                size.y / static_cast<float>(height)};
    }

    struct Seen {
        Renderer* renderer;
        const GlPainter::Clip* clip;
        float alpha;
        Ref<Texture> whole{};  // This holds its drawing if it fades as a whole.
        Affine place{};        // Leads from -1..1 to the world.
        Area uv{};
    };

    // Draws the renderers once more into a reader, which notes their textures and puts nothing on
    // the screen.
    void ReadPages() const {
        PageReader reader(m_painter.PixelSize());
        for (auto& seen : m_seen) Guarded("Draw", [&] { seen.renderer->Draw(reader); });
        reader.ReadAll();
    }

    void DrawWhole(Seen& seen) {
        Area box = seen.clip->Within(m_view.toClip.Bounds(seen.renderer->Bounds()));
        // Nothing of it is in view. "whole" stays null, and Draw then uses the renderer directly.
        if (box.min.x >= box.max.x || box.min.y >= box.max.y) return;
        auto view = m_view.Part(box);
        seen.whole = m_painter.Spare(view.width, view.height);
        seen.place = view.toClip.Inverse();
        // The spare texture can be larger than asked for: 100 x 50 pixels in one of 128 x 64 use
        // 0.78125 both ways.
        seen.uv.max = {static_cast<float>(view.width) / static_cast<float>(seen.whole->Width()),
                       static_cast<float>(view.height) / static_cast<float>(seen.whole->Height())};
        m_painter.ToTexture(seen.whole);
        m_painter.Clear({0, 0, 0, 0});
        m_painter.SetView(view);
        Guarded("Draw", [&] { seen.renderer->Draw(m_painter); });
    }

    const Camera& m_camera;
    GlPainter& m_painter;
    // Must stay declared before m_covers, which copies it during construction.
    GlPainter::View m_view;
    Covers m_covers;
    std::vector<Seen> m_seen;
};

void DrawInto(GlPainter& painter, const Camera& camera, const Ref<Texture>& texture) {
    // The shape has to last until the drawing is done, as both SeenBy and ViewOf ask the camera
    // for its view.
    Camera::Shape shape(camera, static_cast<float>(texture->Width()) / static_cast<float>(texture->Height()));
    // Constructing the shot draws masks into other textures, so ToTexture comes after it.
    Shot shot(camera, painter, texture->Width(), texture->Height());
    painter.ToTexture(texture);
    painter.Clear({0, 0, 0, 0});
    shot.Draw();
}

// Without a target, it is the window.
void ChooseTarget(GlPainter& painter, const Ref<Texture>& target) {
    if (target)
        painter.ToTexture(target);
    else
        painter.ToWindow();
}

void DrawAll(GlPainter& painter, int width, int height, const Ref<Texture>& target) {
    // Wraps every hour to keep the float precise: just below 3600 its steps are still about
    // 0.00024 seconds. An effect that runs on it jumps at the wrap.
    Material::SetGlobal("seconds", static_cast<float>(std::fmod(Time::Now(), 3600)));
    // These come first, so that the cameras below can show the finished textures in the same
    // frame.
    for (auto& camera : Camera::All())
        if (auto& own = camera->Target()) DrawInto(painter, *camera, own);
    // A deque never moves its elements when it grows at the end. A moved Shot would leave its
    // pointers to clips behind. All shots are built before the target is chosen, because their
    // masks change it.
    std::deque<Shot> shots;
    for (auto& camera : Camera::All())
        if (!camera->Target()) shots.emplace_back(*camera, painter, width, height);
    ChooseTarget(painter, target);
    painter.Clear({0, 0, 0, 1});
    for (auto& shot : shots) shot.Draw();
}

// The game's picture, while the window is too wide or too tall for it, and copies that are each half as large.
std::vector<Ref<Texture>> s_framed;

STATIC_RESET(ForgetFramedPicture) { s_framed.clear(); }

void PrepareFramedPicture(int width, int height) {
    constexpr int SMALLEST = 20;
    // The textures are kept as long as the game's size stays the same.
    if (!s_framed.empty() && s_framed.front()->Width() == width && s_framed.front()->Height() == height) return;
    // A picture of 540 x 960 is followed by 270 x 480, 135 x 240, 67 x 120, 33 x 60 and 16 x 30,
    // where the shorter side is at last no more than 20.
    s_framed = {Texture::ForDrawing(width, height)};
    while (std::min(width, height) > SMALLEST) s_framed.push_back(Texture::ForDrawing(width /= 2, height /= 2));
}

// Continues the game's picture to the edges of the window, by its blurred and mirrored outer strips.
void DrawSides(GlPainter& painter, const Area& game, Vec2 window) {
    constexpr float STRIP = 0.15f, BRIGHTNESS = 0.6f;
    bool isWide = game.min.x > 0;
    Vec2 strip = isWide ? Vec2(STRIP, 0) : Vec2(0, STRIP), across = isWide ? Vec2(0, 1) : Vec2(1, 0);
    // The smallest copy, stretched over the sides, is what makes them blurred.
    auto& blurred = s_framed.back();
    painter.SetFade(BRIGHTNESS);
    // On a wide window u runs from 0.15 at the window's edge to 0 at the game's edge, so the strip
    // is mirrored and meets the picture at the seam. The other side runs from 1 at the seam to
    // 0.85.
    painter.Quad(blurred, {}, {{}, isWide ? Vec2(game.min.x, window.y) : Vec2(window.x, game.min.y)}, {strip, across});
    painter.Quad(blurred, {}, {isWide ? Vec2(game.max.x, 0) : Vec2(0, game.max.y), window},
                 {Vec2(1, 1) - across, Vec2(1, 1) - strip});
    painter.SetFade(1);
}

void DrawWindow(GlPainter& painter, int width, int height, const Ref<Texture>& target) {
    Vec2 window(static_cast<float>(width), static_cast<float>(height));
    Area game = Screen::FitInto(window);
    // A window of a suitable shape needs no detour through a texture.
    if (game.Size() == window) return DrawAll(painter, width, height, target);

    PrepareFramedPicture(static_cast<int>(game.Size().x), static_cast<int>(game.Size().y));
    auto framed = s_framed.front();
    DrawAll(painter, framed->Width(), framed->Height(), framed);
    // Each copy is drawn from the one before it, so the blur builds up in halving steps. The view
    // has no transform, so a quad from -1 to 1 fills the target.
    for (std::size_t i = 1; i < s_framed.size(); ++i) {
        painter.ToTexture(s_framed[i]);
        painter.SetView({{}, s_framed[i]->Width(), s_framed[i]->Height(), 1});
        painter.Quad(s_framed[i - 1], {}, {{-1, -1}, {1, 1}}, {{0, 0}, {1, 1}});
    }
    ChooseTarget(painter, target);
    painter.Clear({0, 0, 0, 1});
    // From here on, positions are in window pixels: the middle of the window leads to 0 and its
    // edges to -1 and 1.
    painter.SetView({Affine::Of(window * 0.5f, 0, window * 0.5f).Inverse(), width, height, 1});
    DrawSides(painter, game, window);
    painter.Quad(framed, {}, game, {{0, 0}, {1, 1}});
    painter.Flush();
}
}  // namespace

void Drawing::Add(Renderer& r) {
    auto all = r.OwnerPtr()->Components();
    auto own = std::find_if(all.begin(), all.end(), [&](auto& c) { return c.Ptr() == &r; });
    // Renderers marked as behind get 0 and so come before the others of their object, which count
    // from 1 in the order of the components.
    r.m_component = r.m_behind ? 0 : static_cast<int>(own - all.begin()) + 1;
    r.m_place = s_items.size();
    s_items.push_back({&r});
}

// Only empties the item. Erasing it here would shift the others, whose m_place must keep pointing
// at their own item until Refresh renumbers them.
void Drawing::Remove(Renderer& r) { s_items[r.m_place].renderer = nullptr; }

void Drawing::Refresh() {
    // Must come first, since the loop below uses each item's renderer.
    std::erase_if(s_items, [](auto& item) { return !item.renderer; });
    Surroundings::Refresh();
    bool moved = std::exchange(s_surroundings, Surroundings::Version()) != Surroundings::Version();
    bool sorted = true;
    const Surroundings::Key* last = nullptr;
    for (auto& item : s_items) {
        auto& r = *item.renderer;
        auto& e = *r.OwnerPtr();
        if (moved || !item.around) item.around = &Surroundings::Of(e);
        // The key begins with the places of the surroundings, and the renderer's own place follows
        // at their depth. What lies within one group thus stays together in the order.
        item.key = item.around->places;
        item.key[item.around->depth] = Surroundings::Place(r.SortingLayer(), r.Order(), e.DrawOrder(), r.m_component);
        sorted &= !last || *last <= item.key;
        last = &item.key;
    }
    // The loop has compared neighbours, so an unchanged order costs no sort.
    if (!sorted) std::sort(s_items.begin(), s_items.end(), [](auto& a, auto& b) { return a.key < b.key; });
    for (std::size_t i = 0; i < s_items.size(); ++i) s_items[i].renderer->m_place = i;
}

void Drawing::Sort(std::vector<Renderer*>& some) {
    // The places are up to date only after a refresh.
    Refresh();
    std::sort(some.begin(), some.end(), [](auto* a, auto* b) { return a->m_place < b->m_place; });
}

std::vector<Renderer*> Drawing::SeenBy(const Camera& camera) {
    Refresh();
    Area view = camera.View();
    // Takes the upright box around the turned view. At 90 degrees a view of 4 x 8 covers 8 x 4.
    // Some renderers in the corners pass although they are out of sight.
    if (float angle = camera.OwnerPtr()->Angle(); angle != 0)
        view = Affine::Of(view.Center(), angle, {1, 1}).Bounds(Area::Around({}, view.Size()));
    std::vector<Renderer*> seen;
    for (auto& item : s_items) {
        auto& r = *item.renderer;
        // A renderer on layer 3 is seen if bit 3 of the camera's mask is set.
        if (camera.Mask() >> item.around->LayerOf(*r.OwnerPtr()) & 1 && r.Bounds().Overlaps(view)) seen.push_back(&r);
    }
    return seen;
}

// Works with any painter and leaves out masks; layers fade one by one here.
void Drawing::Draw(const Camera& camera, Painter& painter) {
    for (auto* r : SeenBy(camera)) {
        float alpha = FadeGroup::At(*r->OwnerPtr()) * r->OwnAlpha();
        if (alpha <= 0) continue;
        painter.SetFade(alpha);
        Guarded("Draw", [&] { r->Draw(painter); });
    }
    painter.SetFade(1);
}

void Drawing::SetDevice(void (*makeCurrent)()) { s_makeCurrent = makeCurrent; }

// Must be below -1: in frame 0, ReadPages compares it with 0 - 1 and has to find that no window
// was drawn.
static constexpr int64_t NEVER = -2;
static int64_t s_frameInWindow = NEVER;

STATIC_RESET(ForgetWindow) { s_frameInWindow = NEVER; }

void Drawing::ToWindow(int width, int height) {
    s_frameInWindow = Time::Frame();
    DrawWindow(Device(), width, height, nullptr);
}

// Those of an object's atlas pages that the device lacks and that any thread may read.
static std::vector<Ref<Texture>> MissingPages(const Entity& object) {
    std::vector<Ref<Texture>> missing;
    for (auto& camera : Camera::All()) {
        // The same pixel size as on the screen, in case a renderer's drawing depends on it.
        PageReader reader(camera->ViewSize().y / Screen::Size().y);
        for (auto* r : Drawing::SeenBy(*camera))
            if (r->OwnerPtr()->IsChildOf(&object)) Guarded("Draw", [&] { r->Draw(reader); });
        // A page without a file name belongs to a read that is already under way. Several cameras
        // may see the same page, which is listed once.
        for (auto& page : reader.Pages())
            if (!page->file.empty() && !std::ranges::count(missing, page)) missing.push_back(page);
    }
    return missing;
}

// Starts reading all pages in the background at once, then uploads them in order on the way back,
// spread over frames.
Task<> Drawing::ReadPages(Ref<Entity> object) {
    constexpr double LONGEST = 1;  // Seconds, after which the rest is read when it is drawn.
    constexpr std::size_t PIXELS_A_FRAME = 1 << 20;
    if (s_frameInWindow < Time::Frame() - 1) co_return;  // Nobody looks at the game.
    co_await NextFrame();                                // Its parts are in their places by then.
    if (!object) co_return;
    auto pages = MissingPages(*object);
    std::vector<Task<Texture::Bytes>> reading;
    // The task takes a copy of the file name, so the background thread never touches the texture.
    for (auto& page : pages) reading.push_back(InBackground([file = page->file] { return PageFiles::Read(file); }));
    double end = Time::Real() + LONGEST;
    for (std::size_t i = 0, pixels = 0; i < pages.size(); ++i) {
        auto& page = pages[i];
        co_await WaitUntil([&] { return reading[i].IsDone() || Time::Real() > end; });
        // Time is up. The pages left over keep their usual way of loading.
        if (!reading[i].IsDone()) co_return;
        page->GivePixels(co_await reading[i]);
        // Another context may have become current during the wait, and the upload needs the right
        // one.
        Device();
        GlTextures::Get(page);
        pixels += static_cast<std::size_t>(page->Width()) * static_cast<std::size_t>(page->Height());
        // The limit is 1048576 pixels, so a page of 1024 x 1024 ends the frame's share by itself,
        // while two of 512 x 1024 go together.
        if (pixels < PIXELS_A_FRAME) continue;
        co_await NextFrame();
        pixels = 0;
    }
}

static Ref<Texture> Take(Vec2 size, void (*draw)(GlPainter&, int width, int height, const Ref<Texture>& target)) {
    auto& painter = Device();
    auto picture = Texture::ForDrawing(static_cast<int>(size.x), static_cast<int>(size.y));
    draw(painter, picture->Width(), picture->Height(), picture);
    // Copies the finished drawing from the device into the picture.
    painter.ReadBack(*picture);
    return picture;
}

// The game alone at the screen's size; the version with a window also draws the sides.
Ref<Texture> Drawing::Picture() { return Take(Screen::Size(), &DrawAll); }

Ref<Texture> Drawing::Picture(Vec2 window) { return Take(window, &DrawWindow); }

Ref<Texture> Drawing::Picture(const Camera& camera, int width, int height) {
    auto& painter = Device();
    auto picture = Texture::ForDrawing(width, height);
    DrawInto(painter, camera, picture);
    painter.ReadBack(*picture);
    return picture;
}

std::string Drawing::DeviceName() {
    // glGetString needs a current context.
    Device();
    return reinterpret_cast<const char*>(glGetString(GL_RENDERER));
}

}  // namespace game
