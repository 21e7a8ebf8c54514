// Logs an exception that ends the process. A task that nobody awaits needs nothing here: Forget logs its failure.
#pragma once
#include <cstdlib>
#include <exception>

#include "engine/core/Log.h"

namespace game::errors {

class UnhandledUnobservedExceptionLogging {
public:
    static void Initialize() { std::set_terminate(&HandleUnhandledException); }

private:
    [[noreturn]] static void HandleUnhandledException() {
        if (auto exception = std::current_exception()) LogException("An unhandled exception", exception);
        std::abort();
    }
};

}  // namespace game::errors
