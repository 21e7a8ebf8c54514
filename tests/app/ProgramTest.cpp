// Runs the program that players start.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <filesystem>

#include "engine/files/ScratchFolder.h"
#include "engine/scene/Content.h"

namespace game {
namespace fs = std::filesystem;

// Runs a shell command and returns its exit code with its output. The suffix 2>&1 merges the error
// stream into the text, so messages on either stream can be checked. Reading goes on to EOF before
// pclose, which waits for the process to end. The character stays an int until it is compared,
// because as a char the byte 0xFF could be mistaken for EOF.
static std::pair<int, std::string> OutputOf(const std::string& command) {
    auto* output = popen((command + " 2>&1").c_str(), "r");
    std::string text;
    for (int c; (c = std::fgetc(output)) != EOF;) text += static_cast<char>(c);
    return {WEXITSTATUS(pclose(output)), text};
}

TEST(Program, ItSaysThatALevelDoesNotExistAndEnds) {
    auto [code, text] = OutputOf(Content::BuildFolder() + "/src/plimvale 999");
    EXPECT_NE(code, 0);
    EXPECT_NE(text.find("There is no level 999."), std::string::npos) << text;
}

// In ~/.local/share/plimvale lies the player's progress, which must outlive the game.
TEST(Program, AnInstalledGameHasItsContentBesideThePlayersFolder) {
    // HOME points into this scratch folder, so the run works on a made-up home and not on that of
    // whoever runs the test.
    ScratchFolder home;
    auto local = fs::path(home.Path()) / ".local";
    fs::create_directories(local / "bin");
    fs::create_directories(local / "share/games");
    fs::copy_file(Content::BuildFolder() + "/src/plimvale", local / "bin/plimvale");
    fs::create_directory_symlink(Content::BuildFolder() + "/content", local / "share/games/plimvale");
    auto run = "HOME=" + home.Path() + " " + (local / "bin/plimvale").string();
    // Only the text counts here, not the exit code. The complaint that level 999 provokes in the
    // test above must be missing for level 7.
    EXPECT_EQ(OutputOf(run + " 7 --server ftp://example.com").second.find("There is no level"), std::string::npos);
    EXPECT_FALSE(fs::exists(local / "share/plimvale"));
}

TEST(Program, TheInstalledGameHasNoneOfTheDevelopersTools) {
    ScratchFolder scratch;
    auto source = fs::canonical(Content::BuildFolder() + "/authored").parent_path().string();
    auto build = scratch.Path() + "/build", installed = scratch.Path() + "/installed";
    auto [configured, log] = OutputOf("cd " + source + " && cmake --preset release -B " + build);
    ASSERT_EQ(configured, 0) << log;
    // With no match grep prints 0 but exits with 1, so the text is compared and not the code.
    EXPECT_EQ(OutputOf("grep -c cheats/ " + build + "/compile_commands.json").second, "0\n");
    ASSERT_EQ(OutputOf("cmake --install " + build + " --component content --prefix " + installed).first, 0);
    // Without this check an empty installation would pass the search below as well.
    EXPECT_TRUE(fs::exists(installed + "/share/games/plimvale/ui/popups"));
    // The pattern leaves out the first letter, so it matches both "Cheats" and "cheats".
    EXPECT_EQ(OutputOf("find " + installed + " -name '*heats*'").second, "");
}

}  // namespace game
