// The read-only files that ship with the game: what designers write (content/) and what the build makes of it.
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace game {

class Content {
public:
    // Folders are searched in order. At start: those in the variable PLIMVALE_CONTENT, else the ones of the build.
    static const std::vector<std::string>& Folders();
    static void SetFolders(std::vector<std::string> folders);

    static std::string Find(const std::string& name);  // the full path, or "" when no folder has it
    static std::optional<std::string> Read(const std::string& name);
    static std::vector<std::string> List(const std::string& extension);  // names without it, sorted: "ui/kit/Title"
};

}  // namespace game
