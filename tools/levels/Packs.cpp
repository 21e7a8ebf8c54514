#include "levels/Packs.h"

#include <filesystem>

#include "core/level/format/CoreLevelLoader.h"
#include "core/level/format/LevelJson.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/Zip.h"
#include "engine/scene/Content.h"
#include "levels/Document.h"

using namespace game;
using level::CoreLevelLoader;
using level::LevelJson;
namespace fs = std::filesystem;

constexpr std::size_t LEVELS_PER_PACK = 10;

static void Write(const std::string& path, std::string_view bytes) {
    if (auto written = Files::Write(path, bytes); !written) throw Error(written.message);
}

std::vector<PackSource> FindPacks(const std::string& content) {
    std::map<int, fs::path> files;
    for (auto& entry : fs::directory_iterator(content + "/levels/packs"))
        if (!files.emplace(std::atoi(entry.path().filename().c_str()), entry.path()).second)
            throw Error(entry.path().string() + ": another pack has the same number");

    std::vector<PackSource> packs;
    for (auto& [number, path] : files) {
        if (number != static_cast<int>(packs.size()) + 1)
            throw Error(path.string() + ": the pack before it is missing");
        auto name = path.stem().string();
        packs.push_back({name.substr(name.find('-') + 1), FromJson<std::vector<std::string>>(Files::Read(path).text)});
        if (packs.back().levels.size() != LEVELS_PER_PACK) throw Error(path.string() + ": a pack has ten levels");
    }
    return packs;
}

void WritePacks(const std::vector<PackSource>& packs, const std::string& content, const std::string& generated) {
    auto names = Document::ReadNames(generated);
    records::LevelList all;
    std::vector<records::LevelPackPath> paths;
    std::string mistakes;
    for (auto& pack : packs) {
        records::LevelOrder order{.originalLevelPack = pack.name};
        std::vector<Zip::File> files;
        for (auto& level : pack.levels) {
            auto name = fs::path(level).filename().string();
            order.levels.push_back(name);
            all.Add(name);
            if (std::ranges::count(order.levels, name) > 1) continue;  // A pack holds each file once.
            try {
                Document document(names);
                document.Add(content + "/levels", level);
                files.push_back({name + ".json", LevelJson::CompressJson(
                                                     ToJson(*document.Read(), /*indented=*/false, JsonForm::Plain))});
            } catch (const Error& e) { mistakes += "\nlevels/" + level + ".json: " + e.what(); }
        }
        if (!mistakes.empty()) continue;
        files.push_back({CoreLevelLoader::LEVEL_ORDER_FILE, ToJson(order)});
        int number = static_cast<int>(paths.size()) + 1;
        paths.push_back({number, CoreLevelLoader::GetLevelPackName(number) + ".zip"});
        Write(generated + "/LevelPack/" + paths.back().Path, Zip::Pack(files));
    }
    if (!mistakes.empty()) throw Error(mistakes);
    Write(generated + "/" + CoreLevelLoader::BUILT_IN_PACKS_FILE, ToJson(paths));
    Write(generated + "/LevelPack/" + CoreLevelLoader::LEVEL_LIST_FILE, ToJson(all));
}

void UseDraft(const std::string& level, const std::string& scratch) {
    auto folders = Content::Folders();
    Write(scratch + "/core/Templates.json", Content::Read("core/Templates.json").value());
    PackSource pack{"Drafts", std::vector(LEVELS_PER_PACK, level)};
    WritePacks(std::vector(DRAFT_LEVEL / LEVELS_PER_PACK + 1, pack), folders.front(), scratch);
    folders.insert(folders.begin(), scratch);
    Content::SetFolders(folders);
}
