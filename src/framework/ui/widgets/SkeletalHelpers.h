// Puppets in the UI: rectangles that ride on their bones, and animations that tell when they have ended.
//   bird->AddOverlay(label, "Hand");      SkeletalHelpers::SetAnimation(chest, "Open", false, Action<>(this,
//   &X::Opened));
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class SkeletonGraphicUI : public runtime::SceneBehaviour {  // It belongs to the puppet beside it.
public:
    Ref<Puppet> Animator() const;
    void AddOverlay(const Ref<Entity>& rect, const std::string& boneName);  // Logs an unknown bone.
    void RemoveOverlay(const Ref<Entity>& rect);
};

using SkeletonAnimationUI = SkeletonGraphicUI;  // Puppets are drawn alike in the world and in the UI.

// Keeps the puppet beside it at its usual speed while the game is slowed or stands still.
class CustomSkeletonAnimation : public Component {
public:
    void OnFrame() override;
};

class SkeletalHelpers {
public:
    // onComplete runs at the end of every loop; at once when there is no such animation.
    static void SetAnimation(const Ref<Puppet>& skeleton, const std::string& animationName, bool loop,
                             const Action<>& onComplete = {});
};

}  // namespace game::ui
