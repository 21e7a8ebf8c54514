#include "core/level/format/CoreLevelLoader.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "engine/scene/Content.h"
#include "framework/data/PathUtils.h"
#include "framework/data/SaveFiles.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/services/LevelTagEncoder.h"

namespace game::level {

using data::FileUtils;
using parameters::ProjectConstants;
using records::LevelContentType;

constexpr int LEVELS_IN_PACK = ProjectConstants::LEVEL_COUNT_IN_PACK;

static int PackOf(int levelNumber) { return (levelNumber - 1) / LEVELS_IN_PACK + 1; }

static std::string PaddedPackName(int packNumber) {
    return fmt::format("{}{:03}.zip", CoreLevelLoader::LEVEL_PACK_PREFIX, packNumber);
}

CoreLevelLoader::CoreLevelLoader(Ref<ILevelLoaderHost> host, Ref<contracts::IOsprinServices> osprinServices)
    : m_host(host), m_osprinServices(osprinServices) {
    m_currentLevelContent = m_contents[LevelContentType::None] =
        New<records::LevelContent>(LevelContentType::None, std::string());
}

bool CoreLevelLoader::TryParsePackNumber(const std::string& packName, int& number) {
    return services::LevelTagEncoder::TryParseNumberFromLevelPackName(packName, LEVEL_PACK_PREFIX, number);
}

// --- which content there is

CoreLevelLoader::Content CoreLevelLoader::GetContent(LevelContentType type) const {
    auto found = m_contents.find(type);
    return found == m_contents.end() ? nullptr : found->second;
}

bool CoreLevelLoader::SetCurrentContent(LevelContentType type) {
    auto content = GetContent(type);
    if (content) m_currentLevelContent = content;
    return static_cast<bool>(content);
}

std::string CoreLevelLoader::BuiltInContentPath() {
    for (auto& folder : game::Content::Folders())
        if (auto packs = folder + "/" + LEVEL_PACK_PREFIX; Files::Exists(packs + "/" + LEVEL_LIST_FILE)) return packs;
    return "";
}

int CoreLevelLoader::TotalLevelCount(LevelContentType type) const { return GetTotalLevelCount(GetContent(type)); }

Task<> CoreLevelLoader::AddNewContentPathAsync(LevelContentType type, std::string contentPath, CancelToken ct,
                                               bool setAsDefault) {
    auto replaced = GetContent(type);
    auto content = m_contents[type] = New<records::LevelContent>(type, contentPath);
    bool noneBefore = m_currentLevelContent->ContentType() == LevelContentType::None;
    if (setAsDefault || noneBefore || m_currentLevelContent == replaced) m_currentLevelContent = content;
    if (co_await LoadLevelListIfExistsAsync(type, ct)) co_return;
    if (m_currentLevelContent == content) co_await ProcessLevelPacksAsync(type, ct);
}

Task<bool> CoreLevelLoader::LoadLevelListIfExistsAsync(LevelContentType type, CancelToken ct) {
    auto content = GetContent(type);
    if (!content) co_return false;
    auto path = data::PathUtils::Combine(content->ContentPath(), LEVEL_LIST_FILE);
    if (!co_await DoesFileExist(path, ct)) co_return false;
    if (!content->TryParseLevelListFromJson(co_await ReadTextFile(path, ct))) {
        LogError("Failed to load level list from " + path);
        co_return false;
    }
    auto names = content->LevelList.Levels;
    for (int index = 0; auto& name : names) content->AddLevel(index++, name);
    co_return true;
}

// A catalogue is marked while its packs are gone through: loads wait for names that it may still learn.
struct Processing {
    Ref<records::LevelContent> content;

    explicit Processing(const Ref<records::LevelContent>& c) : content(c) { content->ProcessingAssets = true; }

    Processing(const Processing&) = delete;

    ~Processing() { content->ProcessingAssets = false; }
};

Task<> CoreLevelLoader::ProcessLevelPacksAsync(LevelContentType type, CancelToken ct) {
    auto content = GetContent(type);
    if (!content) co_return;
    if (content->ProcessingAssets) {
        co_await NextFrame(ct);
        co_return;
    }
    Processing mark(content);
    auto metaFile = data::PathUtils::Combine(content->ContentPath(), LEVEL_PACK_META_FILE);
    if (co_await DoesFileExist(metaFile, ct)) content->SetMetaData(co_await ReadTextFile(metaFile, ct));
    auto packs = co_await GetAllLevelPackNames(content);
    if (!packs.empty()) content->IncreaseLevelCount(packs.rbegin()->first * LEVELS_IN_PACK);
    for (auto& [number, path] : packs) content->SetLevelPackPath(number, path);
}

static std::map<int, std::string> PacksInFolder(const std::string& folder) {
    std::map<int, std::string> packs;
    for (auto& file : Files::List(folder).files) {
        int number;
        if (!file.name.starts_with(CoreLevelLoader::LEVEL_PACK_PREFIX) || !file.name.ends_with(".zip") ||
            !CoreLevelLoader::TryParsePackNumber(file.name, number))
            continue;
        if (number < 1 || number > ProjectConstants::MAX_LEVEL_PACKS) continue;
        bool isPlain = file.name == CoreLevelLoader::GetLevelPackName(number) + ".zip";
        auto& path = packs[number];
        // The plain name wins over one like LevelPack007.zip.
        if (path.empty() || isPlain) path = data::PathUtils::Combine(folder, file.name);
    }
    return packs;
}

static std::map<int, std::string> BuiltInPacks(const std::string& folder) {
    std::map<int, std::string> packs;
    auto text = game::Content::Read(CoreLevelLoader::BUILT_IN_PACKS_FILE);
    if (!text) {
        LogError("Could not find built in level packs text asset");
        return packs;
    }
    try {
        for (auto& pack : FromJson<std::vector<records::LevelPackPath>>(*text))
            packs[pack.LevelPackNumber] = data::PathUtils::Combine(folder, pack.Path);
    } catch (const Error& e) { LogError(std::string("Could not load built in level pack paths ") + e.what()); }
    return packs;
}

Task<std::map<int, std::string>> CoreLevelLoader::GetAllLevelPackNames(Content content) {
    if (content->ContentType() == LevelContentType::BuiltIn) co_return BuiltInPacks(content->ContentPath());
    if (content->ContentType() == LevelContentType::OsprinAssets) co_return PacksInFolder(content->ContentPath());
    co_return std::map<int, std::string>();
}

Task<int> CoreLevelLoader::TotalAvailableLevelCountAsync(LevelContentType type) {
    if (type == LevelContentType::BuiltIn) co_return TotalLevelCount(type);
    if (type != LevelContentType::OsprinAssets || !m_osprinServices) co_return 0;
    auto published = co_await m_osprinServices->OsprinAssets()->LoadMetaDataAsync();
    int packs = 0;
    if (published)
        for (auto& [name, info] : *published) {
            int number;
            if (name.starts_with(LEVEL_PACK_PREFIX) && name.ends_with("zip") && TryParsePackNumber(name, number))
                packs = std::max(packs, number);
        }
    co_return packs* LEVELS_IN_PACK;
}

// --- loading a level

Task<CoreLevelLoader::Info> CoreLevelLoader::LoadLevelInfoByNumberAsync(int levelNumber, CancelToken ct) {
    if (levelNumber < 1) co_return nullptr;
    auto mustWait = [&] {
        auto host = m_host.Lock();
        return (m_currentLevelContent->ProcessingAssets && !m_currentLevelContent->HasLevelByNumber(levelNumber)) ||
               (host && host->IsDownloadingLevels());
    };
    while (mustWait()) co_await NextFrame(ct);

    auto name = co_await GetLevelNameByNumberAsync(levelNumber, ct);
    if (m_currentLoadedLevel && m_currentLoadedLevel->LevelData && m_currentLoadedLevel->Equals(levelNumber, name))
        co_return m_currentLoadedLevel;
    auto content = m_currentLevelContent;
    auto path = co_await FindPackOrErrorAsync(PackOf(levelNumber), content, ct);
    if (path.empty()) co_return nullptr;

    auto info = New<contracts::LoadedLevelInfo>();
    info->SetLevelNumber(levelNumber);
    info->LevelJson = co_await LoadLevelFromPack(path, (levelNumber - 1) % LEVELS_IN_PACK, ct);
    if (levelNumber > GetTotalLevelCount(content)) name = m_namesBeyondList[levelNumber] = m_lastLoadedLevelName;
    info->LevelName = name;
    if (auto host = m_host.Lock()) info->LevelTag = host->GetLevelTag(GetLevelPackName(PackOf(levelNumber)));
    info->LevelContentType = content->ContentType();
    m_currentLoadedLevel = info;
    co_return info;
}

Task<CoreLevelLoader::Info> CoreLevelLoader::LoadLevelInfoByNameAsync(std::string fullLevelName, CancelToken ct) {
    auto parts = Split(fullLevelName, '/');  // They are the pack and the level's own name.
    std::string name(parts.size() > 1 ? parts[1] : parts[0]);
    co_return co_await LoadLevelInfoByNumberAsync(m_currentLevelContent->GetLevelIndex(name) + 1, ct);
}

Task<std::string> CoreLevelLoader::GetLevelNameByNumberAsync(int levelNumber, CancelToken ct) {
    auto content = m_currentLevelContent;
    if (levelNumber < 1 || levelNumber > TotalLevelCount(LevelContentType::BuiltIn))
        co_return GetKnownLevelName(levelNumber);
    if (!content->HasLevelByNumber(levelNumber)) co_await LoadLevelPackZipAsync(PackOf(levelNumber), content, ct);
    co_return content->GetLevelNameByNumber(levelNumber);
}

std::string CoreLevelLoader::GetKnownLevelName(int levelNumber) const {
    auto beyond = m_namesBeyondList.find(levelNumber);
    return beyond == m_namesBeyondList.end() ? m_currentLevelContent->GetLevelNameByNumber(levelNumber)
                                             : beyond->second;
}

Task<bool> CoreLevelLoader::HasLevelAsync(int levelNumber, CancelToken ct) {
    if (levelNumber <= GetTotalLevelCount(m_currentLevelContent)) co_return levelNumber >= 1;
    co_return !(co_await FindPackAsync(PackOf(levelNumber), m_currentLevelContent, ct)).empty();
}

Task<std::string> CoreLevelLoader::FindPackOrErrorAsync(int packNumber, Content content, CancelToken ct) {
    auto path = co_await FindPackAsync(packNumber, content, ct);
    if (path.empty())
        LogError("Level pack not found at path " +
                 data::PathUtils::Combine(content->ContentPath(), PaddedPackName(packNumber)));
    co_return path;
}

Task<std::string> CoreLevelLoader::FindPackAsync(int packNumber, Content content, CancelToken ct) {
    auto plain = data::PathUtils::Combine(content->ContentPath(), GetLevelPackName(packNumber) + ".zip");
    if (co_await DoesFileExist(plain, ct)) co_return plain;
    auto padded = data::PathUtils::Combine(content->ContentPath(), PaddedPackName(packNumber));
    co_return co_await DoesFileExist(padded, ct) ? padded : "";
}

// --- in a pack

static Task<Ref<Zip>> OpenPack(std::string path, CancelToken ct) {  // Returns null if it is unreadable.
    try {
        co_return co_await FileUtils::LoadZipFile(game::Content::Opened(path), ct);
    } catch (const CancelledError&) { throw; } catch (const Error& e) {
        LogError(e.what());
        co_return nullptr;
    }
}

Task<> CoreLevelLoader::LoadLevelPackZipAsync(int packNumber, Content content, CancelToken ct) {
    auto path = content->GetLevelPackPath(packNumber);
    if (path == content->ContentPath()) path = co_await FindPackOrErrorAsync(packNumber, content, ct);
    if (path.empty()) co_return;
    auto pack = co_await OpenPack(path, ct);
    if (!pack) co_return;
    auto order = FileUtils::ReadFromZipFile<records::LevelOrder>(*pack, LEVEL_ORDER_FILE);
    for (int index = (packNumber - 1) * LEVELS_IN_PACK; auto& name : order.levels) content->AddLevel(index++, name);
}

Task<std::string> CoreLevelLoader::LoadLevelFromPack(std::string packPath, int indexInPack, CancelToken ct) {
    auto pack = co_await OpenPack(packPath, ct);
    if (!pack) co_return "";
    auto order = FileUtils::ReadFromZipFile<records::LevelOrder>(*pack, LEVEL_ORDER_FILE);
    if (indexInPack < 0 || indexInPack >= static_cast<int>(order.levels.size())) {
        LogError(packPath + ": " + LEVEL_ORDER_FILE + " names no level " + std::to_string(indexInPack + 1));
        co_return "";
    }
    m_lastLoadedLevelName = order.levels[static_cast<std::size_t>(indexInPack)];
    if (auto host = m_host.Lock()) host->OnLevelRead(order.originalLevelPack + "/" + m_lastLoadedLevelName);
    auto text = FileUtils::ConvertFromUtf8(pack->Read(m_lastLoadedLevelName + ".json").value_or(""));
    auto start = std::min(text.find('{'), text.size());
    if (start == text.size()) LogError(packPath + ": there is no level in " + m_lastLoadedLevelName + ".json");
    co_return text.substr(start);
}

// --- files

Task<std::string> CoreLevelLoader::ReadByteFile(std::string path, CancelToken ct) {
    if (!FileUtils::UseWebRequest(path) && !Files::Exists(path)) co_return "";
    auto bytes = co_await FileUtils::ReadByteFile(path, ct);
    co_return bytes.value_or("");
}

Task<std::string> CoreLevelLoader::ReadTextFile(std::string path, CancelToken ct) {
    co_return FileUtils::ConvertFromUtf8(co_await ReadByteFile(path, ct));
}

Task<bool> CoreLevelLoader::DoesFileExist(std::string path, CancelToken ct) {
    if (!FileUtils::UseWebRequest(path)) co_return Files::Exists(path);
    co_return (co_await FileUtils::LoadFileWithWebRequest(path, ct)).has_value();
}

}  // namespace game::level
