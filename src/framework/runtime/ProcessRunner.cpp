/*
 * Starts a program without a shell, polls until it ends or its time is up, and reports success
 * only for exit code 0. Arguments are split into words, both output streams go to temporary files,
 * and these are read back just for the error log.
 */
#include "framework/runtime/ProcessRunner.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "engine/core/Game.h"

namespace game::runtime {
namespace {

constexpr auto LONGEST_RUN = std::chrono::seconds(45);

// Quotes are dropped and may stand inside a word: a"b c"d becomes "ab cd". A lone pair of quotes
// opens a word without adding to it, so it yields an empty argument, while repeated blanks yield
// none.
std::vector<std::string> SplitArguments(std::string_view text) {
    std::vector<std::string> all;
    bool quoted = false, open = false;
    for (char c : text) {
        if (c == '"') quoted = !quoted;
        bool blank = c == ' ' && !quoted;
        if (!blank && !std::exchange(open, true)) all.emplace_back();
        if (blank)
            open = false;
        else if (c != '"')
            all.back() += c;
    }
    return all;
}

class Output {  // It holds what a program writes to one of its streams.
public:
    // A file takes the output without a reader. A pipe could fill up and block the program while
    // EndsWell does nothing but wait.
    Output() : m_file(std::tmpfile(), &std::fclose) {
        if (!m_file) throw Error("there is no place for a program's output");
    }

    int File() const { return fileno(m_file.get()); }

    std::string Read(std::string text) const {  // Every line but the empty ones is an entry.
        // The program wrote through a duplicate of this descriptor, which shares the file
        // position, so reading must first go back to the start.
        std::rewind(m_file.get());
        char part[4096];
        std::string all;
        while (std::size_t n = std::fread(part, 1, sizeof part, m_file.get())) all.append(part, n);
        for (auto line : Split(all, '\n'))
            if (!line.empty()) (text += '\n') += line;
        return text;
    }

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_file;
};

// Returns 0 if the program could not be started. argv points into words, which therefore must stay
// unchanged until the spawn call; the null pointer marks its end.
pid_t Start(const std::string& folder, std::vector<std::string> words, const Output& out, const Output& err) {
    std::vector<char*> argv;
    for (auto& word : words) argv.push_back(word.data());
    argv.push_back(nullptr);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // These actions take effect in the new process, so the game keeps its own folder and streams.
    posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    posix_spawn_file_actions_adddup2(&actions, out.File(), STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, err.File(), STDERR_FILENO);
    pid_t process = 0;
    bool started = posix_spawnp(&process, argv[0], &actions, nullptr, argv.data(), environ) == 0;
    posix_spawn_file_actions_destroy(&actions);
    return started ? process : 0;
}

bool EndsWell(pid_t process) {
    auto deadline = std::chrono::steady_clock::now() + LONGEST_RUN;
    int status = 0;
    while (waitpid(process, &status, WNOHANG) == 0) {
        // The loop goes on after the kill, so that waitpid collects the ended process. Its status
        // then shows a signal instead of an exit, which counts as failure.
        if (std::chrono::steady_clock::now() > deadline) kill(process, SIGKILL);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}
}  // namespace

bool ProcessRunner::RunProcess(const std::string& workingDirectory, const std::string& command,
                               const std::string& args) {
    Output out, err;
    auto words = SplitArguments(args);
    // By convention the first word is the program itself, and Start looks it up by that word.
    words.insert(words.begin(), command);
    pid_t process = Start(workingDirectory.empty() ? "." : workingDirectory, std::move(words), out, err);
    if (process && EndsWell(process)) return true;
    LogError("Error running command: " + command + "\n" + out.Read("stdout:") + "\n" + err.Read("stderr:"));
    return false;
}

bool ProcessRunner::RunPythonProcess(const std::string& workingDirectory, const std::string& scriptName,
                                     const std::string& args) {
    // The script's name is split together with the arguments, so one that contains blanks needs
    // double quotes.
    return RunProcess(workingDirectory, "python3", scriptName + " " + args);
}

}  // namespace game::runtime
