/*
 * Drives the program frame by frame: it advances the clock, steps the physics, calls the
 * components' hooks and the registered phase steps in a fixed order, and removes what was
 * destroyed. Entity enters a component through Add when it starts to run and takes it out through
 * Remove. Destroy requests wait in a queue until RemoveDestroyed, which leads through
 * Entity::Remove or directly to Finish. What hooks throw is logged, so the frame goes on. The
 * lists and the queue are shared static state, which ForgetFrame empties.
 */
#include "engine/scene/Frame.h"

#include "engine/core/Statics.h"
#include "engine/core/Time.h"
#include "engine/files/FileWriter.h"
#include "engine/scene/Scene.h"

namespace game {
namespace {

// The components that have one kind of per-frame hook, in the order in which they were enabled.
class HookList {
public:
    explicit HookList(ComponentClass::Hook hook) : m_hook(hook) {}

    void Add(Component& c) {
        if (c.Class().Has(m_hook)) m_all.push_back(&c);
    }

    void Remove(Component& c) {  // The place stays, so that a running pass keeps its index.
        if (!c.Class().Has(m_hook)) return;
        // Searches from the end, where the components enabled last are.
        auto it = std::find(m_all.rbegin(), m_all.rend(), &c);
        if (it == m_all.rend()) return;
        *it = nullptr;
        ++m_gaps;
    }

    template <class F> void Run(const char* name, F&& call) {
        // Goes by index, since a hook may enable components and so move the list in memory.
        for (std::size_t i = 0, count = m_all.size(); i < count; ++i) {  // New ones begin with the next frame.
            Component* c = m_all[i];
            if (!c) continue;
            try {
                call(*c);
            } catch (...) {
                LogException(c->OwnerPtr()->Path() + "/" + c->Class().Name() + "." + name, std::current_exception());
            }
        }
        // Packs the list only after the pass, when no index is in use, and only if it pays: 17
        // gaps among 60 places are removed (68 > 60), among 100 they stay.
        if (m_gaps > 16 && m_gaps * 4 > m_all.size()) {
            std::erase(m_all, nullptr);
            m_gaps = 0;
        }
    }

    void Clear() {
        m_all.clear();
        m_gaps = 0;
    }

private:
    ComponentClass::Hook m_hook;
    std::vector<Component*> m_all;
    std::size_t m_gaps = 0;
};

HookList s_frame{ComponentClass::Frame}, s_lateFrame{ComponentClass::LateFrame},
    s_physicsStep{ComponentClass::PhysicsStep};
std::vector<Ref<Component>> s_toStart;

// Either the entity or the component is set, and the time is compared with Time::Now().
struct Doomed {
    Ref<Entity> entity;
    Ref<Component> component;
    double at;
};

std::vector<Doomed> s_doomed;

struct Step {
    void (*run)();
    int order;
};

std::vector<Step>& Steps(Phase phase) {
    // Built at the first call, so On also works before the static objects of this file are
    // initialized.
    static std::array<std::vector<Step>, static_cast<std::size_t>(Phase::Count)> all;
    return all[static_cast<std::size_t>(phase)];
}

Actions<> s_updates, s_lateUpdates;
double s_physicsTime = 0;  // The scaled time that is not simulated yet.
}  // namespace

void Frame::Reset() {
    s_paused = s_quitting = false;
    Time::Reset();
}

void Frame::On(Phase phase, void (*step)(), int order) {
    auto& all = Steps(phase);
    // Steps of equal order run in the order of their registration, as upper_bound inserts behind
    // them. A step must not register another for the phase that is running, because the insertion
    // would break the loop in RunPhase.
    all.insert(std::upper_bound(all.begin(), all.end(), order, [](int o, const Step& s) { return o < s.order; }),
               {step, order});
}

void Frame::RunPhase(Phase phase) {
    for (auto& step : Steps(phase)) Guarded("frame", step.run);
}

Actions<>& Frame::Updates() { return s_updates; }

Actions<>& Frame::LateUpdates() { return s_lateUpdates; }

void Frame::Add(Component& c) {
    // A component that is disabled and enabled again before its start is listed twice; Start skips
    // the second entry.
    if (!c.m_started) s_toStart.push_back(&c);
    s_frame.Add(c);
    s_lateFrame.Add(c);
    s_physicsStep.Add(c);
}

void Frame::Remove(Component& c) {
    s_frame.Remove(c);
    s_lateFrame.Remove(c);
    s_physicsStep.Remove(c);
}

void Frame::Start() {
    for (std::size_t i = 0; i < s_toStart.size(); ++i) {  // One may create others, which start in the same pass.
        // A copy of the reference, because OnStart may add to the list and move it in memory.
        auto c = s_toStart[i];
        // A component that no longer runs is dropped without being marked as started, so Add
        // queues it again when it is enabled.
        if (!c || !c->m_running || std::exchange(c->m_started, true)) continue;
        try {
            c->OnStart();
        } catch (...) {
            LogException(c->m_owner->Path() + "/" + c->Class().Name() + ".OnStart", std::current_exception());
        }
    }
    s_toStart.clear();
}

void Frame::StepPhysics() {
    s_physicsTime += Time::Delta();
    // With a step of 0.02, a frame of 0.05 makes two steps and leaves 0.01 for the next. The small
    // tolerance keeps a rounding error from delaying a step that is due. The step length is read
    // anew each time, since a hook may change it, and it must be above zero for the loop to end.
    for (float step = Time::FixedStep(); s_physicsTime + 1e-6 >= step; step = Time::FixedStep()) {
        s_physicsTime -= step;
        s_physicsStep.Run("OnPhysicsStep", [](Component& c) { c.OnPhysicsStep(); });
        RunPhase(Phase::Physics);
    }
}

// Tells how far the time has gone towards the next step: 0.01 left of a step of 0.02 gives 0.5.
// The clamp also covers a remainder just below zero, which the tolerance in StepPhysics allows.
float Frame::BetweenSteps() { return Clamp01(static_cast<float>(s_physicsTime) / Time::FixedStep()); }

void Frame::Run(double seconds) {
    Time::Advance(s_paused ? 0 : seconds);
    if (s_paused && Time::s_given >= 0) Time::s_given += seconds;  // A given clock runs on, as the real one does.
    RunPhase(Phase::Input);
    if (!s_paused) {
        StepPhysics();
        Start();
        Guarded("updates", [] { s_updates(); });
        s_frame.Run("OnFrame", [](Component& c) {
            // The updates above may have enabled components after Start ran. They are in the list
            // but wait for OnStart.
            if (c.m_started) c.OnFrame();
        });
        Scenes::Tick();
        RunPhase(Phase::Update);
        RunPhase(Phase::Tweens);
        StepRoutines();
        StepTasks();
        Start();  // What this frame has made is complete before anybody sees it.
        Guarded("late updates", [] { s_lateUpdates(); });
        s_lateFrame.Run("OnLateFrame", [](Component& c) {
            if (c.m_started) c.OnLateFrame();
        });
        RunPhase(Phase::LateUpdate);
        Scenes::LateTick();
    }
    // Comes before layout and drawing, so what was destroyed in this frame is not shown any more.
    // It also runs while paused.
    RemoveDestroyed();
    Scenes::Step();
    RunPhase(Phase::Layout);
    RunPhase(Phase::Draw);
    if (!s_paused) {
        RunPhase(Phase::EndOfFrame);
        StepEndOfFrameRoutines();
        // A second pass for what the end-of-frame steps and routines have destroyed.
        RemoveDestroyed();
    }
    SweepDestroyed();
}

// --- removal

void Frame::RemoveLater(const Ref<Entity>& entity, float delay) {
    s_doomed.push_back({entity, {}, Time::Now() + std::max(0.0f, delay)});
}

void Frame::RemoveLater(const Ref<Component>& component) { s_doomed.push_back({{}, component, Time::Now()}); }

void Frame::RemoveDestroyed() {
    std::vector<Doomed> later;
    for (std::size_t i = 0; i < s_doomed.size(); ++i) {  // A hook may doom others.
        // A copy, because the hooks may add to the queue and move it in memory. The added entries
        // are handled in this same pass, unless their time has not come.
        auto doomed = s_doomed[i];
        if (doomed.at > Time::Now() + 1e-6) {
            later.push_back(doomed);
        } else if (doomed.entity) {
            DestroyNow(doomed.entity);
        } else if (doomed.component) {
            auto& c = *doomed.component;
            Finish(c);
            // The component leaves its owner's list only after its hooks, so they can still find
            // it there.
            std::erase_if(c.m_owner->m_components, [&](auto& other) { return other.Ptr() == &c; });
        }
    }
    s_doomed = std::move(later);
}

void Frame::Finish(Component& c) {
    // Set first, so that a hook cannot finish the component again and Enable refuses to revive it.
    if (std::exchange(c.m_finished, true)) return;
    Entity::Disable(c);
    c.StopAllRoutines();
    // A component that was never awake gets no OnDestroyed.
    if (c.m_awake) {
        try {
            c.OnDestroyed();
        } catch (...) {
            LogException(c.m_owner->Path() + "/" + c.Class().Name() + ".OnDestroyed", std::current_exception());
        }
    }
    if (c.m_destroyed) Guarded("destroy token", [&] { c.m_destroyed->Cancel(); });
    MarkDestroyed(c.GetCell());
}

// --- notices

template <class F> void Frame::TellAll(const char* what, F&& tell) {
    for (auto& c : Scenes::FindAll<Component>(Include::Active)) Guarded(what, [&] { tell(*c); });
}

void Frame::SetPaused(bool paused) {
    if (std::exchange(s_paused, paused) == paused) return;
    TellAll("OnApplicationPause", [&](Component& c) { c.OnApplicationPause(paused); });
    if (paused) FileWriter::Finish();  // The system may end a paused game at any moment.
}

void Frame::SetFocus(bool focused) {
    TellAll("OnApplicationFocus", [&](Component& c) { c.OnApplicationFocus(focused); });
}

void Frame::Quit() {
    if (std::exchange(s_quitting, true)) return;
    TellAll("OnApplicationQuit", [](Component& c) { c.OnApplicationQuit(); });
    // Comes after the hooks, so that files they write while quitting are included.
    FileWriter::Finish();
}

// The steps registered through On are kept, so they need no second registration.
STATIC_RESET(ForgetFrame) {
    s_frame.Clear();
    s_lateFrame.Clear();
    s_physicsStep.Clear();
    s_toStart.clear();
    s_doomed.clear();
    s_updates = {};
    s_lateUpdates = {};
    s_physicsTime = 0;
    Frame::Reset();
}

}  // namespace game
