// LevelDifficultySkinHandler: dresses popups and the screen of a level by how hard the level is said to be.
//   Inject<contracts::ILevelDifficultySkinHandlerBase> m_skins;
//   m_skins->ApplyDifficultySkin(popup, static_cast<int>(DifficultyLabelType::Hard));
// Its asset: content/config/LevelDifficultySkins.json
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/skins/LevelDifficultySkin.h"

namespace game::difficulty {

class LevelDifficultySkinHandler : public skins::LevelDifficultySkinHandlerBase {
public:
    void Describe(Fields& f) override { f("m_difficultySkins", m_difficultySkins); }

    void ApplyDifficultySkin(const Ref<ui::IPopup>& popup, int difficultyIndex) override;
    void ApplySkinToHierarchy(const Ref<Entity>& parent, records::DifficultySkinTarget target,
                              int difficultyIndex) override;
    int FilterTutorialLabelIfNotEnabled(int difficultyIndex) override;
    void ApplyTutorialDifficultySkin(const Ref<ui::IPopup>& popup) override;
    // The active game mode's own look, else that of the difficulty; null when there is neither.
    Ref<skins::LevelDifficultySkin> GetSkinForDifficulty(int difficulty);

private:
    Ref<skins::LevelDifficultySkin> ActiveModeSkin() const;
    Ref<skins::LevelDifficultySkin> FindSkin(int difficultyLabel) const;
    bool TutorialLooksEnabled() const;
    std::vector<Ref<skins::LevelDifficultySkin>> m_difficultySkins;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<Container> m_services;  // It finds the level sources late, since they may need this handler.
};

}  // namespace game::difficulty
