// CoreLevelLoader: finds levels by number or name in the packs of the content that is current.
//   auto info = co_await m_loader->LoadLevelInfoByNumberAsync(12, ct);    null: there is no such level here
//   auto level = LevelJson::DeserializeLevelDataFromJson(info->LevelJson);
// A content folder holds LevelPack1.zip, LevelPack2.zip, ... with ten levels each, and may hold a list of their names.
#pragma once
#include "engine/core/Task.h"
#include "foundation/records/Levels.h"
#include "shared/Forward.h"

namespace game::level {

class ILevelLoaderHost {
public:
    virtual ~ILevelLoaderHost() = default;
    virtual bool IsDownloadingLevels() = 0;  // Loads wait until it ends.
    virtual std::string GetLevelTag(const std::string& packName) = 0;
    virtual void OnLevelRead(const std::string& levelPath) = 0;  // "Forest/Forest12": what analytics call it
};

class CoreLevelLoader : public Object {
public:
    using Info = Ref<contracts::LoadedLevelInfo>;
    using Content = Ref<records::LevelContent>;
    static inline const std::string LEVEL_PACK_PREFIX = "LevelPack", LEVEL_ORDER_FILE = "levels.json",
                                    LEVEL_PACK_META_FILE = "LevelPackMeta.json", LEVEL_LIST_FILE = "LevelList.json",
                                    BUILT_IN_PACKS_FILE = "LevelPack/builtInLevelPacks.json";

    CoreLevelLoader(Ref<ILevelLoaderHost> host, Ref<contracts::IOsprinServices> osprinServices);

    bool SetCurrentContent(records::LevelContentType type);  // Returns false if there is none of that type.
    Task<> AddNewContentPathAsync(records::LevelContentType type, std::string contentPath, CancelToken ct,
                                  bool setAsDefault);  // The first content becomes current in any case.
    static std::string BuiltInContentPath();           // These levels ship with the game.
    int TotalLevelCount(records::LevelContentType type) const;

    static int GetTotalLevelCount(const Content& content) { return content ? content->TotalLevelCount() : 0; }

    Task<int> TotalAvailableLevelCountAsync(records::LevelContentType type);

    // Other game modes have packs with higher numbers than those of the list. Their levels do not count as levels of
    // the content, and have a name once they were read.
    Task<bool> HasLevelAsync(int levelNumber, CancelToken ct);
    std::string GetKnownLevelName(int levelNumber) const;

    Task<Info> LoadLevelInfoByNumberAsync(int levelNumber, CancelToken ct);  // Returns null if it fails.
    Task<Info> LoadLevelInfoByNameAsync(std::string fullLevelName, CancelToken ct);
    Task<std::string> GetLevelNameByNumberAsync(int levelNumber,
                                                CancelToken ct);  // "": there is none, or it is unknown
    Task<bool> LoadLevelListIfExistsAsync(records::LevelContentType type, CancelToken ct);
    Task<> ProcessLevelPacksAsync(records::LevelContentType type, CancelToken ct);  // Reads the levels from the packs.
    // Returns its document or "".
    Task<std::string> LoadLevelFromPack(std::string packPath, int indexInPack, CancelToken ct);

    // Of files and, where the game's own files have one, of addresses. What cannot be read is empty.
    Task<std::string> ReadTextFile(std::string path, CancelToken ct);
    Task<std::string> ReadByteFile(std::string path, CancelToken ct);
    Task<bool> DoesFileExist(std::string path, CancelToken ct);

    const Content& CurrentLevelContent() const { return m_currentLevelContent; }

    const Info& CurrentLoadedLevel() const { return m_currentLoadedLevel; }

    void SetCurrentLoadedLevel(const Info& info) { m_currentLoadedLevel = info; }

    const std::string& LastLoadedLevelName() const { return m_lastLoadedLevelName; }

    static std::string GetLevelPackName(int packNumber) { return LEVEL_PACK_PREFIX + std::to_string(packNumber); }

    static bool TryParsePackNumber(const std::string& packName, int& number);  // 12 for "LevelPack012.zip"

private:
    Content GetContent(records::LevelContentType type) const;  // It may be null.
    Task<std::map<int, std::string>> GetAllLevelPackNames(Content content);
    Task<> LoadLevelPackZipAsync(int packNumber, Content content, CancelToken ct);
    Task<std::string> FindPackAsync(int packNumber, Content content, CancelToken ct);  // Returns its path or "".
    Task<std::string> FindPackOrErrorAsync(int packNumber, Content content, CancelToken ct);

    Weak<ILevelLoaderHost> m_host;
    Ref<contracts::IOsprinServices> m_osprinServices;
    std::map<records::LevelContentType, Content> m_contents;
    Content m_currentLevelContent;
    Info m_currentLoadedLevel;
    std::string m_lastLoadedLevelName;
    std::map<int, std::string> m_namesBeyondList;  // By the level's number.
};

}  // namespace game::level
