/*
 * Plays animations on numbered tracks and turns them into sprites placed bone by bone. OnFrame
 * calls Step, which advances the current entries and tells the listeners only after all tracks
 * have moved. Drawing, bounds and bone lookups call Pose, which works only while m_changed is set:
 * it lays the tracks over the rest pose and blends in the pose kept by BeginMix, then PlaceBones
 * derives places, sprites and drawing order. Game code shares the entries, so their pointer to the
 * puppet is cleared when they leave a track or the puppet dies.
 */
#include "engine/puppet/Puppet.h"

#include "engine/core/Game.h"
#include "engine/particles/TriangleBatch.h"
#include "engine/scene/Entity.h"

namespace game {

static Random s_random(1);  // Puppets have their own, so that they never change how a recorded level plays.

STATIC_RESET(ForgetPuppets) { s_random.Seed(1); }

// --- entries

void PuppetEntry::SetTime(float seconds) {
    m_time = Clamp(seconds, 0.0f, m_length);
    if (m_puppet) m_puppet->m_changed = true;
}

void PuppetEntry::OnEvent(std::string name, Action<> f) {
    if (IsOver())
        f();
    else
        m_awaited.emplace_back(std::move(name), std::move(f));
}

void PuppetEntry::TellAwaited(const std::string* event) {
    // The list is taken out first, so a handler that calls OnEvent on this entry adds to a fresh
    // list and cannot disturb the loop. Handlers for other events go back and keep waiting.
    auto all = std::exchange(m_awaited, {});
    for (auto& [name, f] : all) {
        if (event && name != *event)
            m_awaited.emplace_back(name, f);
        else
            Guarded(name.c_str(), [&] { f(); });
    }
}

// --- life

void Puppet::Describe(Fields& f) {
    Renderer::Describe(f);
    f("data", m_data)("skin", m_skin)("animation", m_animation)("loop", m_loop)("randomStart", m_randomStart);
    f("speed", m_speed)("unscaled", m_unscaled)("exchanged", m_exchanged);
}

void Puppet::OnEnabled() {
    Renderer::OnEnabled();
    if (!m_animation.empty() && !Current()) Restart();
}

void Puppet::OnDisabled() {
    Renderer::OnDisabled();
    if (m_clearedWhenDisabled) ClearTracks();
}

void Puppet::OnDestroyed() { ClearTracks(); }

// Game code may still hold entries. With a null pointer they count as over and no longer reach for
// the puppet.
Puppet::~Puppet() {
    for (auto& track : m_tracks) {
        if (track.current) track.current->m_puppet = nullptr;
        for (auto& entry : track.queue) entry->m_puppet = nullptr;
    }
}

void Puppet::OnFrame() {
    if (!m_paused) Step((m_unscaled ? Time::UnscaledDelta() : Time::Delta()) * m_speed);
}

void Puppet::SetData(const Ref<PuppetData>& data) {
    m_data = data;
    // The poses are indexed by the old art's bones and point to its picture names, so they must
    // go.
    Rest();
    for (auto& track : m_tracks) {
        auto* animation = track.current && m_data ? m_data->FindAnimation(track.current->m_name) : nullptr;
        if (track.current) track.current->m_length = animation ? animation->length : 0;
    }
}

// --- tracks

Puppet::Track& Puppet::TrackAt(int track) {
    if (track < 0) throw ArgumentError("a puppet has no track " + std::to_string(track));
    m_tracks.resize(std::max(m_tracks.size(), static_cast<std::size_t>(track) + 1));
    return m_tracks[static_cast<std::size_t>(track)];
}

Ref<PuppetEntry> Puppet::Make(const std::string& name, bool loop, int track) {
    auto entry = New<PuppetEntry>();
    auto* animation = m_data ? m_data->FindAnimation(name) : nullptr;
    entry->m_name = name;
    entry->m_track = track;
    entry->m_loop = loop;
    entry->m_length = animation ? animation->length : 0;
    entry->m_puppet = this;
    return entry;
}

void Puppet::Replace(int track, const Ref<PuppetEntry>& by) {
    // The track changes first, so the handlers called below find the new state and may call Set or
    // Queue themselves. Entries that leave get only their awaited handlers called, not OnComplete.
    auto left = std::exchange(TrackAt(track), {by, {}});
    m_changed = true;
    left.queue.insert(left.queue.begin(), left.current);
    for (auto& entry : left.queue) {
        if (!entry) continue;
        entry->m_puppet = nullptr;
        entry->TellAwaited(nullptr);
    }
}

Ref<PuppetEntry> Puppet::Set(const std::string& animation, bool loop, int track) {
    // The old pose must be taken before Replace drops the entry that makes it.
    if (TrackAt(track).current) BeginMix();
    auto entry = Make(animation, loop, track);
    Replace(track, entry);
    Tell({entry, Notice::Start, {}});
    return entry;
}

Ref<PuppetEntry> Puppet::Queue(const std::string& animation, bool loop, int track) {
    // Step skips tracks without a current entry, so a queue on one would never start.
    if (!TrackAt(track).current) return Set(animation, loop, track);
    auto entry = Make(animation, loop, track);
    TrackAt(track).queue.push_back(entry);
    return entry;
}

Ref<PuppetEntry> Puppet::Current(int track) const {
    return track >= 0 && static_cast<std::size_t>(track) < m_tracks.size()
               ? m_tracks[static_cast<std::size_t>(track)].current
               : nullptr;
}

void Puppet::ClearTrack(int track) {
    // Computes the pose while the entry still counts. Once no track plays, Pose stops resetting to
    // the drawing, so this pose stays.
    Pose();
    Replace(track, nullptr);
}

void Puppet::ClearTracks() {
    for (std::size_t i = 0; i < m_tracks.size(); ++i) ClearTrack(static_cast<int>(i));
    // Set on an empty track begins no mix, so time left here would blend the next animation in
    // from an outdated m_before.
    m_mixLeft = 0;
}

void Puppet::Rest() {
    // An empty m_pose differs in size from the bones, which makes Pose rebuild it even when
    // nothing plays.
    m_pose.clear();
    m_before.clear();
    m_mixLeft = 0;
    m_changed = true;
}

void Puppet::Restart() {
    ClearTracks();
    Rest();
    if (m_animation.empty()) return;
    auto entry = Set(m_animation, m_loop);
    if (m_randomStart) entry->SetTime(s_random.Unit() * entry->Length());
}

void Puppet::Step(float seconds) {
    std::vector<Notice> notices;  // The listeners are called last, since they may change the puppet.
    m_changed = true;
    // This comes before the tracks advance, so a mix begun during this step keeps its full time.
    m_mixLeft = std::max(0.0f, m_mixLeft - seconds);
    for (auto& track : m_tracks)
        if (track.current) Advance(track, seconds, notices);
    for (auto& notice : notices) Tell(notice);
}

// Each round plays the current entry to its end at most and carries the time left into the next
// loop or queued entry. For a loop of length 1 at time 0.75 and speed 1, a step of 0.5 reaches
// 1.25: it completes, and the next round runs from 0 to 0.25.
void Puppet::Advance(Track& track, float seconds, std::vector<Notice>& notices) {
    constexpr int MOST_ENDS = 100;  // A very short loop may end often in a long step.
    for (int ends = 0; ends < MOST_ENDS; ++ends) {
        auto& e = *track.current;
        if (!e.IsOver()) {
            auto* animation = m_data ? m_data->FindAnimation(e.m_name) : nullptr;
            // Keys after from and up to the new time are told, so a key on the border of two steps
            // comes once. A new entry or loop uses -1, so that a key at time 0 counts.
            float from = std::exchange(e.m_begun, true) ? e.m_time : -1;
            e.m_time += std::max(0.0f, seconds * e.m_speed);
            if (animation)
                for (auto& key : animation->events.all)
                    if (key.time > from && key.time <= std::min(e.m_time, e.m_length))
                        notices.push_back({track.current, Notice::Event, key.value});
            if (e.m_time < e.m_length) return;
            // Turns the excess back into puppet time, since the next entry may have another speed:
            // 0.5 too far at speed 2 leaves 0.25 seconds.
            seconds = e.m_speed > 0 ? (e.m_time - e.m_length) / e.m_speed : 0;
            e.m_complete = true;
            e.m_begun = e.IsOver();
            e.m_time = e.IsOver() ? e.m_length : 0;
            notices.push_back({track.current, Notice::Complete, {}});
        }
        // A loop gives way to the queue too, but only at the end of a round.
        if (!track.queue.empty()) {
            BeginMix();
            e.m_puppet = nullptr;
            track.current = track.queue.front();
            track.queue.erase(track.queue.begin());
            notices.push_back({track.current, Notice::Start, {}});
        } else if (e.IsOver()) {
            return;  // It keeps its last pose.
        }
    }
}

void Puppet::Tell(const Notice& notice) {
    // The notice's reference keeps the entry alive even if a listener replaces it. Complete also
    // releases handlers whose event never came.
    auto& entry = *notice.entry;
    Guarded(entry.m_name.c_str(), [&] {
        switch (notice.kind) {
            case Notice::Start: m_started(entry); break;
            case Notice::Event:
                entry.TellAwaited(&notice.event);
                m_events(entry, notice.event);
                break;
            case Notice::Complete:
                entry.TellAwaited(nullptr);
                entry.m_onComplete();
                m_completed(entry);
                break;
        }
    });
}

// --- skins and bones

bool Puppet::SetSkin(const std::string& name) {
    if (m_data && !m_data->HasSkin(name)) return false;
    m_skin = name;
    m_changed = true;
    return true;
}

// The key is the name that bones and animations use, before the skin translates it, so an exchange
// wins over the skin.
void Puppet::Exchange(const std::string& picture, const Ref<Sprite>& by) {
    if (by)
        m_exchanged[picture] = by;
    else
        m_exchanged.erase(picture);
    m_changed = true;
}

Affine Puppet::Bone(std::string_view name) const {
    int bone = m_data ? m_data->FindBone(name) : -1;
    if (bone < 0) return {};
    Pose();
    Affine place = m_placed[static_cast<std::size_t>(bone)].place;
    place.at *= ArtPixel();
    return place;
}

Affine Puppet::BoneInWorld(std::string_view name) const { return OwnerPtr()->World() * Bone(name); }

// --- the picture

void Puppet::BeginMix() {
    if (!m_data || m_data->Mix() <= 0) return;
    // Another track's mix may already have run Pose in this step with older times, so a new pose
    // is forced. It includes a mix under way, so an interrupted mix goes on from there.
    m_changed = true;
    Pose();
    m_before = m_pose;
    m_mixLeft = m_data->Mix();
}

void Puppet::Pose() const {
    if (!m_data || !std::exchange(m_changed, false)) return;
    auto& bones = m_data->Bones();
    bool playing = std::any_of(m_tracks.begin(), m_tracks.end(), [](auto& t) { return t.current; });
    // While something plays, each pose starts from the drawing, so bones that no track moves any
    // more return to rest. Otherwise the last pose is kept.
    if (playing || m_pose.size() != bones.size()) {
        m_pose.assign(bones.size(), {});
        for (std::size_t i = 0; i < bones.size(); ++i) m_pose[i].picture = &bones[i].picture;
    }
    // Tracks override property by property: a higher track that only turns a bone keeps the move
    // set by a lower one.
    for (auto& track : m_tracks) {
        auto* animation = track.current ? m_data->FindAnimation(track.current->m_name) : nullptr;
        if (!animation) continue;
        float time = track.current->m_time;
        for (auto& [bone, keys] : animation->byIndex) {
            auto& pose = m_pose[bone];
            if (!keys->move.Empty()) pose.move = keys->move.At(time);
            if (!keys->turn.Empty()) pose.turn = keys->turn.At(time);
            if (!keys->scale.Empty()) pose.scale = keys->scale.At(time);
            if (!keys->color.Empty()) pose.color = keys->color.At(time);
            if (!keys->flash.Empty()) pose.flash = keys->flash.At(time);
            if (!keys->picture.Empty()) pose.picture = &keys->picture.Before(time).value;
            if (!keys->order.Empty()) pose.order = keys->order.At(time);
        }
    }
    if (playing && m_mixLeft > 0 && m_before.size() == m_pose.size()) {
        // The old pose's weight falls from 1 to 0 along a smooth curve: with a mix of 0.2 and 0.05
        // left, 0.25 becomes 0.0625 * 2.5 = 0.156. Picture and order are not blended.
        float old = m_mixLeft / m_data->Mix();
        old = old * old * (3 - 2 * old);
        for (std::size_t i = 0; i < m_pose.size(); ++i) {
            auto &pose = m_pose[i], &before = m_before[i];
            pose.move = Lerp(pose.move, before.move, old);
            pose.turn = Lerp(pose.turn, before.turn, old);
            pose.scale = Lerp<Stretch>(pose.scale, before.scale, old);
            pose.color = Lerp(pose.color, before.color, old);
            pose.flash = Lerp(pose.flash, before.flash, old);
        }
    }
    PlaceBones();
}

void Puppet::PlaceBones() const {
    auto& bones = m_data->Bones();
    m_placed.resize(bones.size());
    m_drawn.clear();
    m_bounds = {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
    for (auto i : m_data->ParentsFirst()) {
        auto& bone = bones[i];
        auto& pose = m_pose[i];
        auto& placed = m_placed[i];
        Vec2 from;
        Placed parent{{}, {}, {0, 0, 0, 0}, {}};
        if (bone.parentIndex >= 0) {
            parent = m_placed[static_cast<std::size_t>(bone.parentIndex)];
            from = bones[static_cast<std::size_t>(bone.parentIndex)].at;
        }
        // Bones are placed in the drawing, so subtracting the parent's place gives the offset: a
        // child at (13, 20) under a parent at (10, 20) gets (3, 0).
        placed.place = parent.place * Affine::Of(bone.at - from + pose.move, pose.turn, pose.scale);
        placed.color = parent.color * pose.color;
        placed.flash = parent.flash + pose.flash;
        auto exchanged = m_exchanged.find(*pose.picture);
        placed.sprite = exchanged != m_exchanged.end() ? exchanged->second
                        : pose.picture->empty()        ? nullptr
                                                       : m_data->Picture(*pose.picture, m_skin);
        // A bone without a sprite still carries its children, but stays out of m_drawn and the
        // bounds. PictureOf needs a sprite.
        if (!placed.sprite) continue;
        m_drawn.push_back(i);
        m_bounds = m_bounds.Joined(PictureOf(i).Bounds(placed.sprite->Local()));
    }
    // Among unmoved bones, bone 2 with order 1 gets 7, between bone 3 with 6 and bone 4 with 8;
    // with order -1 it gets 1, between bones 0 and 1. The index settles ties, as std::sort is not
    // stable.
    auto nearness = [&](std::size_t i) {  // One that is moved by n comes before the n-th next.
        int order = m_pose[i].order;
        return 2 * (static_cast<int>(i) + order) + (order > 0) - (order < 0);
    };
    std::sort(m_drawn.begin(), m_drawn.end(),
              [&](auto a, auto b) { return std::pair(nearness(a), a) < std::pair(nearness(b), b); });
}

Affine Puppet::PictureOf(std::size_t i) const {
    auto& placed = m_placed[i];
    float size = placed.sprite->pixelsPerUnit;
    bool part = placed.sprite->name.find('#') != std::string::npos;  // A part is drawn at its place in the drawing.
    // Moving a part back by its bone's place makes it land, at rest, where it was drawn. Any other
    // sprite sits on the bone itself.
    return placed.place * Affine{size, 0, 0, size, part ? -m_data->Bones()[i].at : Vec2()};
}

Area Puppet::Bounds() const {
    Pose();
    if (!m_data || m_drawn.empty()) return {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
    float pixel = ArtPixel();
    return OwnerPtr()->World().Bounds({m_bounds.min * pixel, m_bounds.max * pixel});
}

void Puppet::Draw(Painter& painter) {
    Pose();
    if (!m_data) return;
    float pixel = ArtPixel();
    Affine world = OwnerPtr()->World() * Affine{pixel, 0, 0, pixel, {}};
    TriangleBatch batch(painter, m_material.Get(), m_overrides);
    for (auto i : m_drawn) {
        auto& placed = m_placed[i];
        // The alpha of m_color is left out here, because OwnAlpha reports it.
        uint32_t light = (m_color.WithAlpha(1) * placed.color + placed.flash.WithAlpha(0)).Packed(),
                 dark = placed.flash.Packed();
        if (light >> 24 == 0) continue;
        Affine picture = PictureOf(i);
        Area area = placed.sprite->Local();
        auto* v = batch.Quad(placed.sprite->texture, world * picture, area, placed.sprite->uv, light, dark);
        for (int corner = 0; corner < 4; ++corner) {  // This is the corner's place in the whole puppet.
            // With bounds from (10, 0) and a size of (40, 20), a corner at (20, 10) gets the spot
            // (0.25, 0.5).
            Vec2 at = picture * (area.min + v[corner].spot * area.Size()) - m_bounds.min;
            v[corner].spot = {at.x / m_bounds.Size().x, at.y / m_bounds.Size().y};
        }
    }
    batch.End();
}

COMPONENT(Puppet);

}  // namespace game
