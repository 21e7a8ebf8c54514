// Tween: a value that changes over time. It begins by itself with the frame's next tween step.
//   MoveTo(bubble, {0, 1}, 0.3f)->SetEase(Ease::OutBack)->OnComplete(this, &X::Landed);
//   ScaleTo(popup, 1, 0.2f)->SetFrom({0.5f, 0.5f});   // a start value takes effect now, not at the first step
//   auto s = TweenSequence::Make(); s->Append(a); s->Join(b); s->AppendWait(0.2f); s->AppendCall(this, &X::Done);
// A tween that is tied to an object, as those below are, ends silently when the object is destroyed or returns to its
// pool.
#pragma once
#include <deque>

#include "engine/scene/Entity.h"
#include "engine/tween/Ease.h"

namespace game {

enum class Loop { Restart, BackAndForth };

class Tween : public Object {
public:
    // Each setter returns the tween, so that calls can be chained.
    Tween* SetEase(Ease ease);
    Tween* SetEase(const Curve& curve);
    Tween* SetDelay(float seconds);
    Tween* SetLoops(int count, Loop loop = Loop::Restart);  // A count of -1 loops for ever.
    Tween* SetUnscaled(bool unscaled = true);
    Tween* SetPaused(bool paused);
    Tween* SetByHand();  // From now on only Step advances it.
    Tween* Tie(const Ref<Entity>& target);

    template <class... F> Tween* OnBegin(F... f) {  // Called after the delay. It may still change the end value.
        m_onBegin.Add(std::move(f)...);
        return this;
    }

    template <class... F> Tween* OnUpdate(F... f) {
        m_onUpdate.Add(std::move(f)...);
        return this;
    }

    template <class... F> Tween* OnComplete(F... f) {
        m_onComplete.Add(std::move(f)...);
        return this;
    }

    void Kill();      // Stops where it is, without callbacks. Tasks that await it resume.
    void Complete();  // Jumps to the end and runs all callbacks. An endless tween ends with its current loop.
    void Step(float seconds);

    bool IsRunning() const { return !m_ended; }

    float Delay() const { return m_delay; }

    float Duration() const { return m_duration; }  // The length of one loop.

    float Length() const;  // Includes the delay and all loops. It is infinite for an endless tween.
    Task<> Done();         // The task ends with the tween, however that ends.

    static int KillAll(const Ref<Entity>& target);  // Returns how many were killed.
    static int CompleteAll(const Ref<Entity>& target);
    static void ForgetAll();  // Cancels whoever waits for a tween. The game has ended.

protected:
    explicit Tween(float duration) : m_duration(std::max(0.0f, duration)) {}

    static void Launch(const Ref<Tween>& tween);

    virtual void Begin() {}  // Reads the start values.

    virtual void Apply(float progress) = 0;  // The progress is eased and may leave the range 0 to 1.

    virtual void Rewind() {}  // Called before a loop begins again.

    float m_duration;

private:
    friend class TweenSequence;
    friend void StepTweens();
    void Seek(float time);  // The time counts from the end of the delay.
    float Eased(float progress) const;

    bool TargetGone() const { return m_tied && (!m_target || m_target->Life() != m_life); }

    void End();

    Ease m_ease = Ease::OutQuad;
    Curve m_curve;
    float m_delay = 0, m_time = 0;
    int m_loops = 1, m_loop = 0, m_life = 0;
    Loop m_loopKind = Loop::Restart;
    bool m_unscaled = false, m_paused = false, m_byHand = false, m_tied = false, m_begun = false, m_ended = false;
    bool m_inSequence = false;
    Ref<Entity> m_target;
    Actions<> m_onBegin, m_onUpdate, m_onComplete;
    std::optional<CompletionSource<>> m_done;
};

// Changes a value through its getter and setter, towards an end value.
template <class T> class ValueTween : public Tween {
public:
    ValueTween(Func<T> get, Action<T> set, T to, float duration)
        : Tween(duration), m_get(std::move(get)), m_set(std::move(set)), m_to(to) {}

    static Ref<ValueTween> Make(const Ref<Entity>& target, Func<T> get, Action<T> set, T to, float duration) {
        auto tween = New<ValueTween>(std::move(get), std::move(set), to, duration);
        if (target) tween->Tie(target);
        Launch(tween);
        return tween;
    }

    ValueTween* SetFrom(T from) {
        m_from = from;
        m_set(from);
        return this;
    }

    ValueTween* SetRelative() {  // The end value becomes an offset from the value at the start.
        m_relative = true;
        return this;
    }

protected:
    void Begin() override {
        m_start = m_from ? *m_from : m_get();
        m_end = m_relative ? m_start + m_to : m_to;
    }

    void Apply(float p) override { m_set(p == 1 ? m_end : Lerp(m_start, m_end, p)); }

private:
    Func<T> m_get;
    Action<T> m_set;
    T m_to, m_start{}, m_end{};
    std::optional<T> m_from;
    bool m_relative = false;
};

Ref<ValueTween<Vec2>> MoveTo(const Ref<Entity>& e, Vec2 world, float duration);
Ref<ValueTween<Vec2>> LocalMoveTo(const Ref<Entity>& e, Vec2 local, float duration);
Ref<ValueTween<Vec2>> AnchoredMoveTo(const Ref<Entity>& e, Vec2 anchored, float duration);
Ref<ValueTween<float>> AnchoredXTo(const Ref<Entity>& e, float x, float duration);
Ref<ValueTween<float>> AnchoredYTo(const Ref<Entity>& e, float y, float duration);
// With SetRelative it turns by the angle.
Ref<ValueTween<float>> TurnTo(const Ref<Entity>& e, float localDegrees, float duration);
Ref<ValueTween<Vec2>> TiltTo(const Ref<Entity>& e, Vec2 degrees, float duration);
Ref<ValueTween<Vec2>> ScaleTo(const Ref<Entity>& e, Vec2 scale, float duration);
Ref<ValueTween<Vec2>> ScaleTo(const Ref<Entity>& e, float scale, float duration);
// Follows a smooth path through the points.
Ref<ValueTween<Vec2>> MoveAlong(const Ref<Entity>& e, std::vector<Vec2> world, float duration);
Ref<ValueTween<float>> TweenFloat(float from, float to, float duration, Action<float> set,
                                  const Ref<Entity>& tie = nullptr);
Ref<Tween> CallAfter(float seconds, Action<> call, const Ref<Entity>& tie = nullptr);
// Swings about the present value and ends on it. With an elasticity of 0 it never swings to the other side.
Ref<Tween> PunchScale(const Ref<Entity>& e, Vec2 amount, float duration, int swings = 10, float elasticity = 1);
Ref<Tween> PunchPosition(const Ref<Entity>& e, Vec2 amount, float duration, int swings = 10, float elasticity = 1);
Ref<Tween> PunchAngle(const Ref<Entity>& e, float degrees, float duration, int swings = 10, float elasticity = 1);

// A TweenSequence puts tweens on one timeline. It is a tween itself, so it can be eased, looped, delayed and killed.
class TweenSequence : public Tween {
public:
    static Ref<TweenSequence> Make(const Ref<Entity>& tie = nullptr);
    TweenSequence* Append(const Ref<Tween>& tween);  // Adds it after everything so far.
    TweenSequence* Join(const Ref<Tween>& tween);    // Starts it together with the last appended tween.
    TweenSequence* Insert(float at, const Ref<Tween>& tween);
    TweenSequence* AppendWait(float seconds);
    TweenSequence* InsertCall(float at, Action<> call);

    template <class... F> TweenSequence* AppendCall(F... f) {
        return InsertCall(m_duration, Action<>(std::move(f)...));
    }

    TweenSequence() : Tween(0) { SetEase(Ease::Linear); }

protected:
    void Apply(float progress) override;
    void Rewind() override;

private:
    struct Item {
        float at;
        Ref<Tween> tween;
        Action<> call;
        bool begun = false, done = false;
    };

    void Add(Item item);
    std::deque<Item> m_items;  // A callback may add items while it runs.
    float m_last = 0, m_time = 0;
};

}  // namespace game
