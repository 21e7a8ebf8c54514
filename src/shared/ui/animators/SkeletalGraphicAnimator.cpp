#include "shared/ui/animators/SkeletalGraphicAnimator.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Entity.h"
#include "framework/ui/widgets/LooksDice.h"

namespace game::ui {

void SkeletalGraphicAnimator::Animation::Describe(Fields& f) {
    f("name", name)("loop", loop)("animatorOverride", animatorOverride);
    f("loopProbability", loopProbability)("loopClips", loopClips);
}

void SkeletalGraphicAnimator::OnStart() {
    SkeletalGraphic();
    m_hasInitialized = true;
}

const Ref<Puppet>& SkeletalGraphicAnimator::SkeletalGraphic() {
    if (m_animator) return m_animator;
    m_animator = Owner()->FindInChildren<Puppet>(Include::Inactive);
    if (m_animator) m_animator->Completed().Add(this, &SkeletalGraphicAnimator::OnAnimationComplete);
    return m_animator;
}

bool SkeletalGraphicAnimator::HasAnimation(const Ref<Puppet>& graphic, const std::string& name) {
    return graphic && graphic->HasAnimation(name);
}

void SkeletalGraphicAnimator::SetAnimation(const Animation& animation, int track, bool clearTracks) {
    PushAnimation(animation, track, clearTracks);
    PlayNextAnimation();
}

void SkeletalGraphicAnimator::PushAnimation(const Animation& animation, int track, bool clearTracks) {
    m_animationStack.push_back(New<StackedAnimation>(StackedAnimation{animation, track, clearTracks}));
}

void SkeletalGraphicAnimator::PickRandomAnimation(const std::vector<Animation>& animations, int track,
                                                  bool clearTracks) {
    if (animations.empty()) return;
    int index = LooksDice().Range(0, static_cast<int>(animations.size()));
    SetAnimation(animations[static_cast<std::size_t>(index)], track, clearTracks);
}

void SkeletalGraphicAnimator::PlayNextAnimation() {
    if (!m_animationStack.empty()) PlayAnimation(m_animationStack.back());
}

void SkeletalGraphicAnimator::PlayAnimation(Ref<StackedAnimation> request) {
    if (!SkeletalGraphic()) return;
    if (m_currentAnimation) m_currentAnimation->hasEnded = true;
    m_currentAnimation = request;

    auto& animation = request->animation;
    auto graphic = animation.animatorOverride ? animation.animatorOverride : m_animator;
    request->hasStarted = true;
    request->hasEnded = !graphic->HasAnimation(animation.name);
    if (request->hasEnded) return LogError("Unable to find animation " + animation.name);

    if (request->clearTracks) {
        graphic->ClearTracks();
        graphic->Rest();
    }
    graphic->Set(animation.name, animation.loop, request->track);
    // A step inside the puppet's own step would never return for a loop of length 0.
    if (!m_isCompleting) graphic->Step(0);
}

void SkeletalGraphicAnimator::OnAnimationComplete(PuppetEntry&) {
    auto completed = m_currentAnimation;
    if (completed) {
        if (auto callback = AnimationCompleteCallback) callback();
        if (!completed->animation.loop) {
            std::erase(m_animationStack, completed);
            completed->hasEnded = true;
        }
        if (m_currentAnimation != completed) return;  // The callback has started another animation.
        if (completed->animation.loop) TryRandomLoopAnimation(completed->animation);
    }
    m_currentAnimation = nullptr;
    m_isCompleting = true;
    PlayNextAnimation();
    m_isCompleting = false;
}

void SkeletalGraphicAnimator::TryRandomLoopAnimation(const Animation& loop) {
    float total = loop.loopProbability;
    for (auto& clip : loop.loopClips) total += clip.loopProbability;
    float left = LooksDice().Range(0.0f, total);
    for (auto& clip : loop.loopClips) {
        left -= clip.loopProbability;
        if (left <= 0) return PushAnimation(clip);
    }
}

void SkeletalGraphicAnimator::SetSkin(const std::string& name) {
    if (SkeletalGraphic()) m_animator->SetSkin(name);
}

void SkeletalGraphicAnimator::ReinitializeSkeleton(const Ref<PuppetData>& skeletonDataAsset,
                                                   const std::string& skinName) {
    if (!SkeletalGraphic()) return;
    m_currentAnimation = nullptr;
    ClearStack();
    m_animator->SetData(skeletonDataAsset);
    if (!skinName.empty() && !(skeletonDataAsset && m_animator->SetSkin(skinName)))
        LogError("[SkeletalGraphicAnimator] Skin '" + skinName + "' not found in " +
                 (skeletonDataAsset ? skeletonDataAsset->Path() : "null") + "; keeping current skin.");
    m_animator->Restart();
}

void SkeletalGraphicAnimator::SetToSetupPose() {
    if (!SkeletalGraphic()) return;
    m_animator->ClearTracks();
    m_animator->Rest();
}

void SkeletalGraphicAnimator::AddTrackEntryEventHandler(const std::string& eventName, Action<> handler) {
    if (!SkeletalGraphic()) return;
    m_animator->Events().Add([eventName, handler](PuppetEntry&, const std::string& fired) {
        if (fired == eventName) handler();
    });
}

Ref<PuppetEntry> SkeletalGraphicAnimator::EntryOn(int track) {
    return SkeletalGraphic() ? m_animator->Current(track) : nullptr;
}

float SkeletalGraphicAnimator::GetCurrentTrackProgress(int trackIndex) {
    auto entry = EntryOn(trackIndex);
    return entry ? entry->Progress() : 0;
}

float SkeletalGraphicAnimator::GetTrackDuration(int trackIndex) {
    auto entry = EntryOn(trackIndex);
    return entry ? entry->Length() : 0;
}

void SkeletalGraphicAnimator::SetTrackTimeScale(int trackIndex, float timeScale) {
    if (auto entry = EntryOn(trackIndex)) entry->SetSpeed(timeScale);
}

COMPONENT(SkeletalGraphicAnimator);

void SkeletonDataPreloader::Describe(Fields& f) { f("m_preloadSkeletons", m_preloadSkeletons); }

void SkeletonDataPreloader::OnAwake() {
    for (auto& data : m_preloadSkeletons) {
        if (!data) continue;
        for (auto& bone : data->Bones())
            if (!bone.picture.empty()) data->Picture(bone.picture, /*skin=*/"");
    }
}

COMPONENT(SkeletonDataPreloader);

}  // namespace game::ui
