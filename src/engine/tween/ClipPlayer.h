// ClipPlayer: plays small keyed animations of an object's own tree.
//   "ClipPlayer": { "start": "Show", "clips": {
//       "Show": { "objects": { "": { "scale": [ [ 0, 0.5 ], [ 0.3, 1, "OutBack" ] ],
//                                    "alpha": [ [ 0, 0 ], [ 0.1, 1 ] ] },
//                              "Panel/Star": { "turn": [ [ 0.2, -90 ], [ 0.6, 0 ] ] } },
//                 "calls": [ { "at": 0.3, "run": [ "Popup.Ready" ] } ], "then": "Idle" } } }
//   player->Play("Hide");   co_await Until([=] { return !player->IsPlaying(); });
// Keys: ClipKeys.h. A clip that does not exist has ended.
#pragma once
#include "engine/core/OrderedMap.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/scene/Component.h"
#include "engine/tween/ClipKeys.h"

namespace game {

struct ClipKeys {     // of one object
    Keys<Vec2> at;    // its place, as "at" of the object or of its "rect"
    Keys<Vec2> move;  // away from its place, wherever that is
    Keys<float> turn;
    Keys<Stretch> scale;
    Keys<float> alpha;  // of everything below it, too
    Keys<Color> color;  // of what draws it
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
    float length = 0;  // seconds; 0: up to the last key or call
    bool loop = false;
    int layer = 0;                              // clips of different layers play together
    std::string then;                           // the clip that follows
    OrderedMap<std::string, ClipKeys> objects;  // by path, "" is the player's own
    std::vector<ClipCall> calls;                // not when played backwards
    void Describe(Fields& f);
    float Length() const;
};

class ClipPlayer : public Component {
public:
    void Describe(Fields& f) override;  // also the operations Play(name) and Stop
    void OnEnabled() override;          // begins again with the starting clip
    void OnDisabled() override;
    void OnFrame() override;

    // "" is the starting clip, else the first one. It shows at once, so that no frame has the state before.
    bool Play(const std::string& clip = "", float speed = 1);  // below 0: backwards from its end. false: no such clip

    void Stop() { m_playing.clear(); }  // all, where they are

    bool Has(const std::string& clip) const { return m_clips.Contains(clip); }

    bool IsPlaying(const std::string& clip = "") const;  // "": any
    std::string Current() const;                         // the last begun, also when it has ended; "" after Stop
    float Length(const std::string& clip = "") const;    // seconds; 0 for one that does not exist
    float Time() const;                                  // of the current one
    void SetTime(float seconds);                         // shows at once

    void SetSpeed(float speed) { m_speed = speed; }  // of all

    Actions<const std::string&>& Ended() { return m_ended; }  // by name, at the end of every loop

private:
    struct Playing {
        std::string name;
        float time = 0, speed = 1;
        bool begun = false, ended = false;
        std::vector<Ref<Entity>> targets;
    };

    struct Moved {  // an object away from its place
        Vec2 place, offset, shown;
    };

    struct Notice {
        std::string clip;
        const ClipCall* call;  // null: its end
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
    std::vector<Playing> m_playing;        // one a layer, the last begun last
    std::map<std::string, Moved> m_moved;  // by path
    Actions<const std::string&> m_ended;
};

}  // namespace game
