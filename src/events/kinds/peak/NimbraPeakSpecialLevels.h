// The levels that only the peak has. They are downloaded in packs of ten, ahead of play.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Task.h"
#include "foundation/records/Levels.h"
#include "shared/Forward.h"

namespace game::contracts {
class ILevelLibrary;
}

namespace game::events {
class NimbraPeakEvent;
}

namespace game::services {
class LevelPackDownloader;
}

namespace game::events::peak {

class NimbraPeakSpecialLevels : public Object {
public:
    static constexpr int NextLevelsCount = 5;

    NimbraPeakSpecialLevels();
    ~NimbraPeakSpecialLevels() override;

    bool HasLevels() const { return m_groups.LevelCount > 0; }

    // The level for each of the next five wins. Without levels it is empty. The count is that of the next level,
    // from 1.
    std::vector<int> GetNextLevels(const NimbraPeakEvent& ev, int count) const;

    // Downloads the list of the levels, and the packs of the next ten. During a download it waits for that one.
    Task<> LoadContentAsync(Ref<NimbraPeakEvent> ev, int count);

    Task<> WaitForContentAsync();
    bool MayTryAgain() const;  // Whether no download runs, and the last one was not a moment ago.

    // Reads a level, and then sends LoadLevelInfoDoneEvent. A second call meanwhile does nothing.
    Task<> LoadLevelInfoAsync(int levelNumber);
    std::string GetLoadedLevelName(int levelNumber);  // It is empty unless this level is the loaded one.
    std::string GetLevelTag(int levelNumber);

private:
    using Info = Ref<contracts::LoadedLevelInfo>;

    bool IsChosenBySeed(int count) const;
    std::vector<int> ChooseBySeed(const NimbraPeakEvent& ev, int block) const;
    int PickLevel(const NimbraPeakEvent& ev, const std::vector<int>& difficulties, std::size_t place,
                  double fraction) const;
    Task<> Load(Ref<NimbraPeakEvent> ev, int count);
    Task<bool> Download(std::vector<int> levels);
    Task<> ReadGroups();
    Task<Info> ReadLevel(int levelNumber);
    Info LoadedLevel(int levelNumber);

    records::LevelDifficultyGroups m_groups;
    CancelSource m_lifeTime;
    Task<> m_loading;
    double m_nextAttempt = 0;  // In real seconds.
    bool m_isReadingLevel = false;
    Info m_loadedLevel;  // The saga has levels of the same numbers, so the number alone does not tell them apart.
    Ref<services::LevelPackDownloader> m_downloader;

    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ILevelLibrary> m_levels;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

}  // namespace game::events::peak
