// BoosterAdvicePopup: after a lost level, suggests to try again with the boosters that the player owns.
#pragma once
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::ui {

class BoosterAdvicePopup : public TwoButtonCallbackPopup, public contracts::IBoosterAdvicePopup {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void BackButtonPress() override;

    void SetDifficultySkin(records::DifficultyLabelType difficulty) override;

    Actions<>& Callback1() override { return TwoButtonCallbackPopup::Callback1(); }

    Actions<>& Callback2() override { return TwoButtonCallbackPopup::Callback2(); }

private:
    Ref<Entity> m_boosterIconsContainer;
    std::vector<records::PreLevelBoosterID> m_boosterIds;  // One for each child of the container.
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_difficultySkinHandler;
};

}  // namespace game::ui
