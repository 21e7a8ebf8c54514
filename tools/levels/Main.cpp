// Packs the levels of content/levels as the game reads them:   levels OUT CONTENT PACK...
// Each pack is a folder there, with its levels and their order in levels.json.
#include <cstdio>

#include "core/level/format/CoreLevelLoader.h"
#include "core/level/format/LevelJson.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/Zip.h"
#include "levels/Document.h"

using namespace game;
using level::CoreLevelLoader;
using level::LevelJson;

static void Write(const std::string& path, std::string_view bytes) {
    if (auto written = Files::Write(path, bytes); !written) throw Error(written.message);
}

static int Pack(const std::string& out, const std::string& content, const std::vector<std::string>& packs) {
    auto names = Document::ReadNames(content);
    records::LevelList all;
    std::vector<records::LevelPackPath> paths;
    int mistakes = 0;
    for (auto& pack : packs) {
        auto folder = content + "/levels/" + pack;
        auto order = FromJson<records::LevelOrder>(Files::Read(folder + "/" + CoreLevelLoader::LEVEL_ORDER_FILE).text);
        std::vector<Zip::File> files{{CoreLevelLoader::LEVEL_ORDER_FILE, ToJson(order)}};
        for (auto& name : order.levels) {
            try {
                Document document(names);
                document.Add(folder, name);
                files.push_back(
                    {name + ".json", LevelJson::CompressJson(ToJson(*document.Read(), false, JsonForm::Plain))});
            } catch (const Error& e) {
                std::fprintf(stderr, "%s/%s.json: %s\n", folder.c_str(), name.c_str(), e.what());
                ++mistakes;
            }
            all.Add(name);
        }
        int number = static_cast<int>(paths.size()) + 1;
        paths.push_back({number, CoreLevelLoader::GetLevelPackName(number) + ".zip"});
        Write(out + "/LevelPack/" + paths.back().Path, Zip::Pack(files));
    }
    Write(out + "/LevelPack/" + CoreLevelLoader::LEVEL_LIST_FILE, ToJson(all));
    Write(out + "/" + CoreLevelLoader::BUILT_IN_PACKS_FILE, ToJson(paths));
    return mistakes;
}

int main(int argc, char** argv) {
    try {
        if (argc < 4) throw Error("levels OUT CONTENT PACK...");
        return Pack(argv[1], argv[2], {argv + 3, argv + argc}) > 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "levels: %s\n", e.what());
        return 1;
    }
}
