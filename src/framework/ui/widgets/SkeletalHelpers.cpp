/*
 * Ties UI rectangles to the bones of a puppet, keeps puppets moving in slowed time and starts
 * animations with a callback. The overlays work through a BoneFollower on the rectangle, which
 * AddOverlay finds or adds and RemoveOverlay only looks for.
 */
#include "framework/ui/widgets/SkeletalHelpers.h"

#include "engine/core/Game.h"
#include "engine/puppet/BoneFollower.h"
#include "engine/puppet/Puppet.h"

namespace game::ui {

Ref<Puppet> SkeletonGraphicUI::Animator() const { return Find<Puppet>(); }

void SkeletonGraphicUI::AddOverlay(const Ref<Entity>& rect, const std::string& boneName) {
    if (!Animator()->HasBone(boneName))
        LogError("Overlay bone: [" + boneName + "] could not be found from transform: [" +
                 (rect ? rect->Name() : "NULL") + "]");
    else
        rect->FindOrAdd<BoneFollower>()->Follow(Animator(), boneName);
}

void SkeletonGraphicUI::RemoveOverlay(const Ref<Entity>& rect) {
    if (auto follower = rect->Find<BoneFollower>()) follower->StopFollowing(Animator());
}

COMPONENT(SkeletonGraphicUI);

void CustomSkeletonAnimation::OnFrame() {
    // At a time scale of 0.25 this adds the missing 0.75 of the real frame time. At normal or
    // faster speed nothing is added.
    float lost = 1 - Time::Scale();
    if (lost > 1e-5f) Find<Puppet>()->Step(Time::UnscaledDelta() * lost);
}

COMPONENT(CustomSkeletonAnimation);

void SkeletalHelpers::SetAnimation(const Ref<Puppet>& skeleton, const std::string& animationName, bool loop,
                                   const Action<>& onComplete) {
    // The callback still runs when nothing can be played, so a caller that waits for the end is
    // not left hanging.
    if (!skeleton || !skeleton->HasAnimation(animationName)) {
        if (onComplete) onComplete();
        return;
    }
    auto entry = skeleton->Set(animationName, loop);
    if (onComplete) entry->OnComplete(onComplete);
}

}  // namespace game::ui
