/*
 * Fades the resource bar in above the popups while reward targets float, and fades the groups it
 * replaces out by the same amount. The update keeps a countdown and turns it into an alpha, which
 * Show applies to both sides.
 */
#include "meta/journey/map/PrizeCounters.h"

#include "engine/core/Game.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/bars/ResourceBar.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::journey {

constexpr float SECONDS_AFTER_ARRIVAL = 1.2f, SECONDS_TO_FADE = 0.2f;

void PrizeCounters::OnUpdate() {
    // The countdown restarts while anything floats, so prizes that follow closely do not make the
    // bar flicker.
    m_secondsLeft = m_targets->AnyFloatingTarget() ? SECONDS_AFTER_ARRIVAL : m_secondsLeft - Time::Delta();
    float step = Time::Delta() / SECONDS_TO_FADE;
    Show(std::clamp(m_alpha + (m_secondsLeft > 0 ? step : -step), 0.0f, 1.0f));
}

void PrizeCounters::OnDisabled() {
    UnregisterUpdate();
    Show(0);
}

void PrizeCounters::Show(float alpha) {
    if (std::exchange(m_alpha, alpha) == alpha) return;
    for (auto& group : m_instead) group->SetAlpha(1 - alpha);
    if (auto bar = ui::PopupHost::GetOpenedBanner<shell::ResourceBar>()) bar->ShowAbovePopups(alpha);
}

COMPONENT(PrizeCounters);

}  // namespace game::journey
