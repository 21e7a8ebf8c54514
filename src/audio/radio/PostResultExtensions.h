// Operations on the slot in which a session keeps the post of a long sound.
#pragma once
#include <string>

#include "engine/core/Ref.h"

namespace game::audio {

class PostResult;

struct PostResultExtensions {
    static void PostIfMissing(Ref<PostResult>& slot, const std::string& evt);
    // Returns false and changes nothing when the name is empty or that event already plays.
    static bool TrySwap(Ref<PostResult>& slot, const std::string& newEvent);
    static void StopAndClear(Ref<PostResult>& slot);
};

}  // namespace game::audio
