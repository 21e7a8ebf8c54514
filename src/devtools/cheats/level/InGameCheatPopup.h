// InGameCheatPopup puts boosters on the board: choose one, and then tap where each is to appear.
#pragma once
#include "engine/ui/Pointer.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/ui/popups/Popup.h"

namespace game::contracts {
class IBoosterManagerCheats;
}

namespace game::devtools {

class SpawnBoosterOnTouch : public Component, public IPointerDown, public IPointerUp {
public:
    void Setup(records::BoosterType type, bool branded, bool isMergeable,
               const Ref<contracts::IBoosterManagerCheats>& boosterManagerCheats);

    void OnPointerDown(Pointer&) override {}  // The release counts, and it goes to who got the press.

    void OnPointerUp(Pointer& pointer) override;

private:
    records::BoosterType m_selected = records::BoosterType::Rusk;
    bool m_branded = false, m_mergeable = false;
    Ref<contracts::IBoosterManagerCheats> m_boosterManagerCheats;
};

class InGameCheatPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void Spawn(records::BoosterType type);
    void SpawnBranded();
    void SpawnTovinBot();

private:
    void ShowMenu(bool show);
    void ActivateSpawnerPopup(records::BoosterType type, bool branded, bool isMergeable);

    Ref<Entity> m_menuItems, m_touchPanel;
    Ref<SpawnBoosterOnTouch> m_spawner;
};

}  // namespace game::devtools
