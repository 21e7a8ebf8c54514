#include "framework/runtime/TransformExtensions.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/ui/LayoutGroup.h"

namespace game::runtime {

Ref<Entity> TransformExtensions::FindChildRecursively(const Ref<Entity>& parent, std::string_view name) {
    return parent->Name() == name ? parent : parent->FindDeep(name);
}

std::optional<std::string> TransformExtensions::FindPathToChild(const Ref<Entity>& transform,
                                                                const Ref<Entity>& child) {
    std::string path;
    for (auto at = child; at; at = at->Parent()) {
        if (at == transform) return path;
        path = path.empty() ? at->Name() : at->Name() + "/" + path;
    }
    return {};
}

void TransformExtensions::SetUIParent(const Ref<Entity>& rect, const Ref<Entity>& parent, bool fillParent,
                                      bool fillAnchors) {
    rect->SetParent(parent);
    rect->SetLocalScale(1);
    rect->SetLocalDepth(0);
    if (fillParent) {
        rect->Rect().SetPivot({0.5f, 0.5f});
        rect->Rect().Stretch();
    } else if (fillAnchors) {
        rect->Rect().SetOffsets({}, {});
    }
}

void TransformExtensions::DestroyChildren(const Ref<Entity>& transform) {
    if (!transform) return;
    for (auto& child : transform->Children()) Destroy(child);
}

void TransformExtensions::DestroyChildrenImmediate(const Ref<Entity>& transform) {
    while (transform->ChildCount() > 0) DestroyNow(transform->Child(0));
}

void TransformExtensions::SetLocalSkeletalBoneTransform(const Ref<Entity>& transform, const Ref<Puppet>& skeleton,
                                                        std::string_view bone) {
    Affine place = skeleton->Bone(bone);
    transform->SetLocalPosition3(place.at);
    transform->SetLocalAngle(place.Angle());
    transform->SetLocalScale(place.Scale());
}

void TransformExtensions::ForceRefreshLayout(const Ref<Entity>& rect) {
    Layout::Mark(rect);
    for (auto& group : rect->FindAllInChildren<LayoutGroup>()) Layout::Mark(group->Owner());
    for (auto& fitter : rect->FindAllInChildren<FitToContent>()) Layout::Mark(fitter->Owner());
    Layout::Update();
}

}  // namespace game::runtime
