// HapticsWrapper: all that the player feels goes through here, and stops here when the player wants none of it.
//   HapticsWrapper::Vibrate(HapticsWrapper::Effect::Light);
#pragma once
#include "foundation/records/enums/AudioEnums.h"

namespace game::services {

class HapticsWrapper {
public:
    using Effect = records::HapticEffect;

    static bool IsHapticsEnabled() { return s_isHapticsEnabled; }

    static void SetHapticsEnabled(bool enabled);
    static bool IsHapticsSupported();
    static void Vibrate(Effect effect);
    // 0 to 1, 0 to 1, seconds. Motors of one pitch leave the frequency out.
    static void VibrateContinuous(float amplitude, float frequency, float duration);
    static void Stop();

private:
    static inline bool s_isHapticsEnabled = false;
};

}  // namespace game::services
