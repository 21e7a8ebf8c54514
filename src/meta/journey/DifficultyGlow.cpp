/*
 * Picks one of five looks, each with a button sprite and a label outline and all but the normal
 * one with a glow, from the difficulty and the reward flag of the loaded level. A changed level
 * number and the signal that level info has loaded both lead to Setup. Setup refreshes the shared
 * s_previous only if the loaded info belongs to the shown level, and then applies what s_previous
 * holds.
 */
#include "meta/journey/DifficultyGlow.h"

#include "engine/core/Game.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILoadedLevelInfo.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::journey {
namespace {

using records::DifficultyLabelType;

// The last look outlives the scene, so that the button does not flash while the next level's data loads.
struct Look {
    DifficultyLabelType difficulty = DifficultyLabelType::Normal;
    bool isRewardLevel = false;
} s_previous;

STATIC_RESET(ForgetDifficultyLook) { s_previous = {}; }

}  // namespace

void DifficultyGlow::Describe(Fields& f) {
    STORED(m_glowHard, m_glowExtreme, m_glowTutorial, m_glowRewardLevel, m_buttonImage, m_label, m_labelOutlines);
    STORED(m_spriteNormal, m_spriteHard, m_spriteExtreme, m_spriteTutorial, m_spriteRewardLevel);
}

void DifficultyGlow::OnAwake() {
    Signals::Connect<contracts::LoadLevelInfoDoneEvent>(this, &DifficultyGlow::OnLoadLevelInfoDone);
}

void DifficultyGlow::OnDestroyed() {
    Signals::Disconnect<contracts::LoadLevelInfoDoneEvent>(this, &DifficultyGlow::OnLoadLevelInfoDone);
    SceneBehaviour::OnDestroyed();
}

// The new number is stored before Setup runs, because Setup compares the loaded info with it. A
// repeated number changes nothing.
void DifficultyGlow::UpdateLevelNumber(int currentLevelNumber) {
    if (std::exchange(m_currentLevelNumber, currentLevelNumber) != currentLevelNumber) Setup();
}

void DifficultyGlow::OnLoadLevelInfoDone(contracts::LoadLevelInfoDoneEvent& e) {
    if (e.LevelGoalDataFound) Setup();
}

void DifficultyGlow::Setup() {
    auto info = m_coreManager->LoadedLevelInfo();
    // The current number starts at 0, so the check for 1 or more keeps info with the number 0 from
    // matching it. Info for another level leaves the remembered look in place.
    if (info && info->LevelNumber() >= 1 && info->LevelNumber() == m_currentLevelNumber)
        s_previous = {info->DifficultyLabel(), info->IsRewardLevel()};
    int label = m_difficultySkins->FilterTutorialLabelIfNotEnabled(static_cast<int>(s_previous.difficulty));
    s_previous.difficulty = static_cast<DifficultyLabelType>(label);
    SetupForDifficulty(s_previous.difficulty, s_previous.isRewardLevel);
}

void DifficultyGlow::SetupForDifficulty(DifficultyLabelType difficultyLabel, bool isRewardLevel) {
    const std::pair<Ref<Entity>, Ref<Sprite>> looks[] = {{nullptr, m_spriteNormal},
                                                         {m_glowHard, m_spriteHard},
                                                         {m_glowExtreme, m_spriteExtreme},
                                                         {m_glowTutorial, m_spriteTutorial},
                                                         {m_glowRewardLevel, m_spriteRewardLevel}};
    constexpr std::size_t REWARD_LOOK = std::size(looks) - 1;
    auto label = static_cast<std::size_t>(difficultyLabel);
    // The label's value is the index, so the table must keep the enum's order. A reward level
    // takes entry 4 whatever its label is. Label 2 takes entry 2, while 7, or a negative value,
    // which becomes huge as size_t, falls back to 0.
    std::size_t shown = isRewardLevel ? REWARD_LOOK : label < REWARD_LOOK ? label : 0;
    // Entry 0 has no glow to switch, so the loop starts at 1.
    for (std::size_t i = 1; i < std::size(looks); ++i) looks[i].first->SetActive(i == shown);
    m_buttonImage->SetSprite(looks[shown].second);
    m_label->SetOutline(m_label->Outline(), m_labelOutlines.at(shown));
}

void DifficultyGlow::SetGlowScale(float scale) {
    for (auto& glow : {m_glowHard, m_glowExtreme, m_glowTutorial, m_glowRewardLevel}) glow->SetLocalScale(scale);
}

COMPONENT(DifficultyGlow);

}  // namespace game::journey
