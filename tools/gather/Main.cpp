// Makes the tables of texts, level elements and bundles:   gather CONTENT GENERATED
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "gather/Gather.h"

using namespace game;
namespace fs = std::filesystem;

static gather::Documents ReadAuthored(const fs::path& content) {
    gather::Documents documents;
    for (auto& entry : fs::recursive_directory_iterator(content)) {
        if (entry.path().extension() != ".json") continue;
        auto name = entry.path().lexically_relative(content).replace_extension().string();
        if (!gather::IsTextFile(name) && !name.ends_with(".element") && !name.ends_with(".base") &&
            !name.ends_with(".tutorial") && !name.ends_with("/Bundle"))
            continue;
        std::stringstream text;
        text << std::ifstream(entry.path()).rdbuf();
        try {
            documents[name] = Json::Parse(text.str());
        } catch (const JsonError& e) { throw Error(name + ".json: " + e.what()); }
    }
    return documents;
}

int main(int argc, char** argv) {
    try {
        if (argc != 3) throw Error("gather CONTENT GENERATED");
        auto authored = ReadAuthored(argv[1]);
        auto made = gather::Texts(authored);
        made.merge(gather::Bundles(authored));
        made.merge(gather::Elements(authored));
        made.merge(gather::Tutorials(authored));

        fs::path generated = argv[2];
        fs::remove_all(generated / "core/flyers");  // The flyer of a goal that is gone must not be found any more.
        for (auto& [name, json] : made) {
            auto path = generated / (name + ".json");
            fs::create_directories(path.parent_path());
            if (!(std::ofstream(path) << json.Write(/*indented=*/true)).flush())
                throw Error(path.string() + " cannot be written");
        }
        return 0;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "gather: %s\n", e.what());
        return 1;
    }
}
