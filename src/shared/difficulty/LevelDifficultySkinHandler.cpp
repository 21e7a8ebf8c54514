/*
 * Chooses a skin for a difficulty and applies its parts to popups or to a scene hierarchy. The
 * public methods get their skin from GetSkinForDifficulty, which prefers the skin of the active
 * game mode and otherwise searches the configured list by label. If neither gives one, nothing is
 * changed.
 */
#include "shared/difficulty/LevelDifficultySkinHandler.h"

#include "engine/core/Game.h"
#include "engine/scene/Component.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::difficulty {

using records::DifficultyLabelType;
using skins::LevelDifficultySkin, skins::Skin;
using ui::IPopup;

// Dresses the popup if it is one of class T.
template <class T> static void Dress(const Ref<IPopup>& popup, const Skin& skin, bool checkChildrenOfImages) {
    // The type T serves just as a filter. The skin is applied to the entity that owns the popup's
    // component.
    if (popup.As<T>()) skin.Apply(popup.As<Component>()->Owner(), checkChildrenOfImages);
}

void LevelDifficultySkinHandler::ApplyDifficultySkin(const Ref<IPopup>& popup, int difficultyIndex) {
    auto skin = GetSkinForDifficulty(difficultyIndex);
    if (!skin || !popup) return;
    // The type tests are independent, so a popup that matches none of these contracts is left as
    // it is.
    Dress<contracts::ILevelComplete>(popup, skin->LevelCompletePopup, true);
    Dress<contracts::IOutOfMovesPopup>(popup, skin->OutOfMovesPopup, false);
    Dress<contracts::IBoosterAdvicePopup>(popup, skin->BoosterAdvicePopup, false);
    Dress<contracts::IGenericPlayPopup>(popup, skin->PlayPopup, false);
}

void LevelDifficultySkinHandler::ApplyTutorialDifficultySkin(const Ref<IPopup>& popup) {
    // The Tutorial label takes the usual path, so a mode skin still wins, and with tutorial looks
    // disabled the popup parts come from the Normal skin.
    auto skin = GetSkinForDifficulty(static_cast<int>(DifficultyLabelType::Tutorial));
    if (!skin || !popup) return;
    Dress<contracts::ITutorialPopup>(popup, skin->TutorialPopup, true);
    Dress<contracts::IPowerUpUnlockPopup>(popup, skin->PowerUpUnlockPopup, true);
}

void LevelDifficultySkinHandler::ApplySkinToHierarchy(const Ref<Entity>& parent, records::DifficultySkinTarget target,
                                                      int difficultyIndex) {
    auto skin = GetSkinForDifficulty(difficultyIndex);
    if (!skin) return;
    // Any target other than PowerupButtons gets the in-game UI part.
    bool buttons = target == records::DifficultySkinTarget::PowerupButtons;
    (buttons ? skin->PowerupButtons : skin->InGameUI).Apply(parent, /*checkChildrenOfImages=*/true);
}

int LevelDifficultySkinHandler::FilterTutorialLabelIfNotEnabled(int difficultyIndex) {
    bool hidden = difficultyIndex == static_cast<int>(DifficultyLabelType::Tutorial) && !TutorialLooksEnabled();
    return hidden ? static_cast<int>(DifficultyLabelType::Normal) : difficultyIndex;
}

bool LevelDifficultySkinHandler::TutorialLooksEnabled() const {
    // Absent game parameters count as disabled, so the Tutorial label then turns into Normal.
    return m_gameParameters && m_gameParameters->Data()->tutorialLabelVisualsEnabled;
}

Ref<LevelDifficultySkin> LevelDifficultySkinHandler::GetSkinForDifficulty(int difficulty) {
    // The mode is asked first, and its skin applies whatever the difficulty is. The label is
    // filtered just before the search, so callers can pass it raw.
    if (auto skin = ActiveModeSkin()) return skin;
    return FindSkin(FilterTutorialLabelIfNotEnabled(difficulty));
}

Ref<LevelDifficultySkin> LevelDifficultySkinHandler::ActiveModeSkin() const {
    if (!m_gameModeService || !m_services) return nullptr;
    auto mode = m_gameModeService->ActiveMode();
    for (auto& source : m_services->ResolveAll<contracts::IGameModeLevelSource>())
        if (source->Mode() == mode) return source->DifficultySkin();
    return nullptr;
}

Ref<LevelDifficultySkin> LevelDifficultySkinHandler::FindSkin(int difficultyLabel) const {
    // Empty entries are skipped, and if two skins share a label, the earlier one wins.
    for (auto& skin : m_difficultySkins)
        if (skin && static_cast<int>(skin->DifficultyLabel) == difficultyLabel) return skin;
    return nullptr;
}

CONFIG_ASSET(LevelDifficultySkinHandler);

static void InstallDifficultySkins(Container& c) {
    using Handler = LevelDifficultySkinHandler;
    // The handler is taken from its config asset because its list of skins is filled from there.
    c.TransientFrom<Handler, skins::LevelDifficultySkinHandlerBase, contracts::ILevelDifficultySkinHandlerBase>(
        [](Container&) { return Assets::Get<Handler>("config/LevelDifficultySkins"); });
}

INSTALLER("App", InstallDifficultySkins);

}  // namespace game::difficulty
