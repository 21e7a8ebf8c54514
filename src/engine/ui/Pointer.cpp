/*
 * Turns the touches of each frame into pointer events. StepPointers creates a Pointer when a
 * finger goes down, updates it while it is held and drops it after End; the wheel uses a temporary
 * one. Press, Hold and End first look up what lies under the finger, then update the entered
 * object, then send their events. The listeners for press, click and drag are chosen at the press
 * and kept, so later events reach them even when the finger is elsewhere.
 */
#include "engine/ui/Pointer.h"

#include "engine/core/Game.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/Drawing.h"
#include "engine/render/Mask.h"
#include "engine/render/Surroundings.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

namespace game {
namespace {

constexpr float DRAG_START = 20;  // In design pixels. A finger that moves further drags.

// Each pointer is allocated on its own, so references to it stay valid when the list grows.
std::vector<std::unique_ptr<Pointer>> s_pointers;  // The fingers that are down.

STATIC_RESET(ForgetPointers) { s_pointers.clear(); }

// Without an active raycaster on the canvas itself, none of its graphics can be hit.
bool TakesTouches(const Canvas& canvas) {
    auto raycaster = canvas.OwnerPtr()->Find<Raycaster>();
    return raycaster && raycaster->IsActiveAndEnabled();
}

// Starts at the parent, so a mask does not cut off its own object. With nested masks, the point
// must lie within each active one.
bool IsMasked(const Entity& e, Vec2 world) {
    for (auto above = e.Parent(); above; above = above->Parent())
        if (auto mask = above->Find<Mask>(); mask && mask->IsActiveAndEnabled() && !mask->Contains(world)) return true;
    return false;
}

// The shift binds tighter than the &, so this tests the bit of the object's layer: layer 3 is seen
// with a mask of 8.
bool IsSeen(const Graphic& g, const Camera& camera) {
    return camera.Mask() >> Surroundings::Of(*g.OwnerPtr()).LayerOf(*g.OwnerPtr()) & 1;
}

bool IsHit(const Graphic& g, Vec2 world) {
    auto& place = g.OwnerPtr()->World();
    // An object scaled to nothing has a determinant of about zero and no usable inverse, so this
    // is tested before Inverse is called.
    bool flat = std::abs(place.a * place.d - place.b * place.c) < 1e-14f;
    return !flat && g.Contains(place.Inverse() * world) && CanvasGroup::AllowsTouches(*g.OwnerPtr()) &&
           !IsMasked(*g.OwnerPtr(), world);
}

// What one camera shows of the UI at a point, the topmost first. only: the canvas asked for, or none for all.
void AddHits(const Ref<Camera>& camera, Vec2 screen, const Canvas* only, std::vector<Pointers::Hit>& hits) {
    Vec2 world = camera->ToWorld(screen);
    std::vector<Renderer*> hit;
    for (auto* g : Graphic::All())
        if (g->IsTouchable() && IsSeen(*g, *camera) && IsHit(*g, world)) hit.push_back(g);
    // Sorted in drawing order, so walking backwards meets the topmost graphic first.
    Drawing::Sort(hit);
    for (auto it = hit.rbegin(); it != hit.rend(); ++it) {
        Ref<Entity> object = (*it)->Owner();
        auto canvas = Canvas::Of(*object);
        // The list is shared by the cameras, so an object that was already found, through another
        // graphic or a higher camera, keeps its first and topmost place.
        bool seen = std::any_of(hits.begin(), hits.end(), [&](auto& h) { return h.object == object; });
        if (canvas && !seen && (!only || canvas.Ptr() == only) && TakesTouches(*canvas))
            hits.push_back({object, camera, canvas});
    }
}

// The colliders that one camera shows at a point, those drawn last first.
void AddPieces(const Ref<Camera>& camera, Vec2 screen, std::vector<Pointers::Hit>& hits) {
    Physics::Found found;
    Physics::AtPoint(camera->ToWorld(screen), found, {camera->Mask()});
    // The stable sort leaves colliders with equal draw order as the physics returned them.
    std::stable_sort(found.begin(), found.end(),
                     [](auto& a, auto& b) { return a->OwnerPtr()->DrawOrder() > b->OwnerPtr()->DrawOrder(); });
    for (auto& collider : found) hits.push_back({collider->Owner(), camera, nullptr});
}

std::vector<Ref<Camera>> CamerasFromTop() {
    auto cameras = Camera::All();
    std::reverse(cameras.begin(), cameras.end());
    return cameras;
}

// --- one finger

void FindHit(Pointer& p) {
    auto hits = Pointers::HitsAt(p.position);
    p.hit = hits.empty() ? nullptr : hits.front().object;
    p.camera = hits.empty() ? nullptr : hits.front().camera;
}

// True when, for example, a scroll view drags while the button inside it got the press. A slider
// that takes both press and drag gives false and stays entered.
bool DragsAnother(const Pointer& p) { return p.isDragging && p.dragged != p.pressed && p.dragged != p.clicked; }

void Leave(Pointer& p) {
    // The field is cleared before the event is sent, so a listener that looks at the pointer no
    // longer finds itself entered, and the exit is sent once.
    if (auto left = std::exchange(p.entered, nullptr)) Pointers::Send<IPointerExit>(left, p);
}

void Enter(Pointer& p) {
    // The entered object is kept while the finger is over something below it, even if that listens
    // too.
    if (p.entered && p.hit && p.hit->IsChildOf(p.entered.Ptr())) return;
    Leave(p);
    if (DragsAnother(p)) return;
    // An object that listens for just one of the two events counts as well. If the searches find
    // different objects, the deeper one wins.
    auto nearest = Pointers::FindListener<IPointerExit>(p.hit), enters = Pointers::FindListener<IPointerEnter>(p.hit);
    if (!nearest || (enters && enters->IsChildOf(nearest.Ptr()))) nearest = enters;
    p.entered = nearest;
    if (nearest) Pointers::Send<IPointerEnter>(nearest, p);
}

void Press(const Touch& touch) {
    s_pointers.push_back(std::make_unique<Pointer>());
    auto& p = *s_pointers.back();
    p.id = touch.id;
    p.position = p.pressPosition = touch.position;
    FindHit(p);
    p.pressHit = p.hit;
    p.pressCamera = p.camera;
    Enter(p);
    // These may be three different objects or none. They are set before the first of the two
    // sends, so listeners can read them, and sending to none does nothing.
    p.clicked = Pointers::FindListener<IPointerClick>(p.hit);
    p.dragged = Pointers::FindListener<IDrag>(p.hit);
    p.pressed = Pointers::FindListener<IPointerDown>(p.hit);
    Pointers::Send<IPointerDown>(p.pressed, p);
    Pointers::Send<IPotentialDrag>(p.dragged, p);
}

void Hold(Pointer& p, const Touch& touch) {
    p.delta = touch.position - touch.lastPosition;
    p.position = touch.position;
    // Looked up even when the finger rests, because objects may move beneath it.
    FindHit(p);
    Enter(p);
    if (!p.dragged || p.delta == Vec2()) return;
    // Scales with the width of the screen: 20 pixels at 1080, 10 at 540. Without the threshold,
    // the first movement starts the drag.
    float start = p.wantsThreshold ? DRAG_START * Screen::Size().x / 1080 : 0;
    if (!p.isDragging && Distance(p.position, p.pressPosition) >= start) {
        // Must be set before DragsAnother, which tests it.
        p.isDragging = true;
        if (DragsAnother(p)) {
            Leave(p);
            // Without a clicked object, End sends no click when the finger is lifted.
            p.clicked = nullptr;
        }
        Pointers::Send<IDragBegin>(p.dragged, p);
    }
    // Reads the dragged object again, because a listener of the drag's begin may have handed it
    // on. The new owner then gets this frame's movement.
    if (p.isDragging) Pointers::Send<IDrag>(p.dragged, p);
}

// A cancelled finger sends no click, but release, drag end and exit still go out, so that
// listeners can undo what the press began.
void End(Pointer& p, bool cancelled) {
    if (!cancelled) {  // Something may have covered it since the last frame.
        FindHit(p);
        Enter(p);
    }
    Pointers::Send<IPointerUp>(p.pressed, p);
    // The release must find the same click listener as the press did; a different child below it
    // is fine.
    if (!cancelled && p.clicked && Pointers::FindListener<IPointerClick>(p.hit) == p.clicked)
        Pointers::Send<IPointerClick>(p.clicked, p);
    if (p.isDragging) Pointers::Send<IDragEnd>(p.dragged, p);
    Leave(p);
}

void Scroll() {
    if (Input::Scrolled() == Vec2()) return;
    Pointer wheel;
    wheel.position = wheel.pressPosition = Input::PointerPosition();
    wheel.scrolled = Input::Scrolled();
    FindHit(wheel);
    Pointers::SendUp<IScroll>(wheel.hit, wheel);
}

void StepPointers() {
    if (Frame::IsPaused()) return;
    for (auto& touch : Input::Touches()) {
        bool ends = touch.phase == Touch::Phase::Up || touch.phase == Touch::Phase::Cancelled;
        auto* p = Pointers::Find(touch.id);
        if (!p && touch.phase == Touch::Phase::Down) Press(touch);
        if (p && touch.phase == Touch::Phase::Held) Hold(*p, touch);
        if (p && ends) End(*p, touch.phase == Touch::Phase::Cancelled);
        // Removed after End, so that Find still returns the pointer to listeners of the last
        // events.
        if (p && ends) std::erase_if(s_pointers, [&](auto& other) { return other.get() == p; });
    }
    // Lifted while the application was paused.
    for (std::size_t i = s_pointers.size(); i-- > 0;) {
        auto& all = Input::Touches();
        if (std::any_of(all.begin(), all.end(), [&](auto& t) { return t.id == s_pointers[i]->id; })) continue;
        End(*s_pointers[i], /*cancelled=*/true);
        s_pointers.erase(s_pointers.begin() + static_cast<std::ptrdiff_t>(i));
    }
    Scroll();
}

FRAME_STEP(Phase::Input, StepPointers);
}  // namespace

// Stays with the press camera, so a drag keeps one coordinate space when it crosses what another
// camera shows. If the press hit nothing, the screen position is returned.
Vec2 Pointer::World() const { return pressCamera ? pressCamera->ToWorld(position) : position; }

Vec2 Pointer::On(const Entity& object) const { return object.ToLocal(World()); }

std::vector<Pointers::Hit> Pointers::HitsAt(Vec2 screen) {
    std::vector<Hit> hits;
    auto cameras = CamerasFromTop();
    // Two separate passes, so the UI of even the lowest camera comes before any collider.
    for (auto& camera : cameras) AddHits(camera, screen, nullptr, hits);
    for (auto& camera : cameras) AddPieces(camera, screen, hits);
    return hits;
}

std::vector<Pointers::Hit> Pointers::HitsOn(const Canvas& canvas, Vec2 screen) {
    std::vector<Hit> hits;
    for (auto& camera : CamerasFromTop()) AddHits(camera, screen, &canvas, hits);
    return hits;
}

Pointer* Pointers::Find(int id) {
    for (auto& p : s_pointers)
        if (p->id == id) return p.get();
    return nullptr;
}

// The old object hears the end while it is still the dragged one. A drag that has not begun just
// changes its target, without events.
void Pointers::HandDrag(Pointer& pointer, const Ref<Entity>& to) {
    if (pointer.isDragging) Send<IDragEnd>(pointer.dragged, pointer);
    pointer.dragged = to;
    if (pointer.isDragging) Send<IDragBegin>(to, pointer);
}

}  // namespace game
