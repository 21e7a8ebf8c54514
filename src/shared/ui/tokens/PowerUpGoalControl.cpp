/*
 * Restarts the animation, if there is one, and switches to the named state; the state switcher,
 * unlike the animation, has to be set.
 */
#include "shared/ui/tokens/PowerUpGoalControl.h"

#include "engine/tween/ClipPlayer.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/widgets/StateSwitcher.h"

namespace game::ui {

COMPONENT(PowerUpGoalControl);

void PowerUpGoalControl::Describe(Fields& f) { STORED(m_animation, m_stateSwitcher); }

void PowerUpGoalControl::Initialize(const std::string& state) {
    if (m_animation) m_animation->Play();
    m_stateSwitcher->ChangeState(state);
}

}  // namespace game::ui
