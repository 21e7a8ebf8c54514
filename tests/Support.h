// What every test stands on: a clean game with a given clock and no files of the user, and no error in the log that the
// test did not expect.
#pragma once
#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace game {

class GameTest : public testing::Test {
protected:
    void SetUp() override {
        Files::SetRoot(m_folder);
        Files::Delete(m_folder);
        StaticReset::RunAll();
        Scenes::Services()->AllowMissing();  // A test binds only what it needs. The whole game is strict again.
        Time::UseGivenClock();
        Random::Shared().Seed(1);
    }

    void TearDown() override {
        StaticReset::RunAll();
        while (SweepDestroyed()) {}
        Files::Delete(m_folder);
        for (auto& line : m_errors) ADD_FAILURE() << "unexpected in the log: " << line;
    }

    static void RunFrames(int count, double seconds = 0.02) {
        for (int i = 0; i < count; ++i) Frame::Run(seconds);
    }

    // For work on other threads: runs frames until the task ends, for at most 10 s of real time.
    template <class T> static T WaitFor(Task<T> task) {
        for (int i = 0; i < 10000 && !task.IsDone(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            RunFrames(1);
        }
        return task.Result();
    }

    // Takes the errors logged so far out of the account.
    std::vector<std::string> TakeErrors() { return std::exchange(m_errors, {}); }

    void ExpectError(const std::string& part) {
        auto it = std::find_if(m_errors.begin(), m_errors.end(),
                               [&](auto& line) { return line.find(part) != std::string::npos; });
        if (it == m_errors.end())
            ADD_FAILURE() << "no error in the log has \"" << part << "\"";
        else
            m_errors.erase(it);
    }

private:
    const std::string m_folder = testing::TempDir() + "plimvale-test-" + std::to_string(getpid());
    std::vector<std::string> m_errors;
    LogListener m_listener{[this](LogLevel level, const std::string& line) {
        if (level >= LogLevel::Error) m_errors.push_back(line);
    }};
};

}  // namespace game
