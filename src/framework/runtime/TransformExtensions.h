// What components do with the tree of objects and with places in it.
#pragma once
#include <optional>
#include <string>

#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game::runtime {

class TransformExtensions {
public:
    // The parent itself, else one below it: a direct child before deeper ones, and those child by child. Null: none.
    static Ref<Entity> FindChildRecursively(const Ref<Entity>& parent, std::string_view name);
    // "Panel/Title", from below the object down to the child; "" for itself, nothing when the child is not below it.
    static std::optional<std::string> FindPathToChild(const Ref<Entity>& transform, const Ref<Entity>& child);

    // Puts a rectangle below another one at its own size. fillAnchors: as large as its anchors say; fillParent: as the
    // parent.
    static void SetUIParent(const Ref<Entity>& rect, const Ref<Entity>& parent, bool fillParent = false,
                            bool fillAnchors = false);
    // At the end of the frame; Entity::ClearChildren also takes them out of the tree at once.
    static void DestroyChildren(const Ref<Entity>& transform);
    static void DestroyChildrenImmediate(const Ref<Entity>& transform);

    // Places an object on a bone, as long as its parent lies where the puppet does. In the world and in the UI.
    static void SetLocalSkeletalBoneTransform(const Ref<Entity>& transform, const Ref<Puppet>& skeleton,
                                              std::string_view bone);
    // Lays out the rectangle and everything below it now, for those who need its sizes in this frame.
    static void ForceRefreshLayout(const Ref<Entity>& rect);
};

}  // namespace game::runtime
