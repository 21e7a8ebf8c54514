// atlas OUT/NAME CONTENT FILE...    draws the SVGs and filled templates among the files, which lie below CONTENT, into
// the atlas NAME. All mistakes are told together, each with file and line.
#include <iostream>

#include "Files.h"
#include "Pages.h"

namespace fs = std::filesystem;
using namespace game::art;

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
            for (auto& drawing : ReadDrawings(argv[2], argv[i]))
                guarded([&] { std::ranges::move(Render(drawing), std::back_inserter(pictures)); });
        });
    for (auto& picture : pictures)
        guarded([&] {
            auto table = fs::path(argv[2]) / (picture.name + ".json");
            if (fs::exists(table))
                throw game::Error(table.string() + ": hides the sprite of that name; call the table something else");
        });
    fs::path out = argv[1];
    if (!mistakes)
        guarded([&] { WriteAtlas(out.parent_path().string(), out.filename().string(), std::move(pictures)); });
    return mistakes ? 1 : 0;
}
