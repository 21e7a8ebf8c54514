// Breaks lines of JSON that are too long to be read, and leaves all others as they were laid out by hand.
//   wrap FOLDER...           breaks them
//   wrap --check FOLDER...   only lists them, and fails if there are any
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace fs = std::filesystem;

namespace {

constexpr std::size_t LONGEST = 160, INDENT = 2;

struct Break {
    std::size_t place;  // The next line begins here.
    int depth;          // So many brackets that the line has opened are still open.
};

// A line can be broken after each comma, and after a bracket behind which its contents begin.
std::vector<Break> BreaksIn(std::string_view line) {
    std::vector<Break> breaks;
    bool isText = false;
    int depth = 0;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        char c = line[i];
        if (isText && c == '\\')
            ++i;
        else if (c == '"')
            isText = !isText;
        if (isText) continue;
        if (c == '{' || c == '[') ++depth;
        if (c == '}' || c == ']') --depth;
        bool opens = (c == '{' || c == '[') && line.substr(i + 1).find_first_not_of(" }]") != std::string_view::npos;
        if (c == ',' || opens) breaks.push_back({line.find_first_not_of(' ', i + 1), depth});
    }
    return breaks;
}

std::size_t WidthOf(std::string_view text) {
    return static_cast<std::size_t>(std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; }));
}

// Outer members are parted before inner ones, and each line takes as much as it can.
std::string Wrapped(std::string line) {
    std::string result;
    auto indent = std::min(line.find_first_not_of(' '), line.size());
    int depthBefore = 0;
    while (WidthOf(line) > LONGEST) {
        auto start = std::min(line.find_first_not_of(' '), line.size());
        const Break* best = nullptr;
        auto breaks = BreaksIn(line);
        for (auto& each : breaks) {
            if (each.place <= start + 2 || each.place >= line.size()) continue;
            // A last member that only opens, such as "children": [, stays with the one before.
            if (line.back() == '[' && line.find_first_of("[{", each.place) == line.size() - 1) continue;
            if (best && WidthOf(std::string_view(line).substr(0, each.place)) > LONGEST + 1) break;
            if (!best || each.depth <= best->depth) best = &each;
        }
        if (!best) break;
        depthBefore += best->depth;
        result += line.substr(0, line.find_last_not_of(' ', best->place - 1) + 1) + '\n';
        line = std::string(indent + INDENT * static_cast<std::size_t>(std::max(depthBefore, 0)), ' ') +
               line.substr(best->place);
    }
    return result + line;
}

std::string Read(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

int main(int count, char** arguments) {
    std::vector<std::string> folders(arguments + 1, arguments + count);
    bool onlyChecks = !folders.empty() && folders[0] == "--check";
    if (onlyChecks) folders.erase(folders.begin());
    int found = 0;
    for (auto& folder : folders)
        for (auto& entry : fs::recursive_directory_iterator(folder)) {
            if (entry.path().extension() != ".json") continue;
            auto text = Read(entry.path());
            std::istringstream lines(text);
            std::string result;
            int number = 0;
            for (std::string line; std::getline(lines, line);) {
                auto wrapped = Wrapped(line);
                ++number;
                if (wrapped != line && ++found && onlyChecks)
                    std::fprintf(stderr, "%s:%d: longer than %zu characters\n", entry.path().c_str(), number, LONGEST);
                result += wrapped + '\n';
            }
            if (!text.ends_with('\n') && !result.empty()) result.pop_back();
            if (!onlyChecks && result != text) std::ofstream(entry.path()) << result;
        }
    return onlyChecks && found > 0;
}
