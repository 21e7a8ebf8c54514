// The game in a window. Run it with --help for its options.
#include <charconv>
#include <cstdio>
#include <filesystem>

#include "app/root/Application.h"
#include "core/level/format/CoreLevelLoader.h"
#include "engine/app/App.h"
#include "engine/app/CommandLine.h"
#include "engine/app/Links.h"
#include "engine/app/WarmUp.h"
#include "engine/app/Window.h"
#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "engine/files/FolderLock.h"
#include "engine/files/ScratchFolder.h"
#include "engine/net/Transport.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/Scene.h"
#include "framework/data/BuildSettings.h"
#include "server/errors/UnhandledUnobservedExceptionLogging.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/parameters/BuildConfig.h"

using namespace game;

namespace {

// What the command line fills in. Play takes an empty string as an option that was not given.
struct Options {
    std::string start, dataFolder, server, link;
    bool fullscreen = false;
};

// Returns 0 for a word that is not a level number.
int LevelNumber(const std::string& word) {
    int level = 0;
    auto end = word.data() + word.size();
    // The number must reach to the end of the word: "12" gives 12, while "12a" stops early and
    // gives 0. "-3" is raised to 0, and a number too large for an int leaves level at 0.
    return std::from_chars(word.data(), end, level).ptr == end ? std::max(level, 0) : 0;
}

bool HasLevel(int number) {
    using level::CoreLevelLoader;
    // Looks for the pack that the number falls into, without opening it.
    auto pack = CoreLevelLoader::GetLevelPackName(bases::GetLevelPackNumberFromLevelNumber(number));
    return number > 0 && !Content::Find(CoreLevelLoader::LEVEL_PACK_PREFIX + "/" + pack + ".zip").empty();
}

// Returns the message for the player, or an empty string if the word will do. A positive number is
// judged as a level alone and never tried as a scene. The name is checked before it becomes part
// of a path.
std::string CheckStart(const std::string& word) {
    if (int number = LevelNumber(word); number > 0) return HasLevel(number) ? "" : "There is no level " + word + ".";
    if (Files::IsPlainName(word) && !Content::Find("scenes/" + word + ".json").empty()) return "";
    return word + " is neither a level number nor a scene";
}

std::string CheckServer(const std::string& url) {
    return Transport::Accepts(url) ? "" : "A server needs an https address, or an http address on this machine.";
}

void Play(const Options& options) {
    // Declared first and so destroyed last, after the game, the app and the lock. A start word
    // wins over a data folder, which is then not used.
    std::optional<ScratchFolder> scratch;
    if (!options.start.empty())
        scratch.emplace();
    else if (!options.dataFolder.empty())
        Files::SetRoot(std::filesystem::absolute(options.dataFolder));
    // Taken once the root is settled, so that it covers the folder in use, and held until Play
    // returns.
    FolderLock lock(Files::UserFolder());

    if (Content::BuildFolder().empty()) Content::KeepOpen();
    WarmUp();
    App app({.window = true, .fullscreen = options.fullscreen});
    Window::SetIcon(*Assets::Get<Sprite>("art/splash/icon")->Cut());
    // Comes before the game is built, so the link is already there when the game starts.
    if (!options.link.empty()) Links::Activate(options.link);
    // The services are started here for a level or scene opened directly, but not when Play below
    // begins the game.
    root::Application game({.startsServices = !options.start.empty(), .serverUrl = options.server});
    if (options.start.empty()) {
        game.Play();
    } else if (int level = LevelNumber(options.start); level > 0) {
        game.PlayLevel(level);
    } else {
        // CheckStart has let the word through, so one that is no level number names a scene that
        // was found.
        Scenes::Load(options.start);
    }
    app.Run();
}

}  // namespace

int main(int argc, char** argv) {
    errors::UnhandledUnobservedExceptionLogging::Initialize();
    // The command line gets pointers to these fields and Read writes through them, so the options
    // have to outlive it.
    Options options;
    CommandLine line("plimvale", "Plimvale, a puzzle game of bubbles and birds.");
    line.Add("start", &options.start, "A level or a scene to try. Your saved game is not touched.",
             {.check = CheckStart, .shownAs = "LEVEL|SCENE"});
    line.Add("--data-dir", &options.dataFolder, "Keep the saved game in this folder.", {.shownAs = "FOLDER"});
    line.Add("--server", &options.server, "Use this server, such as one that tools/server runs.",
             {.check = CheckServer, .shownAs = "URL"});
    line.Add("--link", &options.link, "Open the game with this link.", {.shownAs = "[URL]", .isValueOptional = true});
    line.Add("--fullscreen", &options.fullscreen, "Fill the screen.");
    if (ComponentClass::Find("OpenCheats"))  // The installed game has no such tools.
        line.Add("--cheats", &parameters::BuildConfig::Cheats, "Add the developers' menu and the log console.");
    line.SetVersion([] { return "Plimvale " + data::BuildSettings::Current().version; });
    // A value here means that the program should end at once, with that value as its exit code.
    if (auto end = line.Read(argc, argv)) return *end;
    try {
        Play(options);
        return 0;
    } catch (const std::exception& e) {
        // By now Play's locals are gone, the app and the folder's lock among them. The message
        // goes to the terminal and to a window, as a player may have started the game without a
        // terminal.
        std::fprintf(stderr, "plimvale: %s\n", e.what());
        Window::ShowError(e.what());
        return 1;
    }
}
