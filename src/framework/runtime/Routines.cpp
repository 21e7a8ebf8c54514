/*
 * Has the RoutineRunner host a wrapper that awaits the body and then calls onDone.
 */
#include "framework/runtime/Routines.h"

#include "engine/core/Game.h"
#include "framework/runtime/RoutineRunner.h"

namespace game::runtime {

static Routine RunSequence(Routine body, Action<> onDone) {
    // An exception from the body leaves here, so onDone is skipped.
    co_await body;
    if (onDone) onDone();
}

RoutineHandle Routines::Run(Routine body, Action<> onDone) {
    // Without a runner the caller gets an empty handle.
    auto runner = RoutineRunner::Instance();
    return runner ? runner->StartRoutine(RunSequence(std::move(body), std::move(onDone))) : RoutineHandle();
}

void Routines::StopAll() {
    if (RoutineRunner::HasInstance()) RoutineRunner::Instance()->StopAllRoutines();
}

}  // namespace game::runtime
