// Routines that need no object of their own and outlive scene loads.
//   Routines::Run(SendQueue(), [this] { OnSent(); });
#pragma once
#include "engine/core/Routine.h"

namespace game::runtime {

class Routines {
public:
    // onDone follows the end of the body, but not its failure, which is logged. While the application quits nothing
    // starts.
    static RoutineHandle Run(Routine body, Action<> onDone = {});

    static void StopRoutine(const RoutineHandle& handle) { handle.Stop(); }

    static void StopAll();  // Stops whatever the RoutineRunner hosts. Later ones run.
};

}  // namespace game::runtime
