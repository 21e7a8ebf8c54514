// One frame of the game, in the order that src/engine/README.md promises.
#pragma once
#include "engine/scene/Entity.h"

namespace game {

// A part of the engine registers its work for one phase of the frame: FRAME_STEP(Phase::Tweens, StepTweens);
enum class Phase { Input, Physics, Update, Tweens, LateUpdate, Layout, Draw, EndOfFrame, Count };

class Frame {
public:
    static void Run(double seconds);  // Takes the real time since the last frame.

    static void On(Phase phase, void (*step)(), int order = 0);
    // These run before the components' own updates. The game's update manager registers here.
    static Actions<>& Updates();
    static Actions<>& LateUpdates();

    // Returns how far this frame is between the last physics step (0) and the next (1).
    static float BetweenSteps();

    static bool IsPaused() { return s_paused; }

    static void SetPaused(bool paused);  // Notifies every component. No game code runs while paused.
    static void SetFocus(bool focused);
    static void Quit();  // Notifies every component. The main loop ends after this frame.

    static bool IsQuitting() { return s_quitting; }

    static void RemoveLater(const Ref<Entity>& entity, float delay);
    static void RemoveLater(const Ref<Component>& component);
    static void RemoveDestroyed();  // Runs the removal step. Tests may call it.
    static void Reset();            // Resets the clocks and flags to those at the start of the program.

private:
    friend class Entity;
    friend class Component;
    static void Add(Component& c);
    static void Remove(Component& c);
    static void Finish(Component& c);  // Runs a component's last hooks and marks it destroyed.
    static void Start();
    static void StepPhysics();
    static void RunPhase(Phase phase);
    template <class F> static void TellAll(const char* what, F&& tell);
    static inline bool s_paused = false, s_quitting = false;
};

#define FRAME_STEP(phase, step) FRAME_STEP_ORDERED(phase, step, 0)
#define FRAME_STEP_ORDERED(phase, step, order) \
    [[maybe_unused]] static const bool s_frameStep##step = (::game::Frame::On(phase, &step, order), true)

}  // namespace game
