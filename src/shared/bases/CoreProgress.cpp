#include "shared/bases/CoreProgress.h"

#include "engine/core/Game.h"

namespace game::bases {

void CoreProgress::SetCurrentLevelNumber(int levelNumber) {
    m_inventory->SetItemCount(records::ItemType::Progress, records::InventoryEnums::ProgressItemID::SagaLevel,
                              levelNumber);
}

static void InstallCoreProgress(Container& c) { c.Single<CoreProgress, contracts::ICoreProgress>(); }

INSTALLER("App", InstallCoreProgress);

}  // namespace game::bases
