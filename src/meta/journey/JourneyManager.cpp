/*
 * Turns level numbers into chapters, worlds and progress counts through the chapter rules, and
 * chooses the skin for the meta scene and the levels. Before a game start, Setup takes the rules
 * from the config service if it has them, and ResetCache clears what the play screen and the
 * progress row remember. When the meta scene loads, PrepareSkin starts on the skin of the right
 * world. GetCoreSkin builds on GetActiveWorldSkin and lets the peak's theme override it.
 */
#include "meta/journey/JourneyManager.h"

#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "meta/journey/ProgressVisualisation.h"
#include "meta/shell/screen/PlayScreen.h"
#include "platform/config/AppConfigManager.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/sound/sessions/AmbienceRadioSession.h"

namespace game::journey {

using contracts::BeforeGameStartEvent;
using contracts::LoadMetaSceneEvent;

constexpr const char* CONFIG_SECTION = "ChapterConfigData";

void JourneyManager::Init() {
    // The flag stops a second Init from connecting the handlers twice. Reset clears it, so that
    // Init can connect them again.
    if (std::exchange(m_isInit, true)) return;
    Signals::Connect<BeforeGameStartEvent>(this, &JourneyManager::Setup);
    Signals::Connect<LoadMetaSceneEvent>(this, &JourneyManager::PrepareSkin);
    Signals::Connect<BeforeGameStartEvent>(this, &JourneyManager::ResetCache);
}

void JourneyManager::Reset() {
    Signals::Disconnect<BeforeGameStartEvent>(this, &JourneyManager::Setup);
    Signals::Disconnect<LoadMetaSceneEvent>(this, &JourneyManager::PrepareSkin);
    Signals::Disconnect<BeforeGameStartEvent>(this, &JourneyManager::ResetCache);
    m_worlds->CancelPreparation();
    m_isInit = false;
}

void JourneyManager::Setup() {
    // Without a section from the service, the rules that are already in m_chapters stay.
    if (auto section = m_osprinServices->ConfigSection<records::ChapterRewardConfigData>(CONFIG_SECTION))
        m_chapters->SetData(*section);
    if (Data().FeatureEnabled && !Data().IsValid())
        LogError("Visual Progression is enabled but ChaptersConfig has no chapters.");
}

void JourneyManager::ResetCache() {
    shell::PlayScreen::ResetCache();
    ProgressVisualisation::ResetCache();
}

// The result is negative before the onboarding level and 0 on it: level 18 with onboarding at 20
// gives -2.
int JourneyManager::LevelDifferenceToOnboardingLevel() {
    return m_progress->CurrentSagaLevel() - Data().OnboardingLevel;
}

ChapterData JourneyManager::GetCurrentChapter() { return GetChapterForLevel(m_progress->CurrentSagaLevel()); }

ChapterData JourneyManager::GetPreviousChapter() { return GetChapterForLevel(m_progress->CurrentSagaLevel() - 1); }

WorldData JourneyManager::GetCurrentWorld() { return GetWorldForLevel(m_progress->CurrentSagaLevel()); }

std::string JourneyManager::GetCurrentWorldId() { return IsFeatureEnabled() ? GetCurrentWorld().Id : ""; }

// The chapters must be in level order, because only the first and the last are read. For chapters
// of levels 21 to 30 and 31 to 40, level 25 gives 4 of 20. A world without chapters gives 0 of 0.
JourneyManager::Progress JourneyManager::GetWorldProgress(const WorldData& world, int levelNumber) {
    auto chapters = GetChaptersForWorld(world);
    if (chapters.empty()) return {};
    int total = chapters.back().EndLevel - chapters.front().StartLevel + 1;
    return {std::clamp(levelNumber - chapters.front().StartLevel, 0, total), total};
}

// A chapter of size 10 that starts at level 21 gives 0 at level 21 and 10 from level 31 on.
JourneyManager::Progress JourneyManager::GetChapterProgress(const ChapterData& chapter, int levelNumber) {
    return {std::clamp(levelNumber - chapter.StartLevel, 0, chapter.Size), chapter.Size};
}

std::optional<std::string> JourneyManager::GetNimbraPeakThemeWorld() {
    if (!m_peak->IsNimbraPeakThemingActive()) return {};
    std::string id = m_peak->GetThemeWorldId();
    // A theme world that the chapter rules do not know counts as no theme.
    return Data().WorldExists(id) ? std::optional(id) : std::nullopt;
}

bool JourneyManager::IsChapterInNimbraPeakCloud(const ChapterData& chapter) {
    return m_peak->CachedMaxSagaLevel() < chapter.StartLevel;
}

Ref<WorldVisualData> JourneyManager::GetWorldVisualData(const std::string& themeId) {
    auto visual = m_worlds->GetWorldVisualData(themeId);
    if (!visual) LogError("World '" + themeId + "' visual data is not set.");
    return visual;
}

Ref<WorldSkin> JourneyManager::GetActiveWorldSkin() {
    auto visual = GetWorldVisualData(GetCurrentWorld().Id);
    // The ambience is sent before any return, so it follows the current world even when the peak's
    // skin or the default one is used.
    if (visual && visual->RadioPacket) visual->RadioPacket->Send();
    if (m_gameModes->DefaultLaunchMode() == records::LevelType::NimbraPeak)
        return m_worlds->DefaultNimbraPeakWorldSkin();
    if (!visual || !IsFeatureEnabled()) return m_worlds->DefaultWorldSkin();
    // A level may be opened before the home screen has loaded the skin.
    m_worlds->TryAssignLoadedSkin(visual);
    return visual->Skin ? visual->Skin : m_worlds->DefaultWorldSkin();
}

Ref<contracts::ICoreLevelSkin> JourneyManager::GetCoreSkin() {
    auto skin = GetActiveWorldSkin();
    auto theme = GetNimbraPeakThemeWorld();
    // The theme wins only if its skin is already there. Otherwise the active world's skin stays.
    if (auto visual = theme ? GetWorldVisualData(*theme) : nullptr; visual && visual->Skin) skin = visual->Skin;
    return skin->LevelSkinForPack(bases::GetLevelPackNumberFromLevelNumber(m_progress->CurrentLevelNumber()));
}

void JourneyManager::PrepareSkin() {
    // The theme comes first. Without one, the id is empty while the feature is off, and then
    // nothing is prepared.
    std::string id = GetNimbraPeakThemeWorld().value_or(GetCurrentWorldId());
    if (auto target = id.empty() ? nullptr : GetWorldVisualData(id)) m_worlds->PrepareSkin(target);
}

static void InstallJourney(Container& c) { c.Single<JourneyManager, contracts::IJourneyManagerForCore>(); }

APP_CONFIG_SECTION(CONFIG_SECTION, records::ChapterRewardConfigData);
INSTALLER("App", InstallJourney);
START_UP(44, JourneyManager);

}  // namespace game::journey
