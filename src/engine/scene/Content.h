// The read-only files that ship with the game: what designers write (content/) and what the build makes of it.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/Forward.h"

namespace game {

class Content {
public:
    // Folders are searched in order. They start as the list in the variable PLIMVALE_CONTENT. Without it, they are
    // those of the build that holds the program, or share/games/plimvale beside the bin folder of an installed game.
    static const std::vector<std::string>& Folders();
    static void SetFolders(std::vector<std::string> folders);

    // An update replaces the files of an installed game while it runs. After this call, the game goes on with those
    // that it has started with. Call it before threads are started.
    static void KeepOpen();
    static std::string Opened(const std::string& path);  // Returns by which path such a file is read.

    // Returns the path by which the file is read, or "" if no folder has it.
    static std::string Find(const std::string& name);
    static std::optional<std::string> Read(const std::string& name);
    // Reads a JSON file, named without the extension. A mistake in it throws a JsonError that names the file.
    static std::optional<Json> ReadJson(const std::string& name);
    // The same, with what the kinds of live events add: the members and list entries of
    // events/arena/config/ShopConfig.json come after those of config/ShopConfig.json. A mistake in an addition is
    // logged, and the addition left out.
    static std::optional<Json> ReadShared(const std::string& name);
    // Returns sorted names without the extension, such as "ui/kit/Title". It reads the disk: name a folder if you can.
    // A folder may be named "*": List(".json", "events/*/popups") looks into every kind's folder.
    static std::vector<std::string> List(const std::string& extension, const std::string& below = "");
    static std::string BuildFolder();  // Empty when the program is installed.
};

}  // namespace game
