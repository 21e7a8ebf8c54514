// CommandLine reads the arguments of a program and answers --help. The library behind it takes long to compile, so only
// this class includes it.
//   CommandLine line("tools/life", "Plays day after day.");
//   line.Add("--days", &days, "The number of days.", {.check = CommandLine::Within(1, 1000)});
//   line.Add("--gaps", &hasGaps, "Lets the player stay away now and then.");
//   if (auto end = line.Read(argc, argv)) return *end;
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace game {

struct OptionDetails {
    // Returns what is wrong with a value, or an empty text.
    std::function<std::string(const std::string&)> check;
    std::string shownAs;  // The value's name in the help, in place of its type.
    bool isRequired = false;
    bool isValueOptional = false;  // "--link" alone leaves the target as it is.
    std::string excludes;          // Another option, which must have been added before.
};

class CommandLine {
public:
    using Details = OptionDetails;
    using Check = decltype(Details::check);
    // Where a value goes. A bool is a flag without a value, and a pair of numbers is written as 540x960.
    using Target = std::variant<int*, int64_t*, uint64_t*, double*, bool*, std::string*, std::optional<int>*,
                                std::pair<int, int>*, std::vector<std::string>*>;

    static Check Within(double least, double most);

    static Check AtLeastOne() { return Within(1, 1e9); }

    static std::string ExistingFile(const std::string& path);

    CommandLine(const std::string& program, const std::string& description);
    ~CommandLine();

    // The names are such as "--seeds,--times". A name without dashes takes the plain arguments.
    // The help shows the value that the target has now.
    void Add(const std::string& names, Target target, const std::string& help, const Details& details = {});
    void SetFooter(const std::string& text);  // The help ends with it.
    void SetVersion(std::function<std::string()> version);

    // Returns the program's exit code if it should end at once, after a mistake or --help.
    std::optional<int> Read(int argc, char** argv);

private:
    struct Parser;
    std::unique_ptr<Parser> m_parser;
};

}  // namespace game
