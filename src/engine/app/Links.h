// Links with the game's own scheme, which the system hands over at the start or while the game runs.
#pragma once
#include <string>

#include "engine/core/Delegate.h"

namespace game {

class Links {
public:
    static void Activate(const std::string& url);  // The system's side calls this.
    static Actions<const std::string&>& OnActivated();
    static std::string TakeUnheard();  // Returns the link that came while nobody listened, such as the start's, or "".
};

}  // namespace game
