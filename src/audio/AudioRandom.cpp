#include "audio/AudioRandom.h"

namespace game::audio {
namespace {

// Real starts differ, so the first track is not always the same. Runs on a given clock repeat exactly.
std::optional<Random> s_random;

STATIC_RESET(ForgetAudioRandom) { s_random.reset(); }

}  // namespace

Random& AudioRandom() {
    if (!s_random) s_random.emplace(static_cast<uint64_t>(Time::Utc()));
    return *s_random;
}

float RandomIn(Range<float> range) {
    if (range.LowerBound == range.UpperBound) return range.LowerBound;
    return AudioRandom().Range(range.LowerBound, range.UpperBound);
}

}  // namespace game::audio
