// Shortens the start of the program, by using the time in which the window opens.
#pragma once

namespace game {

// Prepares the heap, and starts to read the pictures that content/settings/FirstPictures.json names.
// Call it once, before the window is opened and before any other thread starts.
void WarmUp();

}  // namespace game
