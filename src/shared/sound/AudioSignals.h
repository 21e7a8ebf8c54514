// The radio signals that tell the music and the ambience where the player is.
// AudioSignalBridge sends all of them, except for the two of the map, which the journey map sends itself.
#pragma once
#include "audio/radio/RadioChannel.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::sound {

struct AudioSignals {
    struct OnLevelCompleted {};

    struct OnMetaFirstLoad {};

    struct OnMetaLoaded {};

    struct OnCoreLoaded {};

    struct OnOutOfMoves {};

    struct OnMapOpened {};

    struct OnMapClosed {};

    struct OnMovesCounted {
        contracts::MoveCountEvent Evt;
    };

    struct OnCameraMovement {
        bool IsMoving = false;
        Ref<game::Camera> Camera;
        bool IsPreviewCompleted = false;
    };

    struct OnApplicationFocusChanged {
        bool HasFocus = false;
    };
};

}  // namespace game::sound
