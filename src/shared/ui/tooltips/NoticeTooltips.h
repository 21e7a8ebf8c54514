// Tooltips with one localised text, for the settings and the piggy bank.
#pragma once
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::ui {

class NotificationsTooltip : public EventInfoTooltip {
public:
    static constexpr float ShowDuration = 0.3f;  // Seconds.

    void PlayShowAnimation();
};

class PiggyBankTooltip : public EventInfoTooltip {};

}  // namespace game::ui
