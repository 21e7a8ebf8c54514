// sounds OUT FILE.txt                   Makes the sounds of a script in the folder OUT.
// sounds tree OUT SCRIPTS FILE.txt...   Compiles the files of the audio tree. SCRIPTS is the folder content/sounds.
// sounds measure FILE.ogg...            Prints what the sounds are like, for those who cannot listen.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "sounds/Measure.h"
#include "sounds/Script.h"
#include "sounds/Tree.h"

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

static std::string ReadText(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error(path + " cannot be read");
    return {std::istreambuf_iterator<char>(file), {}};
}

static void AddScript(ClipCatalog& clips, const fs::path& path) {
    auto script = ReadScript(path, ReadText(path));
    auto folder = path.stem().string() + "/";
    for (auto& song : script.songs) clips[folder + song.name] = {folder + song.name};
    for (auto& sound : script.sounds)
        for (int take = 1; take <= sound.takes; ++take)
            clips[folder + sound.name].push_back(folder + sound.name + (sound.takes > 1 ? std::to_string(take) : ""));
}

// Lists the sounds of the scripts, and the recorded ones in the folders beside them.
static ClipCatalog ListClips(const fs::path& folder) {
    ClipCatalog clips;
    for (auto& entry : fs::recursive_directory_iterator(folder)) {
        auto extension = entry.path().extension();
        auto name = entry.path().lexically_relative(folder).replace_extension();
        if (extension == ".txt" && !name.has_parent_path()) AddScript(clips, entry.path());
        if (extension == ".ogg" || extension == ".flac" || extension == ".wav") clips[name] = {name};
    }
    return clips;
}

static void MakeTree(const fs::path& out, const fs::path& scripts, std::span<char*> paths) {
    std::vector<TreeFile> files;
    for (auto* path : paths) files.push_back({path, ReadText(path)});
    auto assets = CompileTree(files, ListClips(scripts));
    fs::remove_all(out);
    fs::create_directories(out);
    for (auto& [name, asset] : assets)
        if (!(std::ofstream(out / (name + ".json")) << asset.Write() << std::flush))
            throw std::runtime_error(name + " cannot be written");
}

static void Make(const fs::path& out, const std::string& path) {
    auto all = Render(ReadScript(path, ReadText(path)));
    fs::remove_all(out);  // Sounds that the script no longer names must go.
    fs::create_directories(out);
    for (auto& [name, samples] : all) WriteFile((out / (name + ".ogg")).string(), samples);
}

int main(int argc, char** argv) {
    try {
        if (argc >= 3 && std::string(argv[1]) == "measure") {
            Tell(argc - 2, argv + 2);
        } else if (argc >= 5 && std::string(argv[1]) == "tree") {
            MakeTree(argv[2], argv[3], {argv + 4, argv + argc});
        } else if (argc == 3) {
            Make(argv[1], argv[2]);
        } else {
            std::cerr << "Usage: sounds OUT FILE.txt | tree OUT SCRIPTS FILE.txt... | measure FILE.ogg...\n";
            return 2;
        }
    } catch (const std::exception& e) {
        std::cerr << "error: " << e.what() << "\n";
        return 1;
    }
}
