/*
 * Requests go onto a stack; PlayNextAnimation takes the topmost one that its puppet has, and
 * PlayAnimation sets it on the puppet, posts its sound and tells the listeners. The puppet answers
 * through OnAnimationCompleted, which removes a finished one-shot or may lay a clip over a loop,
 * and then asks for the next one. m_currentAnimation is the entry in play, null when none is, and
 * m_playing tells its completion from those of other tracks.
 */
#include "core/objects/elements/SkeletalAnimator.h"

#include "audio/Core.h"
#include "core/objects/Destroyable.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"

namespace game::objects {

static Random s_dice(1);

STATIC_RESET(ForgetDice) { s_dice.Seed(1); }

Random& SkeletalAnimator::Dice() { return s_dice; }

void SkeletalAnimator::SubAnimation::Describe(Fields& f) {
    f("name", name)("loop", loop)("loopProbability", loopProbability)("audio", audio);
}

void SkeletalAnimator::Animation::Describe(Fields& f) {
    SubAnimation::Describe(f);
    f("loopClips", loopClips)("animatorOverride", animatorOverride);
}

void SkeletalAnimator::Describe(Fields& f) { f("m_animator", m_animator); }

// --- life

void SkeletalAnimator::OnStart() {
    if (auto& puppet = Animator()) {
        puppet->SetClearedWhenDisabled(true);
        HearCompletionsOf(puppet);
    }
    SetupAudio();
    m_hasInitialized = true;
}

void SkeletalAnimator::OnEnabled() { PlayNextAnimation(); }  // An inactive puppet forgets what it did.

// The stack is kept, so OnEnabled can start its top again. With the current entry still set,
// PlayAnimation would take a loop for running and skip it.
void SkeletalAnimator::OnDisabled() { m_currentAnimation = nullptr; }

void SkeletalAnimator::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    m_audioListener.Dispose();
    m_onAnimationStarted.Clear();
}

// The search is repeated at each call until a puppet is found, so the result can be null and
// callers have to check it.
const Ref<Puppet>& SkeletalAnimator::Animator() {
    if (!m_animator) m_animator = Owner()->FindInChildren<Puppet>(Include::Inactive);
    return m_animator;
}

// --- the stack

void SkeletalAnimator::PushAnimation(const Animation& animation, int track, bool clearTracks) {
    m_animationStack.push_back(New<StackedAnimation>(animation, track, clearTracks));
}

void SkeletalAnimator::SetAnimation(const Animation& animation, int track, bool clearTracks) {
    PushAnimation(animation, track, clearTracks);
    PlayNextAnimation();
}

// Only the names are compared, so the same name with another loop flag or puppet does not start
// anew. A different one is laid on top, and the old entry stays below it.
void SkeletalAnimator::SetAnimationUnlessAlreadyPlaying(const Animation& animation) {
    if (!m_currentAnimation || m_currentAnimation->name != animation.name) SetAnimation(animation, 0, false);
}

void SkeletalAnimator::ClearStack() { m_animationStack.clear(); }

void SkeletalAnimator::PlayNextAnimation() {
    // A stack that is empty from the start leaves m_isMissing and the current entry alone. Only
    // one that runs out below, because no entry could be played, counts as missing.
    if (m_animationStack.empty()) return;
    while (!m_animationStack.empty()) {
        auto top = m_animationStack.back();
        if (HasAnimation(PuppetOf(*top), top->name)) return PlayAnimation(top);
        m_animationStack.pop_back();  // If the art lacks an animation, it has ended, and the one below plays.
    }
    m_currentAnimation = nullptr;
    m_isMissing = true;
}

void SkeletalAnimator::PlayAnimation(const Ref<StackedAnimation>& entry) {
    // A loop that is already running is not restarted, but a one-shot that is still on top starts
    // again from its beginning.
    if (m_currentAnimation == entry && entry->loop) return;
    m_currentAnimation = entry;
    m_isMissing = false;

    auto puppet = PuppetOf(*entry);
    // OnStart listens to the own puppet; one from animatorOverride is first heard when it is used.
    if (puppet != m_animator) HearCompletionsOf(puppet);
    // Clearing has to come before Set, or it would take the new entry away as well.
    if (entry->clearTracks) {
        puppet->ClearTracks();
        puppet->Rest();
    }
    m_playing = puppet->Set(entry->name, entry->loop, entry->track);
    if (!entry->audio.empty()) audio::Core::PostEvent(entry->audio);
    // The listeners come last, so they find m_currentAnimation and m_playing already set to the
    // new entry.
    m_onAnimationStarted(entry->name);
}

const Ref<Puppet>& SkeletalAnimator::PuppetOf(const StackedAnimation& entry) {
    return entry.animatorOverride ? entry.animatorOverride : Animator();
}

bool SkeletalAnimator::HasAnimation(const Ref<Puppet>& puppet, const std::string& name) {
    return puppet && puppet->HasAnimation(name);
}

void SkeletalAnimator::HearCompletionsOf(const Ref<Puppet>& puppet) {
    // Removing first keeps it at one subscription, however often the same puppet is used; two
    // would handle one completion twice.
    puppet->Completed().Remove(this, &SkeletalAnimator::OnAnimationCompleted);
    puppet->Completed().Add(this, &SkeletalAnimator::OnAnimationCompleted);
}

void SkeletalAnimator::OnAnimationCompleted(PuppetEntry& entry) {
    if (auto current = m_currentAnimation) {
        if (m_playing != Ref(&entry)) return;  // It is on another track.
        if (current->loop && current->loopClips.empty()) return;
        // The finished entry need not be on top, as PushAnimation may have laid another over it,
        // and after ClearStack it is not there at all.
        auto place = std::find(m_animationStack.begin(), m_animationStack.end(), current);
        bool isStacked = place != m_animationStack.end();
        // A push can move the vector's storage and make place invalid. That does no harm here,
        // since the erase below runs only for entries that do not loop.
        if (isStacked && current->loop) TryRandomLoopAnimation(*current);
        if (isStacked && !current->loop) m_animationStack.erase(place);
        // This lets PlayAnimation start the same loop for another round instead of taking it for
        // running.
        m_currentAnimation = nullptr;
    }
    PlayNextAnimation();
}

// A weighted choice in which the loop itself takes part. With weight 1 for the loop and clips of 1
// and 2 the total is 4: a draw of 2.5 leaves 1.5 after the first clip and -0.5 after the second,
// which is pushed. A draw of 3.2 never falls below 0, so nothing is pushed and the loop plays
// again.
void SkeletalAnimator::TryRandomLoopAnimation(const StackedAnimation& loop) {
    float total = loop.loopProbability;
    for (auto& clip : loop.loopClips) total += clip.loopProbability;
    float left = s_dice.Range(0.0f, total);
    for (auto& clip : loop.loopClips) {
        left -= clip.loopProbability;
        if (left < 0)
            return PushAnimation({clip.name, clip.loop, clip.loopProbability, {}, clip.audio}, 0,
                                 /*clearTracks=*/false);
    }
}

// --- those who listen

Token SkeletalAnimator::RegisterListenerToOnAnimationStarted(Action<const std::string&> handler) {
    return m_onAnimationStarted.Add(std::move(handler));
}

Token SkeletalAnimator::AddAnimationPlayEventHandler(const std::string& animationName, Action<> handler) {
    return m_onAnimationStarted.Add([animationName, handler](const std::string& started) {
        if (started == animationName) handler();
    });
}

Token SkeletalAnimator::AddTrackEntryEventHandler(const std::string& eventName, Action<> handler) {
    // Without a puppet the token is empty and the handler is never called. Events of an override
    // puppet are not heard here.
    if (!Animator()) return {};
    return m_animator->Events().Add([eventName, handler](PuppetEntry&, const std::string& event) {
        if (event == eventName) handler();
    });
}

// The level object that it belongs to: one of the next three above it.
void SkeletalAnimator::SetupAudio() {
    if (m_audioComponent) return;
    auto ancestor = Owner()->Parent();
    // The nearest ancestor wins, and on the same one a Destroyable goes before another audio
    // object.
    for (int i = 0; i < 3 && ancestor && !m_audioComponent; ++i, ancestor = ancestor->Parent()) {
        m_audioComponent = ancestor->Find<Destroyable>();
        if (!m_audioComponent) m_audioComponent = ancestor->Find<contracts::IAudioGameplayObject>().As<Component>();
    }
    if (m_audioComponent) m_audioListener = m_onAnimationStarted.Add(this, &SkeletalAnimator::HandleAudio);
}

void SkeletalAnimator::HandleAudio(const std::string& name) {
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(m_audioComponent, records::AudioGameplayTrigger::Animated, name);
}

// --- the puppet itself

void SkeletalAnimator::SetSkin(const std::string& name) {
    if (Animator()) m_animator->SetSkin(name);
}

std::string SkeletalAnimator::GetSkinName() { return Animator() ? m_animator->Skin() : ""; }

float SkeletalAnimator::GetCurrentTrackProgress(int track) {
    // What cannot be played is reported as finished, so that code waiting for the end does not
    // wait forever.
    if (m_isMissing) return 1;
    auto entry = Animator() ? m_animator->Current(track) : nullptr;
    return entry ? entry->Progress() : 0;
}

void SkeletalAnimator::ForceUpdate(float seconds) {
    if (Animator()) m_animator->Step(seconds);
}

void SkeletalAnimator::Stop() {
    if (Animator()) m_animator->ClearTracks();
}

COMPONENT(SkeletalAnimator);

}  // namespace game::objects
