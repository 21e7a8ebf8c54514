#include "StartUpBench.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "Compare.h"
#include "app/root/Application.h"
#include "engine/app/App.h"
#include "engine/app/WarmUp.h"
#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

using namespace game;

namespace {

constexpr int LEVEL = 3;
constexpr double STEP = 1 / 60.0, PATIENCE = 30;  // Seconds.

// Every frame is drawn, but none waits for the screen.
void RunUntil(bool (*reached)()) {
    for (; !reached(); Frame::Run(STEP))
        if (Time::Real() > PATIENCE) _exit(1);
}

// The splash screen drops its tap catcher in the frame from which taps reach the home screen.
bool HomeTakesTaps() { return Scenes::Active()->Name() == "DezeroRava" && !Scenes::FindPath("Picture/TapCatcher"); }

void MakeSave() {
    App app;
    root::Application game;
    RunUntil(&root::Application::HasSettled);
    game.SetNextLevel(LEVEL);
    Frame::Quit();
}

void RunChild(const char* job, const ScratchFolder& folder) {
    setenv(STARTUP_JOB, job, /*overwrite=*/1);
    setenv(STARTUP_FOLDER, folder.Path().c_str(), /*overwrite=*/1);
    char program[] = "/proc/self/exe", *arguments[] = {program, nullptr};
    pid_t child = 0;
    int status = 1;
    if (posix_spawn(&child, program, nullptr, nullptr, arguments, environ) == 0) waitpid(child, &status, 0);
    unsetenv(STARTUP_JOB);
    if (status != 0) throw Error(std::string("The start-up job ") + job + " has failed.");
}

void Home(benchmark::State& s) {
    ScratchFolder folder;
    RunChild("save", folder);
    for (auto _ : s) RunChild("home", folder);
}

void EmptyWindow(benchmark::State& s) {
    ScratchFolder folder;
    for (auto _ : s) RunChild("window", folder);
}

const Compare s_start("process start to a home screen that takes a tap", &Home, "an empty window's first frame",
                      &EmptyWindow, /*rounds=*/2);

}  // namespace

void RunStartUpJob(const std::string& job) {
    Files::SetRoot(getenv(STARTUP_FOLDER));
    if (job == "save") {
        MakeSave();
        _exit(0);
    }
    if (job == "home") WarmUp();  // The game does this first, too.
    App app({.window = true});
    std::optional<root::Application> game;
    if (job == "home") {
        game.emplace(root::ApplicationOptions{.startsServices = false}).Play();
        RunUntil(&HomeTakesTaps);
    } else {
        Frame::Run(STEP);
    }
    _exit(0);  // The end of the game is not part of the measure.
}
