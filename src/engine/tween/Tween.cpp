#include "engine/tween/Tween.h"

#include <limits>

#include "engine/scene/Frame.h"

namespace game {

static constexpr float ROUNDING = 1e-6f;  // Ten steps of 0.1 s must make a second.
static std::vector<Ref<Tween>> s_tweens;  // They are in the order of their making.

Tween* Tween::SetEase(game::Ease ease) {
    m_ease = ease;
    return this;
}

Tween* Tween::SetEase(const Curve& curve) {
    m_ease = Ease::Curve;
    m_curve = curve;
    return this;
}

Tween* Tween::SetDelay(float seconds) {
    m_delay = seconds;
    return this;
}

Tween* Tween::SetLoops(int count, Loop loop) {
    m_loops = count;
    m_loopKind = loop;
    return this;
}

Tween* Tween::SetUnscaled(bool unscaled) {
    m_unscaled = unscaled;
    return this;
}

Tween* Tween::SetPaused(bool paused) {
    m_paused = paused;
    return this;
}

Tween* Tween::SetByHand() {
    m_byHand = true;
    return this;
}

Tween* Tween::Tie(const Ref<Entity>& target) {
    m_tied = true;
    m_target = target;
    m_life = target ? target->Life() : 0;
    return this;
}

float Tween::Length() const {
    return m_loops < 0 ? std::numeric_limits<float>::infinity() : m_delay + m_duration * static_cast<float>(m_loops);
}

float Tween::Eased(float p) const {
    return m_ease == Ease::Curve ? m_curve.Evaluate(p * m_curve.Length()) : Evaluate(m_ease, p);
}

void Tween::Seek(float time) {
    if (!std::exchange(m_begun, true)) {
        m_onBegin();
        Begin();
    }
    time += ROUNDING;
    int loop = m_duration > 0 ? ToInt(std::floor(time / m_duration)) : m_loops;
    bool last = m_loops >= 0 && loop >= m_loops;
    if (last) loop = std::max(0, m_loops - 1);
    float progress = last || m_duration <= 0 ? 1 : Clamp01(time / m_duration - static_cast<float>(loop));
    while (m_loop < loop) {  // Every loop reaches its own end, even in a long frame.
        bool back = m_loopKind == Loop::BackAndForth;
        Apply(Eased(back && m_loop % 2 ? 0.0f : 1.0f));
        ++m_loop;
        if (!back) Rewind();
    }
    bool backwards = m_loopKind == Loop::BackAndForth && m_loop % 2;
    Apply(Eased(backwards ? 1 - progress : progress));
    m_onUpdate();
}

void Tween::Step(float seconds) {
    if (m_ended || m_paused) return;
    if (TargetGone()) {
        Kill();
        return;
    }
    m_time += seconds;
    if (m_time < m_delay) return;
    Ref<Tween> self(this);
    Seek(m_time - m_delay);
    if (m_ended || m_loops < 0 || m_time + ROUNDING < Length()) return;
    End();
    m_onComplete();
    if (m_done) m_done->TrySetResult();
}

void Tween::End() { m_ended = true; }

void Tween::Kill() {
    if (m_ended) return;
    End();
    if (m_done) m_done->TrySetResult();
}

void Tween::Complete() {
    if (m_ended || TargetGone()) {
        Kill();
        return;
    }
    Ref<Tween> self(this);
    m_loops = m_loops < 0 ? m_loop + 1 : m_loops;
    m_paused = false;
    m_time = m_delay;
    Step(m_duration * static_cast<float>(m_loops));
}

Task<> Tween::Done() {
    if (m_ended) return CompletedTask();
    if (!m_done) m_done.emplace();
    return m_done->Task();
}

void Tween::Launch(const Ref<Tween>& tween) { s_tweens.push_back(tween); }

void StepTweens() {
    for (std::size_t i = 0, count = s_tweens.size(); i < count; ++i) {  // New ones wait for the next frame.
        auto tween = s_tweens[i];
        if (tween->m_byHand || tween->m_inSequence) continue;
        if (!Guarded("tween", [&] { tween->Step(tween->m_unscaled ? Time::UnscaledDelta() : Time::Delta()); }))
            tween->Kill();
    }
    std::erase_if(s_tweens, [](auto& t) { return !t->IsRunning() || t->m_inSequence; });
}

FRAME_STEP(Phase::Tweens, StepTweens);

void Tween::ForgetAll() {
    for (auto& tween : std::exchange(s_tweens, {})) tween->m_done.reset();
}

STATIC_RESET(ForgetTweens) { Tween::ForgetAll(); }

template <class F> static int ForTarget(const Ref<Entity>& target, F&& act) {
    int count = 0;
    for (auto& t : std::vector(s_tweens)) count += act(t, target);
    return count;
}

int Tween::KillAll(const Ref<Entity>& target) {
    return ForTarget(target, [](auto& t, auto& e) {
        if (!t->IsRunning() || t->m_inSequence || t->m_target != e) return 0;
        t->Kill();
        return 1;
    });
}

int Tween::CompleteAll(const Ref<Entity>& target) {
    return ForTarget(target, [](auto& t, auto& e) {
        if (!t->IsRunning() || t->m_inSequence || t->m_target != e) return 0;
        t->Complete();
        return 1;
    });
}

// --- the usual ones

template <class T, class Get, class Set>
static Ref<ValueTween<T>> Make(const Ref<Entity>& e, Get get, Set set, T to, float duration) {
    return ValueTween<T>::Make(e, [e, get] { return get(*e); }, [e, set](T v) { set(*e, v); }, to, duration);
}

Ref<ValueTween<Vec2>> MoveTo(const Ref<Entity>& e, Vec2 world, float duration) {
    return Make(
        e, [](Entity& x) { return x.Position(); }, [](Entity& x, Vec2 v) { x.SetPosition(v); }, world, duration);
}

Ref<ValueTween<Vec2>> LocalMoveTo(const Ref<Entity>& e, Vec2 local, float duration) {
    return Make(
        e, [](Entity& x) { return x.LocalPosition(); }, [](Entity& x, Vec2 v) { x.SetLocalPosition(v); }, local,
        duration);
}

Ref<ValueTween<Vec2>> AnchoredMoveTo(const Ref<Entity>& e, Vec2 anchored, float duration) {
    return Make(
        e, [](Entity& x) { return x.Rect().AnchoredPosition(); },
        [](Entity& x, Vec2 v) { x.Rect().SetAnchoredPosition(v); }, anchored, duration);
}

Ref<ValueTween<float>> AnchoredXTo(const Ref<Entity>& e, float to, float duration) {
    return Make(
        e, [](Entity& x) { return x.Rect().AnchoredPosition().x; },
        [](Entity& x, float v) { x.Rect().SetAnchoredPosition({v, x.Rect().AnchoredPosition().y}); }, to, duration);
}

Ref<ValueTween<float>> AnchoredYTo(const Ref<Entity>& e, float to, float duration) {
    return Make(
        e, [](Entity& x) { return x.Rect().AnchoredPosition().y; },
        [](Entity& x, float v) { x.Rect().SetAnchoredPosition({x.Rect().AnchoredPosition().x, v}); }, to, duration);
}

Ref<ValueTween<float>> TurnTo(const Ref<Entity>& e, float degrees, float duration) {
    return Make(
        e, [](Entity& x) { return x.LocalAngle(); }, [](Entity& x, float v) { x.SetLocalAngle(v); }, degrees, duration);
}

Ref<ValueTween<Vec2>> TiltTo(const Ref<Entity>& e, Vec2 degrees, float duration) {
    return Make(e, [](Entity& x) { return x.Tilt(); }, [](Entity& x, Vec2 v) { x.SetTilt(v); }, degrees, duration);
}

Ref<ValueTween<Vec2>> ScaleTo(const Ref<Entity>& e, Vec2 scale, float duration) {
    return Make(
        e, [](Entity& x) { return x.LocalScale(); }, [](Entity& x, Vec2 v) { x.SetLocalScale(v); }, scale, duration);
}

Ref<ValueTween<Vec2>> ScaleTo(const Ref<Entity>& e, float scale, float duration) {
    return ScaleTo(e, Vec2(scale, scale), duration);
}

Ref<ValueTween<float>> TweenFloat(float from, float to, float duration, Action<float> set, const Ref<Entity>& tie) {
    auto tween = ValueTween<float>::Make(tie, [from] { return from; }, std::move(set), to, duration);
    tween->SetFrom(from)->SetEase(Ease::Linear);
    return tween;
}

Ref<Tween> CallAfter(float seconds, Action<> call, const Ref<Entity>& tie) {
    auto tween = ValueTween<float>::Make(tie, [] { return 0.0f; }, [](float) {}, 0, 0);
    tween->SetDelay(seconds)->OnComplete(std::move(call));
    return tween;
}

// Through all points, as a chain of curves that keep their direction at each.
static Vec2 OnPath(const std::vector<Vec2>& points, float t) {
    int last = static_cast<int>(points.size()) - 1;
    float along = Clamp01(t) * static_cast<float>(last);
    int i = std::min(ToInt(along), last - 1);
    auto at = [&](int n) { return points[static_cast<std::size_t>(Clamp(n, 0, last))]; };
    Vec2 a = at(i - 1), b = at(i), c = at(i + 1), d = at(i + 2);
    float u = along - static_cast<float>(i);
    return ((b * 2) + (c - a) * u + (a * 2 - b * 5 + c * 4 - d) * (u * u) + (b * 3 - a - c * 3 + d) * (u * u * u)) *
           0.5f;
}

Ref<ValueTween<Vec2>> MoveAlong(const Ref<Entity>& e, std::vector<Vec2> points, float duration) {
    points.insert(points.begin(), e->Position());
    auto progress = [] { return Vec2(); };
    return ValueTween<Vec2>::Make(
        e, progress, [e, points = std::move(points)](Vec2 t) { e->SetPosition(OnPath(points, t.x)); }, {1, 0},
        duration);
}

template <class T, class Get, class Set>
static Ref<Tween> MakePunch(const Ref<Entity>& e, Get get, Set set, T amount, float duration, int swings,
                            float elasticity) {
    struct State {
        T rest{};
    };

    auto state = New<State>();
    auto tween = ValueTween<float>::Make(
        e, [e, get, state] { return state->rest = get(*e), 0.0f; },
        [=](float t) {
            float swing = std::sin(t * static_cast<float>(swings) * PI) * (1 - t);
            set(*e, state->rest + amount * (swing < 0 ? swing * elasticity : swing));
        },
        1, duration);
    tween->SetEase(Ease::Linear);
    return tween;
}

Ref<Tween> PunchScale(const Ref<Entity>& e, Vec2 amount, float duration, int swings, float elasticity) {
    return MakePunch(
        e, [](Entity& x) { return x.LocalScale(); }, [](Entity& x, Vec2 v) { x.SetLocalScale(v); }, amount, duration,
        swings, elasticity);
}

Ref<Tween> PunchPosition(const Ref<Entity>& e, Vec2 amount, float duration, int swings, float elasticity) {
    return MakePunch(
        e, [](Entity& x) { return x.LocalPosition(); }, [](Entity& x, Vec2 v) { x.SetLocalPosition(v); }, amount,
        duration, swings, elasticity);
}

Ref<Tween> PunchAngle(const Ref<Entity>& e, float degrees, float duration, int swings, float elasticity) {
    return MakePunch(
        e, [](Entity& x) { return x.LocalAngle(); }, [](Entity& x, float v) { x.SetLocalAngle(v); }, degrees, duration,
        swings, elasticity);
}

// --- sequences

Ref<TweenSequence> TweenSequence::Make(const Ref<Entity>& tie) {
    auto sequence = New<TweenSequence>();
    if (tie) sequence->Tie(tie);
    Launch(sequence);
    return sequence;
}

void TweenSequence::Add(Item item) {
    float end = item.at + (item.tween ? item.tween->Length() : 0);
    if (std::isinf(end)) throw ArgumentError("an endless tween cannot stand in a sequence");
    if (item.tween) item.tween->m_inSequence = true;
    m_last = item.at;
    m_duration = std::max(m_duration, end);
    m_items.push_back(std::move(item));
}

TweenSequence* TweenSequence::Append(const Ref<Tween>& tween) { return Insert(m_duration, tween); }

TweenSequence* TweenSequence::Join(const Ref<Tween>& tween) { return Insert(m_last, tween); }

TweenSequence* TweenSequence::Insert(float at, const Ref<Tween>& tween) {
    Add({at, tween, {}});
    return this;
}

TweenSequence* TweenSequence::AppendWait(float seconds) {
    m_last = m_duration;
    m_duration += seconds;
    return this;
}

TweenSequence* TweenSequence::InsertCall(float at, Action<> call) {
    Add({at, nullptr, std::move(call)});
    return this;
}

void TweenSequence::Apply(float progress) {
    float before = std::exchange(m_time, progress * m_duration);
    bool forth = m_time >= before;
    auto visit = [&](Item& item) {
        if (item.call) {
            if (forth && !item.done && m_time + ROUNDING >= item.at) {
                item.done = true;
                item.call();
            }
            return;
        }
        auto& t = *item.tween;
        float time = m_time - item.at - t.m_delay, length = t.Length() - t.m_delay;
        bool inside = time >= 0;
        if (t.m_ended || t.TargetGone() || (forth ? !inside || item.done : !inside && !item.begun)) return;
        item.begun = inside;
        t.Seek(Clamp(time, 0.0f, length));
        if (forth && time + ROUNDING >= length) {
            item.done = true;
            t.m_onComplete();
        } else if (!forth) {
            item.done = false;
        }
    };
    for (std::size_t i = 0, count = m_items.size(); i < count; ++i) visit(m_items[forth ? i : count - 1 - i]);
}

void TweenSequence::Rewind() {
    m_time = 0;
    for (std::size_t i = m_items.size(); i-- > 0;) {
        auto& item = m_items[i];
        item.done = item.begun = false;
        if (!item.tween || !item.tween->m_begun) continue;
        item.tween->m_loop = 0;
        item.tween->Seek(0);
        item.tween->Rewind();
    }
}

}  // namespace game
