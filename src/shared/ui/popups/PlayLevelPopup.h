// PlayLevelPopup: the play popup of the saga's levels. Other modes derive theirs from it.
#pragma once
#include "shared/ui/popups/GenericPlayPopup.h"

namespace game::ui {

class PlayLevelPopup : public GenericPlayPopup {
public:
    void Describe(Fields& f) override;

protected:
    void SetInitialGoalState() override;

    void OnContentStateChanged() override {}

    void SendLoadLevelEvent() override;
    void ShowLevelNumber(int number);

private:
    Ref<LocalizedRichText> m_titleText, m_hardTitleText;  // A difficulty skin switches between the two.
};

}  // namespace game::ui
