// InLevelMessagePopup: a line of text over a won reward level while its remaining boosters go off.
#pragma once
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::hud {

class InLevelMessagePopup : public ui::SortedPopup, public contracts::IInLevelMessagePopup {
public:
    void Describe(Fields& f) override;
    void ApplyBonusLevelSkin() override;

    const Ref<ui::LocalizedRichText>& Message() const { return m_message; }

private:
    Ref<ui::LocalizedRichText> m_message;
    Ref<skins::RewardLevelSkin> m_rewardLevelSkin;
};

}  // namespace game::hud
