// tools/drive runs a script of driver steps on the real game.
#include <fstream>
#include <iostream>

#include "driver/Driver.h"
#include "driver/Script.h"
#include "engine/app/CommandLine.h"

using namespace game::driver;

namespace {

bool PrintFindings(Driver& driver, int lineNumber) {
    auto findings = driver.TakeFindings();
    for (auto& finding : findings) std::cout << "Finding at line " << lineNumber << ": " << finding << std::endl;
    return findings.empty();
}

// Stops at the first step that throws, and returns true only if the script ran to its end without
// a finding.
bool RunScript(std::istream& script, bool acknowledges) {
    Driver driver;
    bool isClean = true;
    int number = 0;
    for (std::string line; std::getline(script, line);) {
        try {
            ++number;
            std::cout << RunStep(driver, line) << std::flush;
            // A finding does not stop the script, but it makes the program return 1 in the end.
            isClean &= PrintFindings(driver, number);
            // The mark comes after the step's output and findings and is flushed, so a program
            // that sends steps one by one can wait for it.
            if (acknowledges) std::cout << "[done]" << std::endl;
        } catch (const std::exception& e) {
            PrintFindings(driver, number);
            std::cout << "Line " << number << " failed: " << line << "\n" << e.what() << std::endl;
            if (acknowledges) std::cout << "[failed]" << std::endl;
            return false;
        }
    }
    // Findings that come up while the driver ends are printed under the number of the last line.
    driver.End();
    // PrintFindings stands first because && would skip it after an earlier finding.
    return PrintFindings(driver, number) && isClean;
}

}  // namespace

int main(int argc, char** argv) {
    game::CommandLine line("tools/drive",
                           "Runs a script on the real game, without a window. It fails at a step that cannot be done, "
                           "and after any finding.");
    std::string path;
    // A lone "-" names no file, so it skips the test that the file exists.
    auto check = [](const std::string& file) { return file == "-" ? "" : game::CommandLine::ExistingFile(file); };
    line.Add("script", &path, "A file with one step a line, or - for the standard input.",
             {.check = check, .isRequired = true});
    bool acknowledges = false;
    line.Add("--acknowledge", &acknowledges,
             "Print [done] or [failed] after each step, for a program that sends them.");
    line.SetFooter("Steps:\n" + DescribeSteps());
    if (auto end = line.Read(argc, argv)) return *end;
    // With "-" this stream goes unused.
    std::ifstream file(path);
    return RunScript(path == "-" ? std::cin : file, acknowledges) ? 0 : 1;
}
