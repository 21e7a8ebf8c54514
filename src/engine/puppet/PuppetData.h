// PuppetData: a figure of cut-out pictures, its skins and what it can do. One file each, shared by all who show it.
//   { "asset": "PuppetData", "art": "art/birds/chick",
//     "bones": [ { "name": "Tail", "parent": "Body", "at": [ 90, -40 ], "picture": "#tail" },       the farthest first
//                { "name": "Body", "at": [ 0, -60 ], "picture": "#body" }, ... ],
//     "skins": { "Frozen": { "pictures": { "#body": "#body_ice" } }, "Red": { "art": "art/birds/red" } },
//     "animations": { "Attack": { "events": [ [ 0.3, "Hit" ] ],
//                                 "bones": { "Body": { "turn": [ [ 0, 0 ], [ 0.3, -20, "OutBack" ], [ 0.6, 0 ] ] } }
//     } } }
// Lengths are in pixels of the drawing, y upwards, from its pivot (the middle, unless it says otherwise). "at" is where
// a bone turns, in the resting drawing, whatever its parent is. Parts of one drawing ("#tail") fit together by
// themselves; any other picture lies with its own pivot on the bone. Keys: engine/tween/ClipKeys.h.
#pragma once
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/tween/ClipKeys.h"

namespace game {

class PuppetData : public ConfigAsset {
public:
    struct Bone {
        std::string name, parent, picture;
        Vec2 at;
        int parentIndex = -1;

        void Describe(Fields& f) { f("name", name)("parent", parent)("at", at)("picture", picture); }
    };

    struct BoneKeys {  // all relative to the resting drawing
        Keys<Vec2> move;
        Keys<float> turn;
        Keys<Stretch> scale;
        Keys<Color> color;          // multiplies, also for what hangs on the bone
        Keys<Color> flash;          // added light, also for what hangs on it: #ffffff makes all white
        Keys<std::string> picture;  // "" hides it
        Keys<int> order;            // places nearer (or, below 0, farther) than in the list of bones
        void Describe(Fields& f);
        float Length() const;
    };

    struct Animation {
        std::string like;  // takes all that it does not say itself from this one
        float length = 0;  // seconds; 0: up to the last key
        Keys<std::string> events;
        std::map<std::string, BoneKeys> bones;
        std::vector<std::pair<std::size_t, const BoneKeys*>> byIndex;  // the same, as the puppet needs them
        void Complete(const Animation& from);                          // with what it lacks

        void Describe(Fields& f) { f("like", like)("length", length)("events", events)("bones", bones); }
    };

    struct Skin {
        std::string art;                              // another drawing with the same parts
        std::map<std::string, std::string> pictures;  // single ones exchanged

        void Describe(Fields& f) { f("art", art)("pictures", pictures); }
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;  // needed after any change by code

    const std::vector<Bone>& Bones() const { return m_bones; }

    const std::vector<std::size_t>& ParentsFirst() const { return m_parentsFirst; }

    int FindBone(std::string_view name) const;  // -1: none
    const Animation* FindAnimation(const std::string& name) const;
    std::vector<std::string> AnimationNames() const;

    bool HasSkin(const std::string& name) const { return name.empty() || m_skins.contains(name); }

    Ref<Sprite> Picture(const std::string& name, const std::string& skin) const;  // null when there is none

    float Mix() const { return m_mix; }

private:
    void Problem(const std::string& what) const;
    void LinkBones();
    void Borrow();
    void FollowLikes();

    std::string m_art;
    Ref<PuppetData> m_moves;  // lends its animations, or what they lack here, as far as the bones are there
    float m_mix = 0.12f;      // seconds in which one animation passes into the next
    std::vector<Bone> m_bones;
    std::map<std::string, Skin> m_skins;
    std::map<std::string, Animation> m_animations;
    std::vector<std::size_t> m_parentsFirst;
    mutable std::map<std::string, std::unordered_map<std::string, Ref<Sprite>>> m_pictures;  // by skin, then by name
};

}  // namespace game
