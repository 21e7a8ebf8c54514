// SkeletalAnimator: plays the animations of a puppet from a stack. What lies on top plays; when it has ended, the one
// below goes on. So a bird that was created falls back into its idle loop by itself:
//   animator->PushAnimation(m_animations.idle, 0, false);  animator->SetAnimation(m_animations.created, 0, true);
#pragma once
#include "engine/Forward.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game {
class Random;
}  // namespace game

namespace game::objects {

class SkeletalAnimator : public runtime::SceneBehaviour {
public:
    struct SubAnimation {
        SubAnimation(std::string name = "", bool loop = false, float loopProbability = 1, std::string audio = "")
            : name(std::move(name)), loop(loop), loopProbability(loopProbability), audio(std::move(audio)) {}

        std::string name;
        bool loop;
        float loopProbability;  // Its weight in the choice of a loop's next round.
        std::string audio;      // This sound event starts with it.
        void Describe(Fields& f);
    };

    struct Animation : SubAnimation {
        Animation(std::string name = "", bool loop = false, float loopProbability = 1,
                  std::vector<SubAnimation> loopClips = {}, std::string audio = "")
            : SubAnimation(std::move(name), loop, loopProbability, std::move(audio)), loopClips(std::move(loopClips)) {}

        std::vector<SubAnimation> loopClips;  // A loop may play these between its rounds.
        Ref<Puppet> animatorOverride;         // It is played on this puppet instead.
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    void PushAnimation(const Animation& animation, int track, bool clearTracks);  // It does not play yet.
    void PlayNextAnimation();
    void SetAnimation(const Animation& animation, int track, bool clearTracks);
    void SetAnimationUnlessAlreadyPlaying(const Animation& animation);
    void ClearStack();  // The current one continues.

    bool HasAnimation(const Animation& animation) { return HasAnimation(Animator(), animation.name); }

    static bool HasAnimation(const Ref<Puppet>& puppet, const std::string& name);

    bool CurrentAnimationEnded() const { return !m_currentAnimation; }

    bool HasInitialized() const { return m_hasInitialized; }

    const Ref<Puppet>& Animator();  // It is on the object or below it.

    Token RegisterListenerToOnAnimationStarted(Action<const std::string&> handler);
    Token AddAnimationPlayEventHandler(const std::string& animationName, Action<> handler);
    Token AddTrackEntryEventHandler(const std::string& eventName, Action<> handler);

    void SetSkin(const std::string& name);
    std::string GetSkinName();
    float GetCurrentTrackProgress(int track);  // 0 to 1; 1 also when the art lacks what was asked for
    void ForceUpdate(float seconds);
    void Stop();  // The stack remains.

    // These are for looks and sounds alone, which must not change how a recorded level plays.
    static Random& Dice();

protected:
    struct StackedAnimation : Animation {
        int track = 0;
        bool clearTracks = false;
    };

private:
    const Ref<Puppet>& PuppetOf(const StackedAnimation& entry);
    void PlayAnimation(const Ref<StackedAnimation>& entry);
    void HearCompletionsOf(const Ref<Puppet>& puppet);
    void OnAnimationCompleted(PuppetEntry& entry);
    void TryRandomLoopAnimation(const StackedAnimation& loop);
    void SetupAudio();
    void HandleAudio(const std::string& name);

    std::vector<Ref<StackedAnimation>> m_animationStack;  // The last one is on top.
    Ref<StackedAnimation> m_currentAnimation;
    Ref<PuppetEntry> m_playing;  // The puppet's entry for the top one.
    bool m_isMissing = false;    // The puppet lacks the last requested animation.
    Actions<const std::string&> m_onAnimationStarted;
    Ref<Puppet> m_animator;
    bool m_hasInitialized = false;
    Ref<Component> m_audioComponent;  // Its sounds follow the animations.
    Token m_audioListener;
    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
};

}  // namespace game::objects
