#include "levels/Packs.h"

#include <filesystem>

#include "core/level/format/CoreLevelLoader.h"
#include "core/level/format/LevelJson.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/Zip.h"
#include "engine/scene/Content.h"
#include "foundation/records/enums/TutorialTopics.h"
#include "levels/Document.h"

using namespace game;
using level::CoreLevelLoader;
using level::LevelJson;
namespace fs = std::filesystem;

constexpr int LEVELS_PER_PACK = 10;

static void Write(const std::string& path, std::string_view bytes) {
    if (auto written = Files::Write(path, bytes); !written) throw Error(written.message);
}

std::vector<PackSource> FindPacks(const std::string& content, const std::string& row) {
    std::map<int, fs::path> files;
    for (auto& entry : fs::directory_iterator(fs::path(content) / "levels/packs" / row))
        if (!entry.is_directory() && !files.emplace(std::atoi(entry.path().filename().c_str()), entry.path()).second)
            throw Error(entry.path().string() + ": another pack has the same number");

    std::vector<PackSource> packs;
    for (auto& [number, path] : files) {
        if (number != static_cast<int>(packs.size()) + 1)
            throw Error(path.string() + ": the pack before it is missing");
        auto name = path.stem().string();
        packs.push_back({name.substr(name.find('-') + 1), FromJson<std::vector<std::string>>(Files::Read(path).text)});
        if (std::ssize(packs.back().levels) != LEVELS_PER_PACK) throw Error(path.string() + ": a pack has ten levels");
    }
    return packs;
}

namespace {

class Packer {
public:
    Packer(std::string content, const std::string& generated)
        : m_content(std::move(content)), m_names(Document::ReadNames(generated)) {}

    std::string Pack(const PackSource& pack) {
        records::LevelOrder order{.originalLevelPack = pack.name};
        std::vector<Zip::File> files;
        for (auto& level : pack.levels) {
            auto name = NameOf(level);
            order.levels.push_back(name);
            if (std::ranges::count(order.levels, name) > 1) continue;  // A pack holds each file once.
            try {
                Document document(m_names);
                document.Add(m_content + "/levels", level);
                auto read = document.Read();
                files.push_back(
                    {name + ".json", LevelJson::CompressJson(ToJson(*read, /*indented=*/false, JsonForm::Plain))});
                if (auto goals = read->LevelGoalData(); goals && goals->ShowTutorial)
                    m_introductions[name] = ToString(goals->TutorialName);
            } catch (const Error& e) { m_mistakes += "\nlevels/" + level + ".json: " + e.what(); }
        }
        files.push_back({CoreLevelLoader::LEVEL_ORDER_FILE, ToJson(order)});
        return Zip::Pack(files);
    }

    void ThrowMistakes() const {
        if (!m_mistakes.empty()) throw Error(m_mistakes);
    }

    // One line for each level that introduces an element: its number, the tutorial's topic and the level's name.
    std::string Introductions(const records::LevelList& levels) const {
        std::string lines;
        for (int number = 0; auto& name : levels.Levels) {
            ++number;
            if (auto found = m_introductions.find(name); found != m_introductions.end())
                lines += std::to_string(number) + "," + found->second + "," + name + "\n";
        }
        return lines;
    }

    static std::string NameOf(const std::string& level) { return fs::path(level).filename().string(); }

private:
    std::string m_content;
    Document::Names m_names;
    std::string m_mistakes;
    std::map<std::string, std::string> m_introductions;  // The topics by the names of the levels.
};

}  // namespace

void WritePacks(const std::vector<PackSource>& packs, const std::string& content, const std::string& generated) {
    Packer packer(content, generated);
    records::LevelList all;
    std::vector<records::LevelPackPath> paths;
    for (auto& pack : packs) {
        for (auto& level : pack.levels) all.Add(Packer::NameOf(level));
        int number = static_cast<int>(paths.size()) + 1;
        paths.push_back({number, CoreLevelLoader::GetLevelPackName(number) + ".zip"});
        Write(generated + "/LevelPack/" + paths.back().Path, packer.Pack(pack));
    }
    packer.ThrowMistakes();
    Write(generated + "/" + CoreLevelLoader::BUILT_IN_PACKS_FILE, ToJson(paths));
    Write(generated + "/LevelPack/" + CoreLevelLoader::LEVEL_LIST_FILE, ToJson(all));
    Write(generated + "/cheats/LevelMechanicIntroLevels.txt", packer.Introductions(all));
}

struct ExpertLevels {  // The server chooses each day's levels from these numbers.
    std::vector<int> levels;

    void Describe(Fields& f) { f("levels", levels); }
};

// The levels of the expert mode lie beside those of the main road, with numbers far beyond its end. The peak's are
// published for download.
void WriteRows(const std::string& content, const std::string& generated) {
    constexpr int FIRST_EXPERT_PACK = 101;
    Packer packer(content, generated);
    ExpertLevels expert;
    for (int number = FIRST_EXPERT_PACK; auto& pack : FindPacks(content, EXPERT_ROW)) {
        for (std::size_t i = 1; i <= pack.levels.size(); ++i)
            expert.levels.push_back((number - 1) * LEVELS_PER_PACK + static_cast<int>(i));
        Write(generated + "/LevelPack/" + CoreLevelLoader::GetLevelPackName(number++) + ".zip", packer.Pack(pack));
    }
    records::LevelDifficultyGroups groups;
    const std::string published = generated + "/published/";
    int number = 0, level = 0;
    for (auto& pack : FindPacks(content, PEAK_ROW)) {
        for (auto& name : pack.levels) {
            groups.AddLevelToGroup(level % LEVELS_PER_ROUND + 1, Packer::NameOf(name), level + 1);
            ++level;
        }
        Write(published + "NPLevelPack" + std::to_string(++number) + ".zip", packer.Pack(pack));
    }
    packer.ThrowMistakes();
    Write(generated + "/backend/ExpertLevels.json", ToJson(expert));
    Write(published + "NPLevelGroups.json", ToJson(groups));
    Write(published + "NPLevelPackMeta.json", ToJson(records::LevelsMetaFile{.ID = "peak", .tag = "shipped"}));
}

int NumberOfDraft(const std::string& level, int pack) {
    int place = LEVELS_PER_PACK / 2;
    for (auto& entry : fs::directory_iterator(fs::path(Content::Folders().front()) / "levels/packs")) {
        if (entry.is_directory()) continue;
        auto levels = FromJson<std::vector<std::string>>(Files::Read(entry.path()).text);
        auto found = std::ranges::find(levels, level);
        if (found == levels.end()) continue;
        pack = std::atoi(entry.path().filename().c_str());
        place = static_cast<int>(found - levels.begin()) + 1;
    }
    return (pack - 1) * LEVELS_PER_PACK + place;
}

void UseDraft(const std::string& level, int number, const std::string& scratch) {
    auto folders = Content::Folders();
    Write(scratch + "/core/Templates.json", Content::Read("core/Templates.json").value());
    PackSource pack{"Drafts", std::vector(LEVELS_PER_PACK, level)};
    WritePacks(std::vector((number - 1) / LEVELS_PER_PACK + 1, pack), folders.front(), scratch);
    folders.insert(folders.begin(), scratch);
    Content::SetFolders(folders);
}
