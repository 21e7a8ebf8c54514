// Puppet: shows a PuppetData and plays its animations, in the world and in the UI.
//   "Puppet": { "data": "puppets/Chick", "animation": "IdleLoop" }
//   auto attack = m_puppet->Set("Attack");   attack->OnEvent("Hit", [this] { Blast(); });
//   m_puppet->Queue("IdleLoop", true);       co_await Until([=] { return !attack->IsPlaying(); });
// What the art lacks counts as ended: an unknown animation completes at once, and an event that an animation does not
// have comes at its end, at the latest. So nothing waits for ever.
#pragma once
#include "engine/puppet/PuppetData.h"
#include "engine/render/Renderer.h"

namespace game {

class Puppet;

// One animation on a track, from Set or Queue.
class PuppetEntry : public Object {
public:
    const std::string& Name() const { return m_name; }

    int Track() const { return m_track; }

    bool IsLoop() const { return m_loop; }

    float Time() const { return m_time; }  // seconds, within the present loop

    float Length() const { return m_length; }  // of one loop; 0 when the art lacks it

    float Progress() const { return m_length > 0 ? m_time / m_length : 1; }

    void SetTime(float seconds);

    void SetSpeed(float speed) { m_speed = speed; }

    bool IsComplete() const { return m_complete; }  // has reached its end, a loop the first of them

    bool IsPlaying() const { return !IsOver(); }  // a loop until another takes its track

    template <class... F> void OnComplete(F... f) { m_onComplete.Add(std::move(f)...); }  // at the end of every loop

    void OnEvent(std::string name, Action<> f);  // once

private:
    friend class Puppet;
    void TellAwaited(const std::string* event);  // null: all that are left

    bool IsOver() const { return !m_puppet || (m_complete && (!m_loop || m_length <= 0)); }

    std::string m_name;
    int m_track = 0;
    bool m_loop = false, m_complete = false, m_begun = false;
    float m_time = 0, m_length = 0, m_speed = 1;
    Puppet* m_puppet = nullptr;  // while it is on its track
    Actions<> m_onComplete;
    std::vector<std::pair<std::string, Action<>>> m_awaited;
};

class Puppet : public Renderer {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;  // begins its starting animation when nothing is on its tracks
    void OnDisabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    ~Puppet() override;
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    float OwnAlpha() const override { return m_color.a; }

    bool HasLayers() const override { return true; }

    const Ref<PuppetData>& Data() const { return m_data; }

    void SetData(const Ref<PuppetData>& data);  // what plays goes on in the new art

    bool HasAnimation(const std::string& name) const { return m_data && m_data->FindAnimation(name); }

    // Tracks: each plays one animation; a higher one covers what it moves of the lower ones.
    Ref<PuppetEntry> Set(const std::string& animation, bool loop = false, int track = 0);  // at once
    Ref<PuppetEntry> Queue(const std::string& animation, bool loop = false,
                           int track = 0);  // when the others there end
    Ref<PuppetEntry> Current(int track = 0) const;
    void ClearTracks();  // it stays in its pose
    void ClearTrack(int track);
    void Rest();     // the pose of the drawing
    void Restart();  // clears, rests and begins its starting animation

    void SetStart(const std::string& animation) { m_animation = animation; }

    void SetClearedWhenDisabled(bool cleared) { m_clearedWhenDisabled = cleared; }

    void SetSpeed(float speed) { m_speed = speed; }

    void SetPaused(bool paused) { m_paused = paused; }  // then only Step moves it

    void Step(float seconds);  // 0 shows at once what was set

    bool SetSkin(const std::string& name);  // false, and the old one stays, when the art has none of that name

    const std::string& Skin() const { return m_skin; }

    void Exchange(const std::string& picture,
                  const Ref<Sprite>& by);  // of this puppet alone; null: the art's own again

    bool HasBone(std::string_view name) const { return m_data && m_data->FindBone(name) >= 0; }

    Affine Bone(std::string_view name) const;  // in the object's own space; one that is not there lies in its middle
    Affine BoneInWorld(std::string_view name) const;

    Actions<PuppetEntry&>& Started() { return m_started; }

    Actions<PuppetEntry&>& Completed() { return m_completed; }  // at the end of every loop

    Actions<PuppetEntry&, const std::string&>& Events() { return m_events; }  // with the event's name

private:
    friend class PuppetEntry;

    struct BonePose {
        Vec2 move;
        float turn = 0;
        Stretch scale;
        Color color, flash{0, 0, 0, 0};
        const std::string* picture = nullptr;
        int order = 0;
    };

    struct Placed {    // a bone as it is drawn
        Affine place;  // pixels of the drawing
        Color color, flash;
        Ref<Sprite> sprite;
    };

    struct Track {
        Ref<PuppetEntry> current;
        std::vector<Ref<PuppetEntry>> queue;
    };

    struct Notice {
        Ref<PuppetEntry> entry;

        enum Kind { Start, Event, Complete } kind;

        std::string event;
    };

    Ref<PuppetEntry> Make(const std::string& animation, bool loop, int track);
    Track& TrackAt(int track);
    void Replace(int track, const Ref<PuppetEntry>& by);
    void Advance(Track& track, float seconds, std::vector<Notice>& notices);
    void Tell(const Notice& notice);
    void BeginMix();
    void Pose() const;
    void PlaceBones() const;
    Affine PictureOf(std::size_t bone) const;  // its place, in pixels of the drawing

    Ref<PuppetData> m_data;
    std::string m_animation, m_skin;
    bool m_loop = true, m_randomStart = false, m_unscaled = false, m_paused = false, m_clearedWhenDisabled = false;
    float m_speed = 1, m_mixLeft = 0;
    std::vector<Track> m_tracks;
    std::map<std::string, Ref<Sprite>> m_exchanged;
    Actions<PuppetEntry&> m_started, m_completed;
    Actions<PuppetEntry&, const std::string&> m_events;

    // Made anew when somebody looks after a change.
    mutable bool m_changed = true;
    mutable std::vector<BonePose> m_pose, m_before;  // before: what an animation that has just begun comes from
    mutable std::vector<Placed> m_placed;
    mutable std::vector<std::size_t> m_drawn;  // bones in drawing order
    mutable Area m_bounds;                     // in pixels of the drawing
};

}  // namespace game
