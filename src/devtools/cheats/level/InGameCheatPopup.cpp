/*
 * Lets a developer choose a booster and create it at the spots tapped on the board. The popup
 * shows either its menu or its touch panel: a choice in the menu hands the type, the flags and the
 * level's booster manager to the spawner, and then brings up the panel. The spawner keeps these
 * values, so further taps create more of the same until the next Setup.
 */
#include "devtools/cheats/level/InGameCheatPopup.h"

#include "core/level/root/TevikLevel.h"
#include "engine/core/Game.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IBoosters.h"
#include "shared/parameters/BuildConfig.h"

namespace game::devtools {

using parameters::BoosterConstraints;
using records::BlastFlag;
using records::BoosterType;

void SpawnBoosterOnTouch::Setup(BoosterType type, bool branded, bool isMergeable,
                                const Ref<contracts::IBoosterManagerCheats>& boosterManagerCheats) {
    m_selected = type;
    m_branded = branded;
    m_mergeable = isMergeable;
    m_boosterManagerCheats = boosterManagerCheats;
}

void SpawnBoosterOnTouch::OnPointerUp(Pointer& pointer) {
    static constexpr BlastFlag BLASTS[] = {BlastFlag::Horizontal, BlastFlag::FourWay, BlastFlag::Circle};
    static constexpr int MATCHED[] = {BoosterConstraints::NormalMatch, BoosterConstraints::MediumMatch,
                                      BoosterConstraints::BigMatch};
    auto cameras = Camera::All();  // The board's is the lowest.
    if (cameras.empty() || !m_boosterManagerCheats) return;
    // Each bird comes in three sizes, one after the other.
    int type = m_selected < BoosterType::Hatchling ? static_cast<int>(m_selected) : 0;
    // The quotient picks the blast and the remainder the size: 5 gives 5 / 3 = 1, FourWay, and 5 %
    // 3 = 2, BigMatch. Both tables hold three entries, so the types before Hatchling must stay
    // within 0 to 8. Hatchling and the types after it count as 0, which gives Horizontal and
    // NormalMatch.
    m_boosterManagerCheats->CreateBooster(BLASTS[type / 3], MATCHED[type % 3],
                                          cameras.front()->ToWorld(pointer.position),
                                          records::BoosterFormType::PreLevel, m_branded, m_mergeable);
}

COMPONENT(SpawnBoosterOnTouch);

void InGameCheatPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_menuItems, m_touchPanel, m_spawner);
    f.Operation("Spawn", this, &InGameCheatPopup::Spawn);
    f.Operation("SpawnBranded", this, &InGameCheatPopup::SpawnBranded);
    f.Operation("SpawnTovinBot", this, &InGameCheatPopup::SpawnTovinBot);
}

void InGameCheatPopup::OnEnabled() {
    Popup::OnEnabled();
    // Reopening starts at the menu, even if the popup was left with the touch panel showing.
    ShowMenu(true);
}

void InGameCheatPopup::ShowMenu(bool show) {
    m_menuItems->SetActive(show);
    m_touchPanel->SetActive(!show);
}

void InGameCheatPopup::ActivateSpawnerPopup(BoosterType type, bool branded, bool isMergeable) {
    auto level = Scenes::Find<level::TevikLevel>();
    // Without a level the manager is null. The panel still opens, but OnPointerUp then returns
    // without creating anything.
    m_spawner->Setup(type, branded, isMergeable,
                     level ? level->OwnerPtr()->FindInChildren<contracts::IBoosterManagerCheats>() : nullptr);
    ShowMenu(false);
}

void InGameCheatPopup::Spawn(BoosterType type) { ActivateSpawnerPopup(type, /*branded=*/false, /*isMergeable=*/true); }

void InGameCheatPopup::SpawnBranded() {
    ActivateSpawnerPopup(BoosterType::Gusk, /*branded=*/true, /*isMergeable=*/true);
}

void InGameCheatPopup::SpawnTovinBot() {
    ActivateSpawnerPopup(BoosterType::Gusk, /*branded=*/false, /*isMergeable=*/false);
}

COMPONENT(InGameCheatPopup);

}  // namespace game::devtools
