// Runs jobs side by side, each in a process of its own, so that a crash or a hang ends only that job.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace game::driver {

struct JobResult {
    std::vector<std::string> lines;  // What the job sent before it ended.
    std::string failure;             // Empty if it ended properly. Otherwise it tells how, with the end of its log.
};

// Calls `done` in this process, in the order of the jobs. With 0 workers it uses all cores.
void RunJobs(int count, int workers, const std::function<void(int job)>& work,
             const std::function<void(int job, const JobResult&)>& done);

// Inside a job, sends a line to the parent. A job that sends nothing for minutes of processor time counts as hung.
void SendLine(std::string line);

std::vector<int> ParseNumbers(const std::string& text);  // Reads lists such as "7", "1-20" and "1-3,9".

}  // namespace game::driver
