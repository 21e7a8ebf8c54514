/*
 * Pops a tooltip up from zero scale, first killing its running tweens so that they don't fight
 * over the scale.
 */
#include "shared/ui/tooltips/NoticeTooltips.h"

#include "engine/tween/Tween.h"

namespace game::ui {

void NotificationsTooltip::PlayShowAnimation() {
    Tween::KillAll(Owner());
    Owner()->SetLocalScale(0.0f);
    ScaleTo(Owner(), 1, ShowDuration)->SetEase(Ease::OutBack);
}

COMPONENT(NotificationsTooltip);
COMPONENT(PiggyBankTooltip);

}  // namespace game::ui
