/*
 * Shows tracked objects between their last two recorded places for the time of drawing only.
 * Record shifts now to before after each step, BeginDrawing gives the objects blended places, and
 * EndDrawing puts the true ones back. The tracks hold bare pointers, so an object must be removed
 * before it goes away.
 */
#include "engine/physics/Smooth.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/World.h"
#include "engine/render/Camera.h"
#include "engine/scene/Frame.h"

namespace game {
namespace {

struct Place {  // It is in the parent's space.
    Vec2 at;
    float angle;

    explicit Place(const Entity& e) : at(e.LocalPosition()), angle(e.LocalAngle()) {}

    bool operator==(const Place&) const = default;

    void Give(Entity& e) const {
        e.SetLocalPosition(at);
        e.SetLocalAngle(angle);
    }
};

struct Track {
    Entity* object;
    Place before, now;
    bool blended = false;
};

std::vector<Track> s_tracks;
std::vector<Ref<Entity>> s_back;

STATIC_RESET(ForgetTracks) { s_tracks.clear(); }

bool s_drawing = false;

void BeginDrawing() {
    s_drawing = !Camera::All().empty();
    if (!s_drawing) return;
    // EndDrawing discards the list of moved objects, so the game's own moves must reach the
    // physics first.
    World::Get().Follow();
    float t = Frame::BetweenSteps();
    for (auto& track : s_tracks) {
        Place place(*track.object);
        // The game has moved it since the step, so it jumps there instead of gliding.
        if (!(place == track.now)) track.before = track.now = place;
        track.blended = !(track.before == track.now);
        if (!track.blended) continue;
        place.at = Lerp(track.before.at, track.now.at, t);
        place.angle = Lerp(track.before.angle, track.now.angle, t);
        place.Give(*track.object);
    }
}

void EndDrawing() {
    // Without a camera BeginDrawing changed nothing, so there is nothing to put back.
    if (!std::exchange(s_drawing, false)) return;
    for (auto& track : s_tracks)
        if (std::exchange(track.blended, false)) track.now.Give(*track.object);
    Entity::TakeMoved(s_back);  // The physics knows these places already.
}

FRAME_STEP_ORDERED(Phase::Draw, BeginDrawing, -1000);
FRAME_STEP_ORDERED(Phase::Draw, EndDrawing, 1000);
}  // namespace

void Smooth::Add(Entity& object) { s_tracks.push_back({&object, Place(object), Place(object)}); }

void Smooth::Remove(Entity& object) {
    std::erase_if(s_tracks, [&](auto& track) { return track.object == &object; });
}

void Smooth::Record() {
    for (auto& track : s_tracks) {
        track.before = track.now;
        track.now = Place(*track.object);
    }
}

void Smooth::OnEnabled() {
    if (!Find<Body>()) Add(*OwnerPtr());
}

void Smooth::OnDisabled() {
    // Remove erases every track of the object, which would include the one its Body uses.
    if (!Find<Body>()) Remove(*OwnerPtr());
}

COMPONENT(Smooth);

}  // namespace game
