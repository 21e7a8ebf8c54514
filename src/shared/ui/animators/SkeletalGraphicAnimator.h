// Plays the animations of a puppet in the UI from a stack: the top request plays, and then the one below it.
//   animator->PushAnimation({"Idle", /*loop=*/true});   animator->SetAnimation({"Cheer"});
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::ui {

class SkeletalGraphicAnimator : public runtime::SceneBehaviour {
public:
    struct Animation {
        Animation(std::string name = "", bool loop = false, float loopProbability = 1,
                  std::vector<Animation> clips = {})
            : name(std::move(name)), loop(loop), loopProbability(loopProbability), loopClips(std::move(clips)) {}

        void Describe(Fields& f);

        std::string name;
        bool loop;
        float loopProbability;             // This is its weight when the next round of a loop is drawn.
        std::vector<Animation> loopClips;  // A loop may play one of these between its rounds.
        Ref<Puppet> animatorOverride;      // The animation plays on this puppet instead of the animator's own.
    };

    struct StackedAnimation {
        Animation animation;
        int track = 0;
        bool clearTracks = false, hasStarted = false, hasEnded = false;
    };

    void OnStart() override;

    void SetAnimation(const Animation& animation, int track = 0, bool clearTracks = false);
    void PushAnimation(const Animation& animation, int track = 0, bool clearTracks = false);
    void PickRandomAnimation(const std::vector<Animation>& animations, int track = 0, bool clearTracks = false);
    void PlayNextAnimation();

    void ClearStack() { m_animationStack.clear(); }

    void SetSkin(const std::string& name);
    void ReinitializeSkeleton(const Ref<PuppetData>& skeletonDataAsset, const std::string& skinName = "");
    void SetToSetupPose();
    void AddTrackEntryEventHandler(const std::string& eventName, Action<> handler);

    float GetCurrentTrackProgress(int trackIndex);
    float GetTrackDuration(int trackIndex);
    void SetTrackTimeScale(int trackIndex, float timeScale);

    bool IsAnimating() const { return !CurrentAnimationEnded() && m_currentAnimation->hasStarted; }

    bool CurrentAnimationEnded() const { return !m_currentAnimation || m_currentAnimation->hasEnded; }

    static bool HasAnimation(const Ref<Puppet>& graphic, const std::string& name);
    const Ref<Puppet>& SkeletalGraphic();

    bool HasInitialized() const { return m_hasInitialized; }

    Action<> AnimationCompleteCallback;

private:
    void PlayAnimation(Ref<StackedAnimation> request);
    void OnAnimationComplete(PuppetEntry& entry);
    void TryRandomLoopAnimation(const Animation& loop);
    Ref<PuppetEntry> EntryOn(int track);

    std::vector<Ref<StackedAnimation>> m_animationStack;
    Ref<StackedAnimation> m_currentAnimation;
    Ref<Puppet> m_animator;
    bool m_hasInitialized = false, m_isCompleting = false;
};

// Loads the pictures of puppets ahead of their first use.
class SkeletonDataPreloader : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

private:
    std::vector<Ref<PuppetData>> m_preloadSkeletons;
};

}  // namespace game::ui
