/*
 * Turns the calls that feed in touches, keys, text and scrolling into a state that holds still for
 * a whole frame. Each call only appends to one queue. Once a frame, StepInput ages the touches,
 * empties the per-frame sets and applies the queue from the front. The first change that has to
 * wait also holds back everything behind it, which keeps the order of events. The queue has no
 * lock, so its feeders must run on the thread that runs StepInput.
 */
#include "engine/input/Input.h"

#include <deque>

#include "engine/scene/Frame.h"

namespace game {
namespace {

// For Scroll, at holds a distance instead of a position. Keys, text and scrolling leave id at 0,
// so Find may return touch 0 for them, but their cases do not use it.
struct Change {
    enum Kind { Down, Move, Up, Cancel, KeyDown, KeyUp, Text, Scroll } kind;

    int id = 0;
    Vec2 at;
    std::string text;
};

std::deque<Change> s_queue;
std::vector<Touch> s_touches;
std::set<std::string> s_held, s_pressed, s_released;
std::string s_typed, s_lastKey;
std::set<std::string> s_writingKeys;  // Those that were pressed in this frame and have typed text.
Vec2 s_pointer, s_scrolled;

Touch* Find(int id) {
    for (auto& t : s_touches)
        if (t.id == id) return &t;
    return nullptr;
}

// False: the touch has changed in this frame already, the rest waits for the next.
bool Apply(const Change& c, std::set<int>& changed) {
    Touch* touch = Find(c.id);
    switch (c.kind) {
        case Change::Down:
            // A touch that ended in this frame is still listed, so a new press with its id waits
            // until StepInput has dropped it.
            if (touch) return false;
            s_touches.push_back({c.id, c.at, c.at, Touch::Phase::Down, Time::Real()});
            s_pointer = c.at;
            return changed.insert(c.id).second;
        case Change::Move:
            s_pointer = c.at;
            if (touch && touch->phase == Touch::Phase::Held) touch->position = c.at;
            // A new touch keeps the place of its press for one frame. Later moves within a frame
            // merge, while lastPosition stays where the frame began.
            return !touch || touch->phase != Touch::Phase::Down;
        case Change::Up:
        case Change::Cancel:
            if (!touch) return true;
            // A press and a release that are queued together thus take two frames: Down in the
            // first, Up in the second.
            if (changed.count(c.id)) return false;
            touch->phase = c.kind == Change::Up ? Touch::Phase::Up : Touch::Phase::Cancelled;
            return changed.insert(c.id).second;
        case Change::KeyDown:
            // Repeats of a held key do not count as pressed again.
            if (s_held.insert(c.text).second) s_pressed.insert(c.text);
            s_lastKey = c.text;
            return true;
        case Change::KeyUp:
            // Only letters need no frame of their own. Quick typing would else fall behind a slow computer's frames.
            if (s_pressed.count(c.text) && !s_writingKeys.count(c.text)) return false;
            if (s_held.erase(c.text)) s_released.insert(c.text);
            return true;
        case Change::Text:
            s_typed += c.text;
            // The text is credited to the latest key down, which lets that key go up in the same
            // frame.
            s_writingKeys.insert(s_lastKey);
            return true;
        case Change::Scroll: s_scrolled += c.at; return true;
    }
    return true;
}

void StepInput() {
    std::erase_if(s_touches, [](auto& t) { return t.phase == Touch::Phase::Up || t.phase == Touch::Phase::Cancelled; });
    for (auto& t : s_touches) {
        t.phase = Touch::Phase::Held;
        t.lastPosition = t.position;
    }
    s_pressed.clear();
    s_released.clear();
    s_typed.clear();
    s_writingKeys.clear();
    s_scrolled = {};
    std::set<int> changed;
    while (!s_queue.empty() && Apply(s_queue.front(), changed)) s_queue.pop_front();
}

FRAME_STEP_ORDERED(Phase::Input, StepInput, -100);

STATIC_RESET(ForgetInput) {
    s_queue.clear();
    s_touches.clear();
    s_held.clear();
    s_pressed.clear();
    s_released.clear();
    s_pointer = {};
}
}  // namespace

void Input::Press(int id, Vec2 at) { s_queue.push_back({Change::Down, id, at, {}}); }

void Input::Move(int id, Vec2 at) { s_queue.push_back({Change::Move, id, at, {}}); }

void Input::Release(int id) { s_queue.push_back({Change::Up, id, {}, {}}); }

void Input::Cancel(int id) { s_queue.push_back({Change::Cancel, id, {}, {}}); }

void Input::PressKey(const std::string& name) { s_queue.push_back({Change::KeyDown, 0, {}, name}); }

void Input::ReleaseKey(const std::string& name) { s_queue.push_back({Change::KeyUp, 0, {}, name}); }

void Input::TypeText(const std::string& text) { s_queue.push_back({Change::Text, 0, {}, text}); }

void Input::Scroll(Vec2 delta) { s_queue.push_back({Change::Scroll, 0, delta, {}}); }

const std::vector<Touch>& Input::Touches() { return s_touches; }

Vec2 Input::PointerPosition() { return s_pointer; }

bool Input::AnyHeld() {
    auto held = [](const Touch& t) { return t.phase == Touch::Phase::Down || t.phase == Touch::Phase::Held; };
    return !s_held.empty() || std::any_of(s_touches.begin(), s_touches.end(), held);
}

bool Input::IsKeyHeld(const std::string& name) { return s_held.count(name); }

bool Input::WasKeyPressed(const std::string& name) { return s_pressed.count(name); }

bool Input::WasKeyReleased(const std::string& name) { return s_released.count(name); }

const std::string& Input::TypedText() { return s_typed; }

Vec2 Input::Scrolled() { return s_scrolled; }

}  // namespace game
