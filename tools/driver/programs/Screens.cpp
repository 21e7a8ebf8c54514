// tools/screens pictures every popup in several languages, to find texts that do not fit.
#include <filesystem>
#include <iostream>

#include "devtools/cheats/localisation/LocalizationScreenshots.h"
#include "driver/ContactSheet.h"
#include "driver/Driver.h"
#include "engine/app/CommandLine.h"
#include "engine/files/Files.h"
#include "engine/scene/Content.h"
#include "framework/ui/localisation/Localizer.h"

using namespace game;
using namespace game::driver;

namespace {

struct Settings {
    std::string folder, languages = "de-DE,ru-RU,ja-JP";
    std::vector<std::string> popups;
    std::pair<int, int> size{540, 960};
    int level = 60;
};

constexpr double PATIENCE = 3600;  // Seconds of the game's time for all pictures.

int TakePictures(const Settings& settings) {
    Driver game({.size = {static_cast<float>(settings.size.first), static_cast<float>(settings.size.second)},
                 .mixesSound = false,
                 .events = "all"});
    game.Begin({.level = settings.level, .items = {{"HardCoin", 500}}, .atHome = true});
    game.GoHome();
    std::vector<std::string> locales;
    for (auto language : Split(settings.languages, ',')) locales.emplace_back(language);
    if (settings.languages == "all") locales = ui::Localizer::Instance()->Locales();
    auto pictures = devtools::PictureScreens(settings.folder, locales, settings.popups);
    game.WaitUntil("all pictures are taken", [&] { return pictures.IsDone(); }, PATIENCE);
    std::cout << pictures.Result() << " pictures are in " << settings.folder << ".\n";
    auto findings = game.TakeFindings();
    for (auto& finding : findings) std::cout << finding << "\n";
    WriteContactSheets(settings.folder);
    return 0;
}

std::string CheckPopup(const std::string& name) {
    for (auto& file : Content::List(".json"))
        if (std::filesystem::path(file).filename() == name) return "";
    return "There is no popup " + name + ".";
}

}  // namespace

int main(int argc, char** argv) {
    Settings settings;
    CommandLine line("tools/screens", "Pictures every popup in several languages, and lays them side by side.");
    line.Add("folder", &settings.folder, "Where the pictures go.", {.shownAs = "FOLDER", .isRequired = true});
    line.Add("--languages", &settings.languages, "Such as de-DE,ja-JP, or all.");
    line.Add("--popups", &settings.popups, "The names of some popups, such as ShopPopup.", {.check = CheckPopup});
    line.Add("--size", &settings.size, "The screen in pixels.");
    line.Add("--level", &settings.level, "The player's level.", {.check = CommandLine::Within(2, 119)});
    if (auto end = line.Read(argc, argv)) return *end;
    settings.folder = std::filesystem::absolute(settings.folder);
    try {
        return TakePictures(settings);
    } catch (const std::exception& e) {
        std::cerr << "tools/screens: " << e.what() << "\n";
        return 1;
    }
}
