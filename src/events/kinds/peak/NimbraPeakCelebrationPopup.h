// Shows the winner of a peak, after a short build-up that a tap skips.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::shell {
class FrameBadge;
}

namespace game::events {

class NimbraPeakEvent;

namespace peak {

class NimbraPeakCelebrationPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<NimbraPeakEvent>& ev, Action<> onClose);
    void Continue();  // The first tap leads to the winner, the next one closes the popup.

    void BackButtonPress() override { Continue(); }

private:
    void ShowWinner(const NimbraPeakEvent& ev);
    Routine Celebrate();

    Ref<Entity> m_preWinnerScreen, m_winnerScreen;
    Ref<RichText> m_winnerPlayerName;
    Ref<shell::FrameBadge> m_winnerPlayerBadge;
    Ref<ui::LocalizedRichText> m_playerWonText, m_playerLostText, m_otherWonText;
    bool m_isSkipped = false, m_hasEnded = false;

    Inject<bases::PlayerProfileBase> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

}  // namespace peak
}  // namespace game::events
