// atlas OUT/NAME CONTENT FILE...    draws the SVGs and filled templates among the files, which lie below CONTENT, into
// the atlas NAME. All mistakes are told together, each with file and line.
#include <filesystem>
#include <fstream>
#include <iostream>

#include "Drawing.h"
#include "Pages.h"
#include "engine/core/Log.h"

namespace fs = std::filesystem;
using namespace game::art;

static std::string Read(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw game::Error(path.string() + ": cannot be read");
    return {std::istreambuf_iterator<char>(file), {}};
}

static std::vector<Drawing> Drawings(const fs::path& content, const fs::path& file) {
    auto name = file.lexically_relative(content).generic_string();
    if (name.ends_with(".svg")) return {{name.substr(0, name.size() - 4), file.string(), Read(file)}};
    if (!name.ends_with(".svg.in")) return {};  // a table
    Drawing form{name.substr(0, name.size() - 7), file.string(), Read(file)};
    return FillTemplate(form, Read(file.parent_path() / TableOf(form)));
}

int main(int argc, char** argv) {
    if (argc < 4) {
        std::cerr << "atlas OUT/NAME CONTENT FILE...\n";
        return 2;
    }
    int mistakes = 0;
    auto guarded = [&](auto&& run) {
        try {
            run();
        } catch (const std::exception& e) {
            std::cerr << "error: " << e.what() << "\n";
            ++mistakes;
        }
    };
    std::vector<Picture> pictures;
    for (int i = 3; i < argc; ++i)
        guarded([&] {
            for (auto& drawing : Drawings(argv[2], argv[i]))
                guarded([&] { std::ranges::move(Render(drawing), std::back_inserter(pictures)); });
        });
    fs::path out = argv[1];
    if (!mistakes)
        guarded([&] { WriteAtlas(out.parent_path().string(), out.filename().string(), std::move(pictures)); });
    return mistakes ? 1 : 0;
}
