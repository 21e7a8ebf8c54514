/*
 * Turns one file below the content folder into drawings, choosing by its ending; a drawing's name
 * is its path below that folder without the ending.
 */
#include "Files.h"

#include <fstream>

#include "engine/core/Log.h"

namespace game::art {

static std::string Read(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw Error(path.string() + ": cannot be read");
    return {std::istreambuf_iterator<char>(file), {}};
}

std::vector<Drawing> ReadDrawings(const std::filesystem::path& content, const std::filesystem::path& file) {
    auto name = file.lexically_relative(content).generic_string();
    if (name.ends_with(".svg")) return {{name.substr(0, name.size() - 4), file.string(), Read(file)}};
    if (!name.ends_with(".svg.in")) return {};
    Drawing form{name.substr(0, name.size() - 7), file.string(), Read(file)};
    // The unfilled form is needed first, because its root element may name the table.
    return FillTemplate(form, Read(file.parent_path() / TableOf(form)));
}

}  // namespace game::art
