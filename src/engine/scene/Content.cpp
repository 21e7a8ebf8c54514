#include "engine/scene/Content.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game {
namespace fs = std::filesystem;

static std::vector<std::string>& Mutable() {
    static std::vector<std::string> folders = [] {
        const char* set = std::getenv("PLIMVALE_CONTENT");
        std::vector<std::string> all;
        for (auto folder : Split(set ? set : CONTENT_FOLDERS, ':')) all.emplace_back(folder);
        return all;
    }();
    return folders;
}
const std::vector<std::string>& Content::Folders() { return Mutable(); }
void Content::SetFolders(std::vector<std::string> folders) { Mutable() = std::move(folders); }

std::string Content::Find(const std::string& name) {
    for (auto& folder : Folders()) {
        auto path = fs::path(folder) / name;
        std::error_code error;
        if (fs::is_regular_file(path, error)) return path.string();
    }
    return "";
}
std::optional<std::string> Content::Read(const std::string& name) {
    auto path = Find(name);
    if (path.empty()) return std::nullopt;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    auto size = std::max<std::streamoff>(file.tellg(), 0);
    std::string data(static_cast<std::size_t>(size), '\0');
    if (file.seekg(0).read(data.data(), size)) return data;
    LogError(path + " cannot be read");
    return std::nullopt;
}
std::vector<std::string> Content::List(const std::string& extension) {
    std::set<std::string> names;
    for (auto& folder : Folders()) {
        std::error_code error;
        for (auto& entry : fs::recursive_directory_iterator(folder, error)) {
            auto name = fs::relative(entry.path(), folder).generic_string();
            if (entry.is_regular_file() && name.ends_with(extension))
                names.insert(name.substr(0, name.size() - extension.size()));
        }
    }
    return {names.begin(), names.end()};
}

}  // namespace game
