/*
 * Turns a UI sequence into one paused timeline and runs it. Build first saves what every action
 * will change, then makes a tween or a timed call for each action from those saved values. Play
 * releases the timeline; Prepare leaves it paused at its beginning and starts a timer that undoes
 * it unless Play comes first. Both ways end in OnCompleteTheWholeThing, which restores the saved
 * state if asked to and then tells the listeners. The saved list is shared by building and
 * restoring, so its order must match the order of the actions.
 */
#include "framework/ui/popups/UIAnimSequencePlayer.h"

#include "engine/core/Game.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/tween/Fade.h"

namespace game::ui {
namespace {

using Type = UIAnimSequence::ActionType;
using Travel = UIAnimSequence::TravelDirection;

Vec2 Towards(Travel direction) {
    switch (direction) {
        case Travel::Left: return {-1, 0};
        case Travel::Right: return {1, 0};
        case Travel::Up: return {0, 1};
        default: return {0, -1};
    }
}

// Wanders smoothly around 0, at most half a unit to either side; each lane in its own way.
float Noise(float x, uint32_t lane) {
    // Gives each whole number a fixed slope from -1 to 1: the top 16 bits of the hash, 0 to 65535,
    // are divided by 32767.5 and lowered by 1. Doubling the step and adding the lane keeps lanes 0
    // and 1 on different inputs.
    auto slope = [lane](float step) {
        uint32_t hash = (static_cast<uint32_t>(static_cast<int>(step)) * 2 + lane) * 2654435761u;
        return static_cast<float>(hash >> 16) / 32767.5f - 1;
    };
    float step = std::floor(x), t = x - step;
    // Blends the lines through the two neighbouring whole numbers, so the result is 0 at each of
    // them. Halfway, slopes 1 and -1 both give 0.5, the largest value possible.
    return Lerp(slope(step) * t, slope(step + 1) * (t - 1), t * t * t * (t * (t * 6 - 15) + 10));
}

Ref<Tween> Shake(const Ref<Entity>& target, Vec2 amount, float speed, float duration) {
    struct Start {
        Vec2 position;
    };

    // The lambdas capture by value, so the position lives in a shared object: what begin writes
    // there, place can read.
    auto start = New<Start>();
    auto place = [=](float strength) {
        float t = static_cast<float>(Time::Now()) * speed;
        target->Rect().SetAnchoredPosition(start->position + amount * Vec2(Noise(t, 0), Noise(t, 1)) * strength);
    };
    // The comma stores the position and returns 1, the strength at the start. It falls to 0, so
    // the target ends exactly where it was.
    auto begin = [=] { return start->position = target->Rect().AnchoredPosition(), 1.0f; };
    return ValueTween<float>::Make(target, begin, place, 0, duration);
}

// From: begins there at once and ends at rest. Otherwise it goes to its end, or by that much.
template <class T> Ref<Tween> Begin(const Ref<ValueTween<T>>& tween, std::optional<T> from, bool relative = false) {
    // A starting value takes precedence: the end is then absolute, and relative is ignored.
    if (from)
        tween->SetFrom(*from);
    else if (relative)
        tween->SetRelative();
    return tween;
}

// Null for what happens at one moment.
Ref<Tween> MakeTween(const Ref<Entity>& e, const UIAnimSequence::SequenceAction& a, Vec2 rest, float restNumber,
                     float duration) {
    bool from = a.Direction == UIAnimSequence::Direction::From;
    // Only the direction From yields a starting value; for To the tween sets out from the present
    // state.
    auto given = [from](auto value) { return from ? std::optional(value) : std::nullopt; };
    Vec2 way = Towards(a.TravelDirection) * a.Float;
    switch (a.Type) {
        // Move pays no heed to the direction: it always runs from rest plus the vector back to
        // rest.
        case Type::Move: return Begin(AnchoredMoveTo(e, rest, duration), std::optional(rest + a.Vector));
        case Type::RotateZ:
            // With rest 0 and 90 degrees, From turns from -90 to 0, and To turns by 90 from the
            // present angle.
            return Begin(TurnTo(e, from ? restNumber : a.Float, duration), given(restNumber - a.Float),
                         /*relative=*/true);
        case Type::Scale: return Begin(ScaleTo(e, from ? rest : a.Vector, duration), given(a.Vector));
        case Type::Fade: return Begin(AlphaTo(e, from ? restNumber : a.Float, duration), given(a.Float));
        case Type::Fly:
            // With rest.x 100, a distance of 500 and Left, From flies from -400 to 100, and To
            // flies by -500. A zero x means Up or Down, or no distance at all.
            if (way.x != 0)
                return Begin(AnchoredXTo(e, from ? rest.x : way.x, duration), given(rest.x + way.x), /*relative=*/true);
            return Begin(AnchoredYTo(e, from ? rest.y : way.y, duration), given(rest.y + way.y), /*relative=*/true);
        case Type::Shake: return Shake(e, a.Vector, a.Float, duration);
        default: return nullptr;
    }
}

}  // namespace

void UIAnimSequencePlayer::Describe(Fields& f) {
    f("m_defaultAnimSequence", m_defaultAnimSequence)("m_animSequences", m_animSequences)("PlayOnAwake", m_playOnAwake);
    f("SetToInitialStateOnAwake", m_setToInitialStateOnAwake)("ResetAfterPlay", m_resetAfterPlay);
}

void UIAnimSequencePlayer::OnAwake() {
    if (m_playOnAwake)
        Play();
    else if (m_setToInitialStateOnAwake)
        Prepare();
}

// A sequence selected by name stays the current one for later calls of Play without a name.
Ref<UIAnimSequence> UIAnimSequencePlayer::CurrentAnimSequence() const {
    return m_selectedAnimSequence ? m_selectedAnimSequence : m_defaultAnimSequence;
}

Ref<Entity> UIAnimSequencePlayer::FindTargetFromPath(const std::string& path) const {
    return path == OwnerPtr()->Name() ? Owner() : OwnerPtr()->FindChild(path);
}

void UIAnimSequencePlayer::Play(const std::string& animationName, bool resetAfterPlay) {
    m_resetAfterPlay = resetAfterPlay;
    auto all = m_animSequences;
    // The default comes last, so a listed sequence of the same name wins.
    all.push_back(m_defaultAnimSequence);
    for (auto& sequence : all)
        if (sequence && sequence->Name() == animationName) {
            m_selectedAnimSequence = sequence;
            return Play();
        }
}

void UIAnimSequencePlayer::Play() {
    if (m_animating) return;
    // While the undo timer runs, the timeline is already built and is played as it stands. The
    // timer must be stopped, or it would end the sequence halfway and restore the old state.
    bool prepared = m_undo && m_undo->IsRunning();
    if (prepared)
        m_undo->Kill();
    else if (!Build())
        return;
    m_animating = true;
    m_timeline->SetPaused(false);
}

void UIAnimSequencePlayer::SetPaused(bool paused) {
    // A prepared timeline is not animating, so it cannot be started from here; only Play releases
    // it.
    if (m_animating) m_timeline->SetPaused(paused);
}

// The timer lasts as long as the sequence would and ends in the same handler, so listeners hear of
// a completion even if nothing was played.
void UIAnimSequencePlayer::Prepare() {
    if (!m_animating && Build())
        m_undo =
            CallAfter(m_timeline->Duration(), Action<>(this, &UIAnimSequencePlayer::OnCompleteTheWholeThing), Owner());
}

Ref<Entity> UIAnimSequencePlayer::FindTarget(const UIAnimSequence::SequenceStep& step) const {
    auto target = FindTargetFromPath(step.TargetPath);
    return target && target->HasRect() ? target : nullptr;
}

// Position and scale go to the vector, angle and alpha to the number, and the active flag to the
// number as 1 or 0. MakeTween takes the same two fields as its resting values.
UIAnimSequencePlayer::Saved::Saved(const Ref<Entity>& e, Type t) : target(e), type(t) {
    switch (type) {
        case Type::Move:
        case Type::Fly:
        case Type::Shake: vector = e->Rect().AnchoredPosition(); break;
        case Type::Scale: vector = e->LocalScale(); break;
        case Type::RotateZ: number = e->LocalAngle(); break;
        case Type::Fade: number = AlphaOf(*e); break;
        case Type::Show:
        case Type::Hide: number = e->IsActiveSelf(); break;
        case Type::Event: break;
    }
}

void UIAnimSequencePlayer::Saved::Restore() const {
    switch (type) {
        case Type::Move:
        case Type::Fly:
        case Type::Shake: target->Rect().SetAnchoredPosition(vector); break;
        case Type::Scale: target->SetLocalScale(vector); break;
        case Type::RotateZ: target->SetLocalAngle(number); break;
        case Type::Fade: SetAlpha(*target, number); break;
        case Type::Show:
        case Type::Hide: target->SetActive(number > 0); break;
        case Type::Event: break;
    }
}

bool UIAnimSequencePlayer::Build() {
    auto sequence = CurrentAnimSequence();
    if (!sequence || !SaveAll(*sequence)) return false;  // It reads all before it changes anything.
    m_timeline = TweenSequence::Make(Owner());
    m_timeline->SetPaused(true)->OnComplete(this, &UIAnimSequencePlayer::OnCompleteTheWholeThing);
    float unlinked = 0;
    // Walks the saved entries in step with the actions. This loop must skip the same steps as
    // SaveAll, or actions would get the target and values of others.
    auto rest = m_saved.begin();
    for (auto& step : sequence->Elements) {
        if (!FindTarget(step)) continue;
        // If the first step lasts 0.3 and a linked one has delay 0.1 and duration 0.5, the linked
        // one runs from 0.1 to 0.6 and the next unlinked one starts at 0.6. The delay of an
        // unlinked step also shifts the steps linked to it.
        float start = (step.LinkToPrevious ? unlinked : m_timeline->Duration()) + step.Delay;
        if (!step.LinkToPrevious) unlinked = start;
        for (auto& action : step.Actions) Add(action, *rest++, start, step.Duration);
    }
    return true;
}

// An empty path rejects the whole sequence and leaves nothing saved, while a target that is not
// found only drops its own step. Several actions on one object all save its original state, so the
// order of restoring does not matter.
bool UIAnimSequencePlayer::SaveAll(const UIAnimSequence& sequence) {
    m_saved.clear();
    for (auto& step : sequence.Elements) {
        if (step.TargetPath.empty()) {
            LogError("Step has no target object");
            m_saved.clear();
            return false;
        }
        auto target = FindTarget(step);
        if (!target) LogWarning(step.TargetPath + " in " + OwnerPtr()->Name() + " has no RectTransform");
        for (auto& action : target ? step.Actions : std::vector<SequenceAction>())
            m_saved.emplace_back(target, action.Type);
    }
    return true;
}

void UIAnimSequencePlayer::Add(const SequenceAction& action, const Saved& rest, float start, float duration) {
    auto target = rest.target;
    if (auto tween = MakeTween(target, action, rest.vector, rest.number, duration)) {
        if (action.Easing == Ease::Curve)
            tween->SetEase(action.Curve);
        else
            tween->SetEase(action.Easing);
        m_timeline->Insert(start, tween);
        return;
    }
    // Show, Hide and Event happen at the end of their step: start 0.5 and duration 0.2 give 0.7.
    // The call holds its own copies of the type and the operations.
    m_timeline->InsertCall(start + duration, [target, type = action.Type, event = action.Event] {
        // The object may be gone by the time the call is due.
        if (!target) return;
        if (type != Type::Event) return target->SetActive(type == Type::Show);
        for (auto& operation : event) Guarded("UIAnimSequence", [&] { AuthoredCall::Find(target, operation).Run(); });
    });
}

void UIAnimSequencePlayer::OnCompleteTheWholeThing() {
    // Cleared before the listeners run, so that one of them can start the next sequence with Play.
    m_animating = false;
    m_timeline->Kill();  // It was prepared, but not played.
    if (m_resetAfterPlay)
        for (auto& saved : std::exchange(m_saved, {}))
            if (saved.target) saved.Restore();
    m_onAnimationCompleted();
}

COMPONENT(UIAnimSequencePlayer);

}  // namespace game::ui
