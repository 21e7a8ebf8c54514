// ClipPlayer: plays small keyed animations of an object's own tree.
//   "ClipPlayer": { "start": "Show", "clips": {
//       "Show": { "objects": { "": { "scale": [ [ 0, 0.5 ], [ 0.3, 1, "OutBack" ] ],
//                                    "alpha": [ [ 0, 0 ], [ 0.1, 1 ] ] },
//                              "Panel/Star": { "turn": [ [ 0.2, -90 ], [ 0.6, 0 ] ] } },
//                 "calls": [ { "at": 0.3, "run": [ "Popup.Ready" ] } ], "then": "Idle" } } }
//   player->Play("Hide");   co_await Until([=] { return !player->IsPlaying(); });
// Keys are described in ClipKeys.h. A clip that does not exist counts as ended.
// With "after": 0.1 the starting clip of each child of a list begins a tenth of a second after the one before it.
#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "engine/tween/ClipKeys.h"

namespace game {

struct ClipKeys {     // The keys of one object.
    Keys<Vec2> at;    // Its position, like "at" of the object or of its "rect".
    Keys<Vec2> move;  // An offset from its position, wherever that is.
    Keys<float> turn;
    Keys<Stretch> scale;
    Keys<float> alpha;  // It fades the children too.
    Keys<Color> color;  // It tints the object's renderers.
    Keys<bool> active;
    std::map<std::string, Keys<float>> values;  // Described numbers of its components, named "Class.field".
    void Describe(Fields& f);
    float Length() const;
};

struct ClipCall {
    float at = 0;
    AuthoredEvent<> run;

    void Describe(Fields& f) { f("at", at)("run", run); }
};

struct Clip {
    float length = 0;  // In seconds. 0 means up to the last key or call.
    bool loop = false;
    int layer = 0;                              // Clips of different layers play together.
    std::string then;                           // Names the clip that follows.
    OrderedMap<std::string, ClipKeys> objects;  // Keyed by path. "" is the player's own object.
    std::vector<ClipCall> calls;                // They do not run when the clip plays backwards.
    void Describe(Fields& f);
    float Length() const;
};

class ClipPlayer : public Component {
public:
    void Describe(Fields& f) override;  // It includes the operations Play(name) and Stop.
    void OnEnabled() override;          // Restarts the starting clip.
    void OnDisabled() override;
    void OnFrame() override;

    // "" means the starting clip, or else the first one. The clip applies at once, so no frame shows the earlier state.
    // A negative speed plays backwards. Returns false if there is no such clip.
    bool Play(const std::string& clip = "", float speed = 1);

    void Stop() { m_playing.clear(); }  // Stops all clips where they are.

    bool Has(const std::string& clip) const { return m_clips.Contains(clip); }

    bool IsPlaying(const std::string& clip = "") const;  // An empty name means any clip.
    std::string Current() const;  // Returns the clip that began last, even if it has ended. After Stop it is "".
    float Length(const std::string& clip = "") const;  // In seconds. It is 0 for a clip that does not exist.
    float Time() const;                                // Seconds into the current clip.
    void SetTime(float seconds);                       // Applies at once.

    void SetLoop(const std::string& clip, bool loop);

    void SetSpeed(float speed) { m_speed = speed; }  // Affects all clips.

    Actions<const std::string&>& Ended() { return m_ended; }  // Fires with the clip's name at the end of every loop.

private:
    struct Playing {
        std::string name;
        float time = 0, speed = 1;
        bool begun = false, ended = false;
        std::vector<Ref<Entity>> targets;
    };

    struct Moved {  // An object that a clip has offset.
        Vec2 place, offset, shown;
    };

    struct Notice {
        std::string clip;
        const ClipCall* call;  // Null marks the end of the clip.
    };

    std::string Named(const std::string& clip) const;

    void PlayNamed(std::string clip) { Play(clip); }

    Playing Make(const std::string& clip, float speed) const;
    void Advance(Playing& playing, float seconds, std::vector<Notice>& notices);
    void Show(const Playing& playing);
    void Move(Entity& target, const std::string& path, Vec2 offset);

    OrderedMap<std::string, Clip> m_clips;
    std::string m_start;
    float m_speed = 1;
    bool m_unscaled = false;
    float m_after = 0;                     // Seconds for each sibling before this object.
    float m_wait = 0;                      // Seconds for which the starting clip still shows its first moment.
    std::vector<Playing> m_playing;        // There is one per layer, and the newest is last.
    std::map<std::string, Moved> m_moved;  // Keyed by path.
    Actions<const std::string&> m_ended;
};

}  // namespace game
