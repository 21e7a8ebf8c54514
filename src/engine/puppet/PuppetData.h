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

    struct BoneKeys {  // All keys are relative to the resting drawing.
        Keys<Vec2> move;
        Keys<float> turn;
        Keys<Stretch> scale;
        Keys<Color> color;          // Multiplies the colour of the bone and its children.
        Keys<Color> flash;          // Adds light to the bone and its children. #ffffff makes them white.
        Keys<std::string> picture;  // An empty name hides the picture.
        Keys<int> order;            // Moves the bone forwards in the drawing order, or backwards if negative.
        void Describe(Fields& f);
        float Length() const;
    };

    struct Animation {
        std::string like;  // Names an animation that supplies whatever this one leaves out.
        float length = 0;  // In seconds. 0 means up to the last key.
        Keys<std::string> events;
        std::map<std::string, BoneKeys> bones;
        // Holds the same keys by bone index, for the puppet.
        std::vector<std::pair<std::size_t, const BoneKeys*>> byIndex;
        void Complete(const Animation& from);  // Fills in what is missing from the other animation.

        void Describe(Fields& f) { f("like", like)("length", length)("events", events)("bones", bones); }
    };

    struct Skin {
        std::string art;                              // Names another drawing with the same parts.
        std::map<std::string, std::string> pictures;  // Replaces single pictures.

        void Describe(Fields& f) { f("art", art)("pictures", pictures); }
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;  // Call it again after any change by code.

    const std::vector<Bone>& Bones() const { return m_bones; }

    const std::vector<std::size_t>& ParentsFirst() const { return m_parentsFirst; }

    int FindBone(std::string_view name) const;  // Returns -1 if there is no such bone.
    const Animation* FindAnimation(const std::string& name) const;
    std::vector<std::string> AnimationNames() const;

    bool HasSkin(const std::string& name) const { return name.empty() || m_skins.contains(name); }

    Ref<Sprite> Picture(const std::string& name, const std::string& skin) const;  // Returns null if there is none.

    float Mix() const { return m_mix; }

private:
    void Problem(const std::string& what) const;
    void LinkBones();
    void Borrow();
    void FollowLikes();

    std::string m_art;
    Ref<PuppetData> m_moves;  // It supplies missing animations and keys, for the bones that exist here.
    float m_mix = 0.12f;      // Seconds in which one animation blends into the next.
    std::vector<Bone> m_bones;
    std::map<std::string, Skin> m_skins;
    std::map<std::string, Animation> m_animations;
    std::vector<std::size_t> m_parentsFirst;
    // Indexed by skin, then by name.
    mutable std::map<std::string, std::unordered_map<std::string, Ref<Sprite>>> m_pictures;
};

}  // namespace game
