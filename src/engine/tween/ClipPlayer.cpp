/*
 * Plays keyed clips on an object's tree. Play builds a Playing whose targets are looked up once,
 * OnFrame advances each of them, and Show writes the values for its time into the targets. Play
 * removes what runs on the same layer, so clips of other layers go on beside the new one. Calls
 * and ends are collected as notices while the times advance and are run afterwards. Time, SetTime
 * and Current deal with the last entry of m_playing.
 */
#include "engine/tween/ClipPlayer.h"

#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Entity.h"

namespace game {

void ClipKeys::Describe(Fields& f) {
    f("at", at)("move", move)("turn", turn)("scale", scale)("alpha", alpha)("color", color)("active", active);
    f("values", values);
}

float ClipKeys::Length() const {
    float last = std::max(
        {at.Length(), move.Length(), turn.Length(), scale.Length(), alpha.Length(), color.Length(), active.Length()});
    for (auto& [name, keys] : values) last = std::max(last, keys.Length());
    return last;
}

void Clip::Describe(Fields& f) {
    f("length", length)("loop", loop)("layer", layer)("then", then)("objects", objects)("calls", calls);
}

float Clip::Length() const {
    if (length > 0) return length;
    float last = 0;
    for (auto& [path, keys] : objects) last = std::max(last, keys.Length());
    for (auto& call : calls) last = std::max(last, call.at);
    return last;
}

void ClipPlayer::Describe(Fields& f) {
    f("clips", m_clips)("start", m_start)("speed", m_speed)("unscaled", m_unscaled)("after", m_after);
    f.Operation("Play", this, &ClipPlayer::PlayNamed).Operation("Stop", this, &ClipPlayer::Stop);
}

void ClipPlayer::OnEnabled() {
    if (m_start.empty() || !Play(m_start) || m_after <= 0) return;
    // Must follow Play, which sets m_wait to 0. With m_after = 0.1 the sibling at index 3 holds
    // its first moment for 0.3 seconds.
    m_wait = m_after * static_cast<float>(OwnerPtr()->SiblingIndex());
}

void ClipPlayer::OnDisabled() { Stop(); }

std::string ClipPlayer::Named(const std::string& clip) const {
    if (!clip.empty()) return clip;
    return m_start.empty() && !m_clips.Empty() ? m_clips.begin()->first : m_start;
}

ClipPlayer::Playing ClipPlayer::Make(const std::string& name, float speed) const {
    auto& clip = m_clips.At(name);
    Playing playing{name, speed < 0 ? clip.Length() : 0, speed, false, false, {}};
    for (auto& [path, keys] : clip.objects) {
        // A child that is not found still takes a place in the list, because Show pairs targets
        // with the clip's objects by index.
        playing.targets.push_back(path.empty() ? Owner() : OwnerPtr()->FindChild(path));
        if (!playing.targets.back())
            LogWarning(OwnerPtr()->Path() + ": the clip " + name + " moves \"" + path + "\", which is not there");
    }
    return playing;
}

bool ClipPlayer::Play(const std::string& clip, float speed) {
    auto name = Named(clip);
    if (!Has(name) || !IsActiveAndEnabled()) return false;
    m_wait = 0;
    int layer = m_clips.At(name).layer;
    // Every name in m_playing passed the test with Has before it was added, so At finds its clip.
    std::erase_if(m_playing, [&](auto& other) { return m_clips.At(other.name).layer == layer; });
    m_playing.push_back(Make(name, speed));
    Show(m_playing.back());
    return true;
}

bool ClipPlayer::IsPlaying(const std::string& clip) const {
    return std::any_of(m_playing.begin(), m_playing.end(),
                       [&](auto& p) { return !p.ended && (clip.empty() || p.name == clip); });
}

std::string ClipPlayer::Current() const { return m_playing.empty() ? "" : m_playing.back().name; }

float ClipPlayer::Length(const std::string& clip) const {
    auto* found = m_clips.Find(Named(clip));
    return found ? found->Length() : 0;
}

void ClipPlayer::SetLoop(const std::string& clip, bool loop) {
    if (auto* found = m_clips.Find(Named(clip))) found->loop = loop;
}

float ClipPlayer::Time() const { return m_playing.empty() ? 0 : m_playing.back().time; }

void ClipPlayer::SetTime(float seconds) {
    if (m_playing.empty()) return;
    auto& playing = m_playing.back();
    playing.time = Clamp(seconds, 0.0f, Length(playing.name));
    // Marks the clip as begun so that the next frame runs only calls after this time; one exactly
    // at it is passed over.
    playing.begun = true;
    playing.ended = false;
    Show(playing);
}

void ClipPlayer::OnFrame() {
    std::vector<Notice> notices;  // The listeners are called last, since they may play another clip.
    float seconds = (m_unscaled ? Time::UnscaledDelta() : Time::Delta()) * m_speed;
    // The wait is counted in the same scaled seconds as the clips, and nothing advances until a
    // later frame finds it used up.
    if (m_wait > 0) {
        m_wait -= seconds;
        return;
    }
    for (auto& playing : m_playing) Advance(playing, seconds, notices);
    // Each notice has its own copy of the name, since a listener may change m_playing. The call is
    // a pointer into m_clips, so the clips must stay in place until all notices have run.
    for (auto& [clip, call] : notices)
        Guarded(clip.c_str(), [&] {
            if (call)
                call->run();
            else
                m_ended(clip);
        });
}

void ClipPlayer::Advance(Playing& p, float seconds, std::vector<Notice>& notices) {
    constexpr int MOST_ENDS = 100;  // A very short loop may end often in a long frame.
    // The limit also ends a chain of clips of zero length that name each other in "then", which
    // would use up no time and never leave the loop.
    for (int ends = 0; !p.ended && ends < MOST_ENDS; ++ends) {
        auto& clip = m_clips.At(p.name);
        // Starting from -1 lets a call at 0 run on the first pass. Later passes take times after
        // from and up to to, so a call on the border between two frames runs once.
        float length = clip.Length(), from = std::exchange(p.begun, true) ? p.time : -1,
              to = p.time + seconds * p.speed;
        if (p.speed > 0)
            for (auto& call : clip.calls)
                if (call.at > from && call.at <= std::min(to, length)) notices.push_back({p.name, &call});
        p.time = Clamp(to, 0.0f, length);
        // A loop without length could never use up the frame's time, so it is treated as a clip
        // that ends.
        bool forwards = p.speed >= 0, loops = clip.loop && length > 0;
        if (forwards ? to < length : to > 0) break;

        notices.push_back({p.name, nullptr});
        // Turns the overshoot back into seconds for the next pass. In a loop of length 1 at speed
        // 2, a step to 1.3 leaves 0.15 seconds, which lead to 0.3 after the restart.
        seconds = p.speed == 0 ? 0 : (to - p.time) / p.speed;
        if (loops) {
            p.time = forwards ? 0 : length;
            p.begun = false;
        } else if (Has(clip.then)) {
            // Shows the final values before the targets are replaced, since the next clip may not
            // touch the same objects.
            Show(p);
            p = Make(clip.then, 1);
        } else {
            p.ended = true;
        }
    }
    // This runs for an ended clip too, which therefore holds its objects at their last values
    // until Stop or another clip on its layer removes it.
    Show(p);
}

// Sets the field that "Class.field" names, in the same way as a content file does.
static void SetValue(const Entity& target, const std::string& name, float value) {
    auto dot = name.find('.');
    auto* type = ComponentClass::Find(name.substr(0, dot));
    if (!type || dot == name.npos) throw Error("A clip names the unknown value " + name + ".");
    // Holds just the one field, which each matching component reads through its own Describe, so a
    // described number needs no code of its own here.
    Json written;
    written.Set(name.substr(dot + 1), WriteJson(value));
    for (auto& component : target.Components()) {
        if (!type->Covers(*component)) continue;
        Fields f(std::as_const(written));
        component->Describe(f);
    }
}

void ClipPlayer::Show(const Playing& p) {
    auto& objects = m_clips.At(p.name).objects;
    for (std::size_t i = 0; i < p.targets.size(); ++i) {
        auto& [path, keys] = objects.begin()[static_cast<std::ptrdiff_t>(i)];
        auto* target = p.targets[i].Get();
        if (!target) continue;
        if (!keys.at.Empty()) {
            if (target->HasRect())
                target->Rect().SetAnchoredPosition(keys.at.At(p.time));
            else
                target->SetLocalPosition(keys.at.At(p.time));
        }
        if (!keys.move.Empty()) Move(*target, path, keys.move.At(p.time));
        if (!keys.turn.Empty()) target->SetLocalAngle(keys.turn.At(p.time));
        if (!keys.scale.Empty()) target->SetLocalScale(keys.scale.At(p.time));
        if (!keys.alpha.Empty()) target->FindOrAdd<FadeGroup>()->SetAlpha(keys.alpha.At(p.time));
        if (!keys.color.Empty())
            if (auto renderer = target->Find<Renderer>()) renderer->SetTint(keys.color.At(p.time));
        for (auto& [name, value] : keys.values)
            if (!value.Empty()) SetValue(*target, name, value.At(p.time));
        // Comes last, so an object that is switched on already has its other values for this
        // moment.
        if (!keys.active.Empty()) target->SetActive(keys.active.At(p.time));
    }
}

void ClipPlayer::Move(Entity& target, const std::string& path, Vec2 offset) {
    auto& moved = m_moved[path];
    // If the object is not where it was last left, the difference goes into its place. With place
    // (10, 0) and offset (0, 5), a push from (10, 5) to (12, 5) makes the place (12, 0), and an
    // offset of (0, 6) then gives (12, 6).
    if (target.LocalPosition() != moved.shown) moved.place = target.LocalPosition() - moved.offset;  // Others moved it.
    moved.offset = offset;
    target.SetLocalPosition(moved.place + offset);
    // Read back from the object, so that a value the setter might alter is not taken for a move by
    // others.
    moved.shown = target.LocalPosition();
}

COMPONENT(ClipPlayer);

}  // namespace game
