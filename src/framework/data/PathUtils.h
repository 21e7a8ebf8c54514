// Paths with forward slashes, whatever they were written with.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace game::data {

class PathUtils {
public:
    static std::string NormalizeSlashes(std::string path);
    static std::string Combine(const std::string& path1, const std::string& path2);  // An absolute second one wins.
    static std::string Combine(const std::vector<std::string>& pathArray);           // Puts one slash between each two.
    static std::string GetRelativePath(std::string absolutePath);  // Starts with "Assets/" if that is there.
    static std::string GetFullPath(const std::string& relativePath);
};

}  // namespace game::data
