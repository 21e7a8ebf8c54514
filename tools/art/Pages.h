// Pages: packs pictures into textures of at most 2048 x 2048 and writes them with the index that the game reads.
#pragma once
#include "Drawing.h"

namespace game::art {

constexpr int PAGE_SIZE = 2048;
constexpr int REPEAT = 2;  // So many edge pixels surround a picture, or a stretched one would fade at its border.

// FOLDER/NAME.json, FOLDER/NAME-0.png, ...; the index comes last, so a run that was cut short is seen as such.
void WriteAtlas(const std::string& folder, const std::string& name, std::vector<Picture> pictures);

}  // namespace game::art
