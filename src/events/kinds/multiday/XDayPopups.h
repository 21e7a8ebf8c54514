// Explains the daily claim: the plant's tile is lifted above a shade until its button is tapped.
#pragma once
#include "engine/Forward.h"
#include "shared/ui/popups/TutorialButtonHighlightPopup.h"

namespace game::events::multiday {

class RewardClaimTutorialPopup : public ui::TutorialButtonHighlightPopup {
public:
    void Describe(Fields& f) override;
    void ShowTexts(int payoutDays);

private:
    Ref<RichText> m_tutorialTip, m_tutorialWarning;
};

}  // namespace game::events::multiday
