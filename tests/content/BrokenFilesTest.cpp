// Files of the game, cut, emptied or replaced: each is named in the log, and the game goes on.
#include <filesystem>
#include <fstream>

#include "Support.h"
#include "audio/Core.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "engine/scene/Layers.h"
#include "engine/text/Font.h"
#include "framework/data/BuildSettings.h"

namespace game {
namespace {

class BrokenFilesTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_before = Content::Folders();
        auto folders = m_before;
        folders.insert(folders.begin(), m_folder);  // Its files hide the game's own.
        Content::SetFolders(folders);
    }

    void TearDown() override {
        Content::SetFolders(m_before);
        std::filesystem::remove_all(m_folder);
        GameTest::TearDown();
    }

    void Replace(const std::string& name, const std::string& text) {
        std::filesystem::remove_all(m_folder);
        auto path = std::filesystem::path(m_folder) / name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }

private:
    const std::string m_folder = testing::TempDir() + "plimvale-broken-" + std::to_string(getpid());
    std::vector<std::string> m_before;
};

TEST_F(BrokenFilesTest, AreNamedAndTheGameGoesOn) {
    struct Case {
        std::string file;
        void (*use)();
    };

    for (auto& [file, use] :
         std::vector<Case>{{"scenes/CoreLevel.json", [] { Scenes::Load("CoreLevel"); }},
                           {"core/hud/Hud.json", [] { Assets::TryGet<Entity>("core/hud/Hud"); }},
                           {"atlas/bubbles.json", [] { Assets::TryGet<Sprite>("art/bubbles/red"); }},
                           {"atlas/bubbles-0.png", [] { Assets::TryGet<Sprite>("art/bubbles/red"); }},
                           {"sounds/Mixer.json", [] { audio::Core::PostEvent("ui/ui_level_goal"); }},
                           {"fonts/Main.json", [] { Assets::TryGet<Font>("fonts/Main"); }},
                           {"fonts/Main.otf", [] { Assets::Get<Font>("fonts/Main")->Has(U'a', Font::Search::Alone); }},
                           {"puppets/Chick.json", [] { Assets::TryGet<Object>("puppets/Chick"); }},
                           {"settings/Layers.json", [] { Layers::Find("Default"); }},
                           {"settings/Build.json", [] { data::BuildSettings::Current(); }}}) {
        auto whole = Content::Read(file).value_or("");
        EXPECT_FALSE(whole.empty()) << file;
        for (auto& broken : {whole.substr(0, whole.size() / 2), std::string(), std::string("[3]"), std::string("3")}) {
            if (broken.size() > 10 && !file.ends_with(".json")) continue;  // Half a picture shows half.
            SCOPED_TRACE(file + " of " + std::to_string(broken.size()) + " bytes");
            Replace(file, broken);
            StaticReset::RunAll();
            Time::UseGivenClock();
            Guarded("use", use);
            RunFrames(2);
            std::string all;
            for (auto& line : TakeErrors()) all += line + "\n";
            EXPECT_NE(all.find(file.substr(0, file.rfind('.'))), std::string::npos) << "in\n" << all.substr(0, 2000);
        }
    }
}

}  // namespace
}  // namespace game
