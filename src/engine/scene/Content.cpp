#include "engine/scene/Content.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <set>

#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace game {
namespace fs = std::filesystem;

static fs::path ProgramFolder() { return fs::read_symlink("/proc/self/exe").parent_path(); }

std::string Content::BuildFolder() {
    for (auto folder = ProgramFolder(); folder.has_relative_path(); folder = folder.parent_path())
        if (fs::exists(folder / "CMakeCache.txt") && fs::exists(folder / "authored")) return folder;
    return "";
}

static std::vector<std::string>& Mutable() {
    static std::vector<std::string> folders = [] {
        std::vector<std::string> all;
        if (const char* set = std::getenv("PLIMVALE_CONTENT")) {
            for (auto folder : Split(set, ':'))
                if (!folder.empty()) all.push_back(fs::absolute(folder).lexically_normal());
        } else if (auto build = Content::BuildFolder(); !build.empty()) {
            all = {fs::canonical(build + "/authored"), build + "/content"};
        } else {
            all = {ProgramFolder().parent_path() / "share/games/plimvale"};
        }
        return all;
    }();
    return folders;
}

const std::vector<std::string>& Content::Folders() { return Mutable(); }

void Content::SetFolders(std::vector<std::string> folders) { Mutable() = std::move(folders); }

// --- Files that are kept open

static std::map<std::string, int> s_open;  // The keys are full paths.

static std::vector<std::string> FilesBelow(const fs::path& folder) {
    std::vector<std::string> files;
    std::string start = folder / "";
    for (auto file = s_open.lower_bound(start); file != s_open.end() && file->first.starts_with(start); ++file)
        files.push_back(file->first);
    if (!files.empty()) return files;
    std::error_code error;
    for (auto& entry : fs::recursive_directory_iterator(folder, error))
        if (entry.is_regular_file()) files.push_back(entry.path());
    return files;
}

void Content::KeepOpen() {
    constexpr int FIRST = 1024;  // Lower numbers stay free for select(), which knows no others.
    constexpr rlim_t SPARE = 1024;
    std::vector<std::string> files;
    for (auto& folder : Folders()) std::ranges::copy(FilesBelow(folder), std::back_inserter(files));
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::min(limit.rlim_max, std::max(limit.rlim_cur, FIRST + files.size() + SPARE));
    setrlimit(RLIMIT_NOFILE, &limit);
    for (auto& path : files) {
        int file = open(path.c_str(), O_RDONLY | O_CLOEXEC), kept = fcntl(file, F_DUPFD_CLOEXEC, FIRST);
        if (file >= 0) close(file);
        if (kept >= 0) s_open[path] = kept;
    }
}

std::string Content::Opened(const std::string& path) {
    auto file = s_open.find(path);
    return file == s_open.end() ? path : "/proc/self/fd/" + std::to_string(file->second);
}

// --- Reading

std::string Content::Find(const std::string& name) {
    for (auto& folder : Folders()) {
        auto path = Opened(fs::path(folder) / name);
        std::error_code error;
        if (fs::is_regular_file(path, error)) return path;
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

// Replaces "*" by each folder that is there.
static std::vector<fs::path> Matching(const fs::path& folder, const std::string& below) {
    auto star = below.find("*/");
    if (star == below.npos) return {folder / below};
    std::vector<fs::path> all;
    std::error_code error;
    for (auto& entry : fs::directory_iterator(folder / below.substr(0, star), error))
        all.push_back(entry.path() / below.substr(star + 2));
    return all;
}

std::vector<std::string> Content::List(const std::string& extension, const std::string& below) {
    std::set<std::string> names;
    for (auto& folder : Folders()) {
        for (auto& start : Matching(folder, below)) {
            for (auto& file : FilesBelow(start)) {
                if (!file.ends_with(extension)) continue;
                auto name = fs::path(file).lexically_relative(folder).generic_string();
                names.insert(name.substr(0, name.size() - extension.size()));
            }
        }
    }
    return {names.begin(), names.end()};
}

static Json Sum(const Json& base, const Json& added) {
    if (!base || base.GetKind() != added.GetKind()) return added;
    Json sum = base;
    if (base.GetKind() == Json::Object)
        for (auto& [name, value] : added.Members()) sum.Set(name, Sum(base[name], value));
    else if (base.GetKind() == Json::Array)
        for (auto& entry : added.Items()) sum.Add(entry);
    else
        return added;
    return sum;
}

std::optional<Json> Content::ReadJson(const std::string& name) {
    auto text = Read(name + ".json");
    if (!text) return std::nullopt;
    try {
        return Json::Parse(*text);
    } catch (const JsonError& e) { throw JsonError(name + ".json: " + e.what()); }
}

std::optional<Json> Content::ReadShared(const std::string& name) {
    auto json = ReadJson(name);
    if (!json || name.starts_with("events/")) return json;
    std::set<std::string> additions;
    for (auto& folder : Folders())
        for (auto& path : Matching(folder, "events/*/" + name))
            additions.insert(path.lexically_relative(folder).generic_string());
    for (auto& addition : additions)
        Guarded("Content", [&] {
            if (auto added = ReadJson(addition)) json = Sum(*json, *added);
        });
    return json;
}

}  // namespace game
