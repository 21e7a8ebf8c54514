// One frame of the game, in the order that src/engine/README.md promises.
#pragma once
#include "engine/scene/Entity.h"

namespace game {

// Where a part of the engine does its work within a frame:  FRAME_STEP(Phase::Tweens, StepTweens);
enum class Phase { Input, Physics, Update, Tweens, LateUpdate, Layout, Draw, EndOfFrame, Count };

class Frame {
public:
    static void Run(double seconds);  // real time since the last frame

    static void On(Phase phase, void (*step)(), int order = 0);
    // The registered updates, called before the components' own; the game's update manager stands here.
    static Actions<>& Updates();
    static Actions<>& LateUpdates();

    // How far this frame lies between the last physics step (0) and the next (1).
    static float BetweenSteps();

    static bool IsPaused() { return s_paused; }

    static void SetPaused(bool paused);  // tells every component; nothing of the game runs meanwhile
    static void SetFocus(bool focused);
    static void Quit();  // tells every component; the main loop ends after this frame

    static bool IsQuitting() { return s_quitting; }

    static void RemoveLater(const Ref<Entity>& entity, float delay);
    static void RemoveLater(const Ref<Component>& component);
    static void RemoveDestroyed();  // the removal step; also for tests
    static void Reset();            // clocks and flags, as at the start of the program

private:
    friend class Entity;
    friend class Component;
    static void Add(Component& c);
    static void Remove(Component& c);
    static void Finish(Component& c);  // the end of a component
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
