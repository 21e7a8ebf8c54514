// Puppet: shows a PuppetData and plays its animations, in the world and in the UI.
//   "Puppet": { "data": "puppets/Chick", "animation": "IdleLoop" }
//   auto attack = m_puppet->Set("Attack");   attack->OnEvent("Hit", [this] { Blast(); });
//   m_puppet->Queue("IdleLoop", true);       co_await Until([=] { return !attack->IsPlaying(); });
// What the art lacks counts as ended: an unknown animation completes at once, and an event that an animation does not
// have comes at its end, at the latest. So nothing waits for ever.
#pragma once
#include "engine/Forward.h"
#include "engine/puppet/PuppetData.h"
#include "engine/render/Renderer.h"

namespace game {

// One animation on a track, from Set or Queue.
class PuppetEntry : public Object {
public:
    const std::string& Name() const { return m_name; }

    int Track() const { return m_track; }

    bool IsLoop() const { return m_loop; }

    float Time() const { return m_time; }  // Seconds into the current loop.

    float Length() const { return m_length; }  // The length of one loop. It is 0 if the art lacks the animation.

    float Progress() const { return m_length > 0 ? m_time / m_length : 1; }

    void SetTime(float seconds);

    void SetSpeed(float speed) { m_speed = speed; }

    bool IsComplete() const { return m_complete; }  // True once it has reached its end, or its first end if it loops.

    bool IsPlaying() const { return !IsOver(); }  // A loop plays until another animation takes its track.

    // Called at the end of every loop.
    template <class... F> void OnComplete(F... f) { m_onComplete.Add(std::move(f)...); }

    void OnEvent(std::string name, Action<> f);  // Calls f once.

private:
    friend class Puppet;
    void TellAwaited(const std::string* event);  // Null calls all handlers that are still waiting.

    bool IsOver() const { return !m_puppet || (m_complete && (!m_loop || m_length <= 0)); }

    std::string m_name;
    int m_track = 0;
    bool m_loop = false, m_complete = false, m_begun = false;
    float m_time = 0, m_length = 0, m_speed = 1;
    Puppet* m_puppet = nullptr;  // It is set only while the entry is on its track.
    Actions<> m_onComplete;
    std::vector<std::pair<std::string, Action<>>> m_awaited;
};

class Puppet : public Renderer {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;  // Plays the starting animation if all tracks are empty.
    void OnDisabled() override;
    void OnFrame() override;
    void OnDestroyed() override;
    ~Puppet() override;
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    float OwnAlpha() const override { return m_color.a; }

    bool HasLayers() const override { return true; }

    const Ref<PuppetData>& Data() const { return m_data; }

    void SetData(const Ref<PuppetData>& data);  // Running animations continue in the new art.

    bool HasAnimation(const std::string& name) const { return m_data && m_data->FindAnimation(name); }

    // Each track plays one animation. A higher track overrides the lower ones for the bones that it moves.
    Ref<PuppetEntry> Set(const std::string& animation, bool loop = false, int track = 0);  // Plays at once.
    Ref<PuppetEntry> Queue(const std::string& animation, bool loop = false,
                           int track = 0);  // Plays after the others on the track have ended.
    Ref<PuppetEntry> Current(int track = 0) const;
    void ClearTracks();  // The puppet keeps its pose.
    void ClearTrack(int track);
    void Rest();     // Returns to the pose of the drawing.
    void Restart();  // Clears the tracks, rests and plays the starting animation.

    void SetStart(const std::string& animation) { m_animation = animation; }

    void SetClearedWhenDisabled(bool cleared) { m_clearedWhenDisabled = cleared; }

    void SetSpeed(float speed) { m_speed = speed; }

    void SetPaused(bool paused) { m_paused = paused; }  // While it is paused, only Step moves it.

    void Step(float seconds);  // A step of 0 shows at once what was set.

    bool SetSkin(const std::string& name);  // Returns false and keeps the old skin if there is none of that name.

    const std::string& Skin() const { return m_skin; }

    void Exchange(const std::string& picture,
                  const Ref<Sprite>& by);  // Affects this puppet only. Null restores the art's own picture.

    bool HasBone(std::string_view name) const { return m_data && m_data->FindBone(name) >= 0; }

    Affine Bone(std::string_view name) const;  // In the object's own space. A missing bone is at its centre.
    Affine BoneInWorld(std::string_view name) const;

    Actions<PuppetEntry&>& Started() { return m_started; }

    Actions<PuppetEntry&>& Completed() { return m_completed; }  // Fires at the end of every loop.

    Actions<PuppetEntry&, const std::string&>& Events() { return m_events; }  // Passes the name of the event.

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

    struct Placed {    // A bone as it is drawn.
        Affine place;  // In pixels of the drawing.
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
    Affine PictureOf(std::size_t bone) const;  // In pixels of the drawing.

    Ref<PuppetData> m_data;
    std::string m_animation, m_skin;
    bool m_loop = true, m_randomStart = false, m_unscaled = false, m_paused = false, m_clearedWhenDisabled = false;
    float m_speed = 1, m_mixLeft = 0;
    std::vector<Track> m_tracks;
    std::map<std::string, Ref<Sprite>> m_exchanged;
    Actions<PuppetEntry&> m_started, m_completed;
    Actions<PuppetEntry&, const std::string&> m_events;

    // The following members are recomputed on the first read after a change.
    mutable bool m_changed = true;
    mutable std::vector<BonePose> m_pose, m_before;  // A new animation blends in from m_before.
    mutable std::vector<Placed> m_placed;
    mutable std::vector<std::size_t> m_drawn;  // Lists the bones in drawing order.
    mutable Area m_bounds;                     // In pixels of the drawing.
};

}  // namespace game
