// sounds OUT FILE.txt        makes the sounds that the file tells of into the folder OUT
// sounds measure FILE.ogg... says what they are like, for those who cannot listen
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "sounds/Measure.h"
#include "sounds/Script.h"

namespace fs = std::filesystem;
using namespace game::synth;

static void Tell(int count, char** files) {
    std::printf("%-34s %6s %6s %6s %6s %7s %6s %6s %7s %7s %7s\n", "sound", "s", "peak", "loud", "mean", "phone",
                "pitch", "bright", "shrill", "attack", "end");
    for (int i = 0; i < count; ++i) {
        auto m = Measure(ReadFile(files[i]));
        auto path = fs::path(files[i]);
        std::printf("%-34s %6.2f %6.1f %6.1f %6.1f %6.1f %7.0f %6.0f %6.1f%% %4.0f ms %7.4f\n",
                    (path.parent_path().filename() / path.stem()).c_str(), m.seconds, m.peak, m.loudness, m.average,
                    m.phone, m.pitch, m.brightness, 100 * m.shrill, 1000 * m.attack, m.end);
    }
}

static void Make(const fs::path& out, const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error(path + " cannot be read");
    auto all = Render(ReadScript(path, std::string(std::istreambuf_iterator<char>(file), {})));
    fs::remove_all(out);  // what the text no longer names is gone
    fs::create_directories(out);
    for (auto& [name, samples] : all) WriteFile((out / (name + ".ogg")).string(), samples);
}

int main(int argc, char** argv) {
    try {
        if (argc >= 3 && std::string(argv[1]) == "measure") {
            Tell(argc - 2, argv + 2);
        } else if (argc == 3) {
            Make(argv[1], argv[2]);
        } else {
            std::cerr << "sounds OUT FILE.txt, or: sounds measure FILE.ogg...\n";
            return 2;
        }
    } catch (const std::exception& e) {
        std::cerr << "error: " << e.what() << "\n";
        return 1;
    }
}
