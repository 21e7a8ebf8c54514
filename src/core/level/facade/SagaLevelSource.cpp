#include "core/level/facade/SagaLevelSource.h"

#include "core/level/facade/CoreManager.h"
#include "engine/core/Game.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IPopupService.h"

namespace game::level {

using namespace contracts;

SagaLevelSource::SagaLevelSource(const Ref<CoreManager>& coreManager, Ref<ICoreProgress> coreProgress,
                                 Ref<IPopupService> popups)
    : m_coreManager(coreManager), m_coreProgress(std::move(coreProgress)), m_popups(std::move(popups)) {}

void SagaLevelSource::LoadLevelInfo() {
    auto coreManager = m_coreManager.Lock();
    if (m_coreProgress->CurrentLevelNumber() > coreManager->Library()->TotalLevelCount())
        return;  // All levels are won.
    coreManager->LoadLevelInfoAsync(-1, {}, "CoreManager OnLoadMetaScene").Forget();
}

Ref<ui::IPopup> SagaLevelSource::OpenPlayPopup() { return m_popups->Show<IGenericPlayPopup>(); }

void SagaLevelSource::LoadCurrentLevel() { Signals::Send(LoadCoreLevelEvent{.IsRetry = true}); }

std::string SagaLevelSource::GetHudLevelText() { return std::to_string(m_coreProgress->CurrentLevelNumber()); }

Ref<skins::LevelDifficultySkin> SagaLevelSource::DifficultySkin() { return nullptr; }

}  // namespace game::level
