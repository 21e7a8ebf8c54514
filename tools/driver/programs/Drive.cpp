// tools/drive runs a script of driver steps on the real game.
#include <CLI/CLI.hpp>
#include <fstream>
#include <iostream>

#include "driver/Driver.h"
#include "driver/Script.h"

using namespace game::driver;

namespace {

bool PrintFindings(Driver& driver, int lineNumber) {
    auto findings = driver.TakeFindings();
    for (auto& finding : findings) std::cout << "Finding at line " << lineNumber << ": " << finding << std::endl;
    return findings.empty();
}

bool RunScript(std::istream& script, bool acknowledges) {
    Driver driver;
    bool isClean = true;
    int number = 0;
    for (std::string line; std::getline(script, line);) {
        try {
            ++number;
            std::cout << RunStep(driver, line) << std::flush;
            isClean &= PrintFindings(driver, number);
            if (acknowledges) std::cout << "[done]" << std::endl;
        } catch (const std::exception& e) {
            PrintFindings(driver, number);
            std::cout << "Line " << number << " failed: " << line << "\n" << e.what() << std::endl;
            if (acknowledges) std::cout << "[failed]" << std::endl;
            return false;
        }
    }
    driver.End();
    return PrintFindings(driver, number) && isClean;
}

}  // namespace

int main(int argc, char** argv) {
    CLI::App app(
        "Runs a script on the real game, without a window. It fails at a step that cannot be done, and "
        "after any finding.",
        "tools/drive");
    std::string path;
    app.add_option("script", path, "A file with one step a line, or - for the standard input.")
        ->required()
        ->check(CLI::ExistingFile | CLI::IsMember({"-"}));
    bool acknowledges = false;
    app.add_flag("--acknowledge", acknowledges,
                 "Print [done] or [failed] after each step, for a program that sends them.");
    app.footer("Steps:\n" + DescribeSteps());
    CLI11_PARSE(app, argc, argv);
    std::ifstream file(path);
    return RunScript(path == "-" ? std::cin : file, acknowledges) ? 0 : 1;
}
