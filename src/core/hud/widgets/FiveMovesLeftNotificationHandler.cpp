#include "core/hud/widgets/FiveMovesLeftNotificationHandler.h"

#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::hud {

using contracts::FiveMovesLeftSignal;

void FiveMovesLeftNotificationHandler::Describe(Fields& f) { f("m_fiveMovesLeftBanner", m_fiveMovesLeftBanner); }

void FiveMovesLeftNotificationHandler::OnEnabled() {
    Signals::Connect<FiveMovesLeftSignal>(this, &FiveMovesLeftNotificationHandler::OnFiveMovesLeft);
}

void FiveMovesLeftNotificationHandler::OnDisabled() {
    Signals::Disconnect<FiveMovesLeftSignal>(this, &FiveMovesLeftNotificationHandler::OnFiveMovesLeft);
}

void FiveMovesLeftNotificationHandler::OnFiveMovesLeft() { StartRoutine(ShowBanner()); }

Routine FiveMovesLeftNotificationHandler::ShowBanner() {
    constexpr float SHOWN_WITHOUT_CLIP = 3;  // In seconds.
    m_fiveMovesLeftBanner->SetActive(true);
    auto clips = m_fiveMovesLeftBanner->FindInChildren<ClipPlayer>();
    float length = clips ? clips->Length(clips->Current()) : 0;
    co_await Seconds(length > 0 ? length : SHOWN_WITHOUT_CLIP);
    m_fiveMovesLeftBanner->SetActive(false);
}

COMPONENT(FiveMovesLeftNotificationHandler);

}  // namespace game::hud
