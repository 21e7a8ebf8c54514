/*
 * Joins, shortens and completes paths as plain text, passing them through NormalizeSlashes.
 */
#include "framework/data/PathUtils.h"

#include <filesystem>

#include "engine/core/Game.h"

namespace game::data {

std::string PathUtils::NormalizeSlashes(std::string path) {
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

std::string PathUtils::Combine(const std::string& path1, const std::string& path2) {
    return NormalizeSlashes(std::filesystem::path(path1) / path2);
}

std::string PathUtils::Combine(const std::vector<std::string>& pathArray) {
    std::string path;
    // Comparing addresses finds the first part even if its text occurs again: {"a", "a"} gives
    // "a/a".
    for (auto& part : pathArray) path += (&part == &pathArray.front() ? "" : "/") + part;
    return NormalizeSlashes(path);
}

std::string PathUtils::GetRelativePath(std::string absolutePath) {
    auto path = NormalizeSlashes(std::move(absolutePath));
    auto at = path.find("/Assets/");
    // Skips the slash before "Assets", so "C:/Game/Assets/a.png" gives "Assets/a.png".
    return at == path.npos ? path : path.substr(at + 1);
}

std::string PathUtils::GetFullPath(const std::string& relativePath) {
    // Slashes come first, because on POSIX systems a backslash is an ordinary character and ".."
    // behind it would stay unresolved.
    return std::filesystem::absolute(NormalizeSlashes(relativePath)).lexically_normal();
}

}  // namespace game::data
