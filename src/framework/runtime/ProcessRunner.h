// Runs another program and waits for its end. For the developers' tools: the frame stands still meanwhile.
#pragma once
#include <string>

namespace game::runtime {

class ProcessRunner {
public:
    // args: separated by blanks; "double quotes" hold one together. No shell sees them. False, with all that the
    // program said in the log, when it fails or takes longer than 45 s.
    static bool RunProcess(const std::string& workingDirectory, const std::string& command, const std::string& args);
    static bool RunPythonProcess(const std::string& workingDirectory, const std::string& scriptName,
                                 const std::string& args);
};

}  // namespace game::runtime
