// The drawings of a file below content/art: one of an SVG, several of a template, none of a table.
#pragma once
#include <filesystem>

#include "Drawing.h"

namespace game::art {

std::vector<Drawing> ReadDrawings(const std::filesystem::path& content, const std::filesystem::path& file);

}  // namespace game::art
