/*
 * Forks a child for each job and gets its results back through files in a folder of that job, one
 * for the lines sent and one for the log. The child starts with a copy of the parent's memory, so
 * the work can use whatever it captured, but its changes to that never reach the parent: results
 * must go through SendLine. The parent collects each child that ends and hands the results on in
 * the order of the jobs.
 */
#include "driver/Workers.h"

#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <charconv>
#include <cstring>
#include <fstream>
#include <thread>

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/ScratchFolder.h"

namespace game::driver {
namespace {

constexpr int LONGEST_SILENCE = 120;     // Seconds of processor time.
constexpr std::size_t LOG_SHOWN = 4000;  // Bytes.

std::ofstream s_toParent;

// The timer counts only processor time in user mode, so a sleeping job does not use it up. When
// the time is up, SIGVTALRM ends the process, and Collect reads that as a hang.
void RestartHangTimer() {
    itimerval timer{.it_value = {.tv_sec = LONGEST_SILENCE}};
    setitimer(ITIMER_VIRTUAL, &timer, nullptr);
}

[[noreturn]] void RunAsChild(const std::string& folder, const std::function<void()>& work) {
    setenv("TMPDIR", folder.c_str(), /*overwrite=*/1);  // The parent deletes whatever a crash leaves behind.
    setenv("LP_NUM_THREADS", "1", /*overwrite=*/0);     // The other cores are busy with other jobs.
    s_toParent = std::ofstream(folder + "/lines");      // A job that runs jobs of its own has it open already.
    if (!std::freopen((folder + "/log").c_str(), "w", stderr)) _exit(1);
    // Without a buffer, what was logged right before a crash is in the file.
    std::setvbuf(stderr, nullptr, _IONBF, 0);
    RestartHangTimer();
    // Exit does not unwind the stack, so the child's copy of the scratch folder's object does not
    // run its destructor while other jobs use the folder.
    std::exit(Guarded("job", work) ? 0 : 1);
}

JobResult Collect(const std::string& folder, int status) {
    JobResult result;
    std::ifstream lines(folder + "/lines");
    for (std::string line; std::getline(lines, line);) {
        std::ranges::replace(line, '\r', '\n');
        result.lines.push_back(line);
    }
    if (status != 0) {
        auto log = Files::Read(folder + "/log").text;
        result.failure = !WIFSIGNALED(status) ? "The game ended with a failure."
                         : WTERMSIG(status) == SIGVTALRM
                             ? "The game hangs."
                             : std::string("The game crashed: ") + strsignal(WTERMSIG(status)) + ".";
        result.failure += "\n" + log.substr(log.size() - std::min(log.size(), LOG_SHOWN));
    }
    Files::Delete(folder);
    return result;
}

}  // namespace

void RunJobs(int count, int workers, const std::function<void(int)>& work,
             const std::function<void(int, const JobResult&)>& done) {
    if (workers < 1) workers = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
    ScratchFolder scratch;
    auto folderOf = [&](int job) { return scratch.Path() + "/" + std::to_string(job); };
    std::map<pid_t, int> running;
    std::map<int, JobResult> finished;
    for (int started = 0, delivered = 0; delivered < count;) {
        for (; started < count && std::ssize(running) < workers; ++started) {
            if (auto made = Files::MakeFolder(folderOf(started)); !made) throw Error(made.message);
            // Output still in a buffer would otherwise be copied into the child and written twice.
            std::fflush(nullptr);
            pid_t child = fork();
            if (child < 0) throw Error("No further process can be started.");
            if (child == 0) RunAsChild(folderOf(started), [&] { work(started); });
            running[child] = started;
        }
        int status = 0;
        if (auto ended = running.extract(wait(&status)))
            finished[ended.mapped()] = Collect(folderOf(ended.mapped()), status);
        // If job 2 ends before job 0, its result waits here until 0 and 1 are delivered.
        for (; finished.contains(delivered); ++delivered) done(delivered, finished.extract(delivered).mapped());
    }
}

void SendLine(std::string line) {
    // A line break would split the message in the file; Collect turns it back.
    std::ranges::replace(line, '\n', '\r');
    s_toParent << line << std::endl;
    RestartHangTimer();
}

std::vector<int> ParseNumbers(const std::string& text) {
    auto parse = [&](std::string_view digits) {
        int number = 0;
        auto [end, error] = std::from_chars(digits.begin(), digits.end(), number);
        if (error != std::errc() || end != digits.end()) throw ArgumentError(text + " is not a number or a range.");
        return number;
    };
    std::vector<int> numbers;
    for (auto range : Split(text, ',')) {
        auto ends = Split(range, '-');
        // A single number is its own first and last: "1-3,9" gives 1, 2, 3 and 9. Order and
        // duplicates stay as written.
        int first = parse(ends.front()), last = parse(ends.back());
        if (ends.size() > 2 || last < first) throw ArgumentError(text + " is not a number or a range.");
        for (int number = first; number <= last; ++number) numbers.push_back(number);
    }
    return numbers;
}

}  // namespace game::driver
