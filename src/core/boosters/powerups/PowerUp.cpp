/*
 * Turns a tap into an effect on the board and reports each use to the manager as activated, acted
 * and finished. Activate picks the path by type. Cherry bomb, hammer and shuffle go through
 * PlayOverlay, where the effect waits for a callback from the popup. Colour removal does
 * everything within the call, and the charged booster has a popup with callbacks of its own.
 */
#include "core/boosters/powerups/PowerUp.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/hud/popups/ChargedBoosterPopup.h"
#include "core/hud/popups/PowerUpPopups.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::boosters {

using ui::PopupHost;

// For the types that play a popup, true means that the use has begun, not that the board has
// changed yet. The position is in world units.
bool PowerUp::Activate(Vec2 position, const Ref<PowerUpManager>& manager) {
    auto level = manager->TevikLevel();
    switch (m_type) {
        case PowerUpItemID::CherryBomb:
            PlayOverlay<hud::ShootingStarPopup>(manager, position, position, [level, position, size = m_size] {
                level->Boosters()->ManualExplosion(position, {size, size});
            });
            return true;
        case PowerUpItemID::Hammer: return ActivateHammer(position, manager);
        case PowerUpItemID::Shuffle:
            PlayOverlay<hud::ShufflePopup>(manager, position, position, [level] { level->Matcher()->Shuffle(); });
            return true;
        case PowerUpItemID::ColourRemoval: return ActivateColourRemoval(position, manager);
        case PowerUpItemID::ChargedBooster: ActivateChargedBooster(position, manager); return true;
        default: return false;
    }
}

void PowerUp::OnPowerUpActivated(const Ref<PowerUpManager>& manager) {
    Signals::Send(contracts::PowerUpUsedEvent{.itemID = m_type, .amount = 1});
    manager->OnPowerUpActivated();
}

// A popup outlives the level scene, so its callbacks test whether the manager still exists.
template <class Overlay>
void PowerUp::PlayOverlay(const Ref<PowerUpManager>& manager, Vec2 overlayPosition, Vec2 tapPosition, Action<> effect) {
    // The use is reported before the popup opens, so it is already counted while the animation
    // still runs.
    OnPowerUpActivated(manager);
    // The type is copied into the callback, which therefore does not depend on this object. The
    // effect is handed to the manager instead of being run here.
    auto onHit = [=, type = m_type] {
        if (manager) manager->OnPowerUpAction(effect, type, tapPosition);
    };
    auto onEnd = [manager] {
        if (manager) manager->OnPowerUpFinished();
    };
    PopupHost::Show<Overlay>()->Invoke(overlayPosition, onHit, onEnd);
}

bool PowerUp::ActivateHammer(Vec2 position, const Ref<PowerUpManager>& manager) {
    Ref<Entity> closest;
    // This test comes before any report, so a tap that finds no target costs nothing.
    if (!FindClosestRemovablePosition(position, closest)) return false;
    Vec2 aimedAt = closest->Position();
    auto explode = [level = manager->TevikLevel(), target = InThisLife(closest), aimedAt, size = m_size] {
        // The target can move or vanish before the hammer lands. The blast follows it while it is
        // active, and otherwise hits the spot where it was when the tap came.
        level->Boosters()->ManualExplosion(target && target->IsActive() ? target->Position() : aimedAt, {size, size});
    };
    // The popup plays at the target, while the manager is told where the player really tapped.
    PlayOverlay<hud::HammerPopup>(manager, aimedAt, position, explode);
    return true;
}

bool PowerUp::ActivateColourRemoval(Vec2 position, const Ref<PowerUpManager>& manager) {
    auto& level = manager->TevikLevel();
    auto targets = GetColourRemovalTargets(level, position);
    if (targets.empty()) return false;
    contracts::MatchablesRemovedByPowerUpEvent removed{.itemID = m_type};
    for (auto& bubble : targets) {
        // A chained bubble takes a blast instead of being disposed of, and is left out of the
        // event. Of five targets with two chained, the event lists three.
        if (bubble->Chained()) {
            bubble->OnBlast(level->ParticleManagerRef(), ExplodedBy::None);
        } else {
            removed.matchablesRemoved.push_back(bubble);
            level->Matcher()->Dispose(bubble);
        }
    }
    // The effect is empty because the bubbles have already been dealt with above.
    manager->OnPowerUpAction({}, m_type, position);
    OnPowerUpActivated(manager);
    manager->OnPowerUpFinished();
    Signals::Send(removed);
    return true;
}

void PowerUp::ActivateChargedBooster(Vec2 position, const Ref<PowerUpManager>& manager) {
    OnPowerUpActivated(manager);
    auto onActivation = [manager, position] {
        if (!manager) return;
        manager->SetChargedBoosterActive(true);
        manager->OnPowerUpAction({}, PowerUpItemID::ChargedBooster, position);
        // The use is finished as soon as the booster becomes active, not when the popup ends.
        // Until that end the manager keeps the booster marked as active.
        manager->OnPowerUpFinished();
    };
    auto onEnd = [manager] {
        if (manager) manager->SetChargedBoosterActive(false);
    };
    PopupHost::Show<hud::ChargedBoosterPopup>()->Invoke(manager, onActivation, onEnd);
}

CONFIG_ASSET(PowerUp);

}  // namespace game::boosters
