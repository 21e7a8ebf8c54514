// DifficultyGlow gives the play button the look of the level that it opens.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Math.h"
#include "foundation/records/enums/LevelEnums.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::journey {

class DifficultyGlow : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void UpdateLevelNumber(int currentLevelNumber);
    void SetupForDifficulty(records::DifficultyLabelType difficultyLabel, bool isRewardLevel);
    void SetGlowScale(float scale);

private:
    void OnLoadLevelInfoDone(contracts::LoadLevelInfoDoneEvent& e);
    void Setup();

    Ref<Entity> m_glowHard, m_glowExtreme, m_glowTutorial, m_glowRewardLevel;
    Ref<Image> m_buttonImage;
    Ref<Sprite> m_spriteNormal, m_spriteHard, m_spriteExtreme, m_spriteTutorial, m_spriteRewardLevel;
    Ref<RichText> m_label;
    std::vector<Color> m_labelOutlines;  // They are in the order of the five sprites.
    int m_currentLevelNumber = 0;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ILevelDifficultySkinHandlerBase> m_difficultySkins;
};

}  // namespace game::journey
