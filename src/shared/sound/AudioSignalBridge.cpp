/*
 * Initialize subscribes to game signals and to the application's focus, and each handler sends a
 * matching radio signal. The connections collect in one list and the focus subscription has its
 * own member, because the two are of different types. Dispose ends both.
 */
#include "shared/sound/AudioSignalBridge.h"

#include "engine/core/Game.h"
#include "framework/signals/Reactive.h"
#include "shared/contracts/IHardwareEventsObservable.h"
#include "shared/sound/AudioSignals.h"

namespace game::sound {

using namespace contracts;
using audio::RadioChannel;

// The handler takes no argument, so whatever From carries is dropped. Signals whose data is needed
// on the radio are connected by hand in Initialize.
template <class From, class To> void AudioSignalBridge::Forward() {
    m_connections.push_back(Signals::Connect<From>([] { RadioChannel<To>::Send(); }));
}

void AudioSignalBridge::Initialize() {
    Forward<BeforeGameStartEvent, AudioSignals::OnMetaFirstLoad>();
    Forward<LoadMetaSceneEvent, AudioSignals::OnMetaLoaded>();
    Forward<LoadCoreLevelEvent, AudioSignals::OnCoreLoaded>();
    Forward<LevelOutOfMovesEvent, AudioSignals::OnOutOfMoves>();
    Forward<LevelCompletePopupSequenceStarted, AudioSignals::OnLevelCompleted>();
    m_connections.push_back(Signals::Connect<MoveCountEvent>(
        [](const MoveCountEvent& e) { RadioChannel<AudioSignals::OnMovesCounted>::Send({e}); }));
    m_connections.push_back(Signals::Connect<CameraMovementEvent>([](const CameraMovementEvent& e) {
        RadioChannel<AudioSignals::OnCameraMovement>::Send({e.IsMoving, e.Camera, e.IsPreviewCompleted});
    }));
    m_focusSubscription = m_hardwareEvents->OnAppFocus()->Subscribe(
        [](bool hasFocus) { RadioChannel<AudioSignals::OnApplicationFocusChanged>::Send({hasFocus}); });
}

void AudioSignalBridge::Dispose() {
    // The exchange empties the member before anything is disposed, so a second Dispose finds
    // nothing to do.
    for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
    if (auto subscription = std::exchange(m_focusSubscription, nullptr)) subscription->Dispose();
}

}  // namespace game::sound
