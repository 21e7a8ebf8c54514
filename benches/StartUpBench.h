// The start of the game is measured in a process of its own, which is this program once more.
#pragma once
#include <string>

// If the variable is set, the program only does that job: "save", "home" or "window". Its data is in STARTUP_FOLDER.
constexpr const char *STARTUP_JOB = "PLIMVALE_BENCH_JOB", *STARTUP_FOLDER = "PLIMVALE_BENCH_FOLDER";

[[noreturn]] void RunStartUpJob(const std::string& job);
