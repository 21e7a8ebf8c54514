// The signals that make the device vibrate.
#pragma once
#include "foundation/records/enums/AudioEnums.h"

namespace game::contracts {

struct HapticsSignals {
    struct HapticEffect {
        records::HapticEffect Effect = records::HapticEffect::Selection;
    };

    struct ContinuousEffect {
        float Amplitude = 0, Duration = 0;  // The amplitude is 0 to 1, and the duration is in seconds.
    };

    struct FlowerCoopCustomHapticFeedback {
        float Amplitude = 0, Duration = 0;
    };

    struct MatchableHighlightStart {};

    struct MatchableNegativeHighlightStart {};  // Sent for a tap that matches nothing.

    struct BoosterHighlightStart {};

    struct LevelEndPopMatchablesStart {};

    struct LevelEndPopMatchablesEnd {};

    struct SuperBombEffectEvent {
        float duration = 0;
    };

    struct FloaterReachedTargetEvent {
        bool IsHapticFeedbackEnabled = false;
    };

    struct FloaterInstantiatedEvent {
        bool IsHapticFeedbackOnAppearEnabled = false;
    };

    struct SkeletalTriggered {
        float HapticsDuration = 0;
    };

    struct ImageRevealHaptics {
        float HapticsDuration = 0;
    };
};

}  // namespace game::contracts
