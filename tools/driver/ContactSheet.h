// Contact sheets show many screens at a glance.
#pragma once
#include <string>

namespace game::driver {

// Writes sheet-1.png, sheet-2.png and so on. They show the other pictures of the folder in the order of their names.
void WriteContactSheets(const std::string& folder, int cellWidth = 216);

}  // namespace game::driver
