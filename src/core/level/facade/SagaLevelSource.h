// SagaLevelSource: the levels of the saga, as the level session asks every game mode for its levels.
#pragma once
#include "engine/core/Ref.h"
#include "shared/Forward.h"
#include "shared/contracts/IGameMode.h"

namespace game::level {

class CoreManager;

class SagaLevelSource : public Object, public contracts::IGameModeLevelSource {
public:
    SagaLevelSource(const Ref<CoreManager>& coreManager, Ref<contracts::ICoreProgress> coreProgress,
                    Ref<contracts::IPopupService> popups);

    records::LevelType Mode() override { return records::LevelType::Saga; }

    void LoadLevelInfo() override;

    std::string GetLevelTagForCurrentLevel() override { return ""; }

    Ref<ui::IPopup> OpenPlayPopup() override;
    void LoadCurrentLevel() override;  // Loads it once more.

    bool TryOpenMetaEntryPoint() override { return false; }

    bool TryShowRunFailed(Action<>) override { return false; }

    bool TryShowLevelWon(Action<>) override { return false; }

    std::string GetHudLevelText() override;

    std::string GetPauseLevelNumber() override { return GetHudLevelText(); }

    Ref<skins::LevelDifficultySkin> DifficultySkin() override;

    float GetMovesModification() override { return 0; }

private:
    Weak<CoreManager> m_coreManager;
    Ref<contracts::ICoreProgress> m_coreProgress;
    Ref<contracts::IPopupService> m_popups;
};

}  // namespace game::level
