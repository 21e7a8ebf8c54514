// CoreLevelLoader: finds levels by number or name in the packs of the content that is current.
#pragma once
#include "engine/core/Task.h"
#include "foundation/records/Levels.h"

namespace game::contracts {
class IOsprinServices;
class LoadedLevelInfo;
}  // namespace game::contracts

namespace game::level {

class CoreManager;

class CoreLevelLoader : public Object {
public:
    using Info = Ref<contracts::LoadedLevelInfo>;
    using Content = Ref<records::LevelContent>;
    static inline const std::string LEVEL_PACK_PREFIX = "LevelPack", LEVEL_ORDER_FILE = "levels.json",
                                    LEVEL_PACK_META_FILE = "LevelPackMeta.json", LEVEL_LIST_FILE = "LevelList.json";

    CoreLevelLoader(Ref<CoreManager> coreManager, Ref<contracts::IOsprinServices> osprinServices);

    bool SetCurrentContent(records::LevelContentType type);  // false: there is none of that type
    Task<> AddNewContentPathAsync(records::LevelContentType type, std::string contentPath, CancelToken ct,
                                  bool setAsDefault);
    int TotalLevelCount(records::LevelContentType type) const;
    static int GetTotalLevelCount(const Content& content) { return content ? content->TotalLevelCount() : 0; }
    Task<int> TotalAvailableLevelCountAsync(records::LevelContentType type);

    Task<Info> LoadLevelInfoByNumberAsync(int levelNumber, CancelToken ct);  // null: it could not be loaded
    Task<Info> LoadLevelInfoByNameAsync(std::string fullLevelName, CancelToken ct);
    Task<std::string> GetLevelNameByNumberAsync(int levelNumber, CancelToken ct);
    Task<bool> LoadLevelListIfExistsAsync(records::LevelContentType type, CancelToken ct);
    Task<> ProcessLevelPacksAsync(records::LevelContentType type, CancelToken ct);
    Task<std::string> LoadLevelFromPack(std::string packPath, int indexInPack, CancelToken ct);

    Task<std::string> ReadTextFile(std::string path, CancelToken ct);
    Task<std::string> ReadByteFile(std::string path, CancelToken ct);
    Task<bool> DoesFileExist(std::string path, CancelToken ct);

    const Content& CurrentLevelContent() const { return m_currentLevelContent; }
    void SetCurrentLevelContent(const Content& content) { m_currentLevelContent = content; }
    const Info& CurrentLoadedLevel() const { return m_currentLoadedLevel; }
    void SetCurrentLoadedLevel(const Info& info) { m_currentLoadedLevel = info; }
    const std::string& LastLoadedLevelName() const { return m_lastLoadedLevelName; }
    void SetLastLoadedLevelName(const std::string& name) { m_lastLoadedLevelName = name; }

private:
    Weak<CoreManager> m_coreManager;
    Ref<contracts::IOsprinServices> m_osprinServices;
    std::map<records::LevelContentType, Content> m_contents;
    Content m_currentLevelContent;
    Info m_currentLoadedLevel;
    std::string m_lastLoadedLevelName;
};

}  // namespace game::level
