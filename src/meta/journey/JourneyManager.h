// JourneyManager knows which chapter and world hold a level, and which world's look is active.
#pragma once
#include "meta/journey/JourneyConfigs.h"
#include "meta/journey/WorldsVisualData.h"
#include "shared/Forward.h"
#include "shared/contracts/ISkins.h"

namespace game::journey {

class JourneyManager : public Object, public runtime::IInitializableWithInit, public contracts::IJourneyManagerForCore {
public:
    struct Progress {  // Counts levels. The level that is played next is not yet done.
        int progress = 0, total = 0;
    };

    void Init() override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override;

    bool IsFeatureEnabled() { return Data().IsEnabled(); }

    bool IsOnboardingDone() override { return !IsFeatureEnabled() || LevelDifferenceToOnboardingLevel() >= 0; }

    int LevelDifferenceToOnboardingLevel();

    WorldData GetWorldForNumber(int worldNumber) { return Data().GetWorldForNumber(worldNumber); }

    WorldData GetWorldForLevel(int levelNumber) { return Data().GetWorld(levelNumber); }

    ChapterData GetChapterForLevel(int levelNumber) { return Data().GetChapter(levelNumber); }

    std::vector<ChapterData> GetChaptersForWorld(const WorldData& world) { return Data().GetChapters(world); }

    ChapterData GetCurrentChapter();
    ChapterData GetPreviousChapter();  // Returns the chapter of the level that was won last.
    WorldData GetCurrentWorld();
    std::string GetCurrentWorldId() override;
    Progress GetWorldProgress(const WorldData& world, int levelNumber);
    static Progress GetChapterProgress(const ChapterData& chapter, int levelNumber);

    // The peak may dress the saga as one of the worlds.
    std::optional<std::string> GetNimbraPeakThemeWorld();
    bool IsChapterInNimbraPeakCloud(const ChapterData& chapter);

    Ref<WorldVisualData> GetWorldVisualData(const std::string& themeId);  // Logs an error if there is none.

    // These three also switch the ambience to that of the current world.
    Ref<WorldSkin> GetActiveWorldSkin();

    Ref<Entity> GetMetaBackgroundTemplate() { return GetActiveWorldSkin()->MetaBackgroundTemplate; }

    Ref<contracts::ICoreLevelSkin> GetCoreSkin() override;

private:
    const records::ChapterRewardConfigData& Data() { return m_chapters->Data(); }

    void Setup();
    void ResetCache();
    void PrepareSkin();

    Inject<ChaptersConfig> m_chapters;
    Inject<WorldsVisualData> m_worlds;
    Inject<contracts::INimbraPeakManager> m_peak;
    Inject<contracts::IGameModeService> m_gameModes;
    Inject<contracts::ICoreProgress> m_progress;
    Inject<contracts::IOsprinServices> m_osprinServices;
    bool m_isInit = false;
};

}  // namespace game::journey
