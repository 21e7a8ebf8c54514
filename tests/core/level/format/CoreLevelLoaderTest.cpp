/*
 * Runs the level loader on real files: tests write packs of ten levels, some with a list, into a
 * folder below the user folder, add that folder as content and ask for levels by number or name.
 * The fixture holds the loader and a scripted host, through which a test can hold loads back and
 * see what was read. Files have to be written before the folder is added for the loader to find
 * them.
 */
#include "Support.h"
#include "core/level/format/CoreLevelLoader.h"
#include "engine/files/Zip.h"
#include "shared/contracts/LoadedLevelInfo.h"

namespace game::level {
namespace {

using records::LevelContentType;

// The tag repeats the pack name it was asked for, so the result shows which name the loader
// passed. lastRead keeps the latest path alone.
struct Host : Object, ILevelLoaderHost {
    bool IsDownloadingLevels() override { return downloading; }

    std::string GetLevelTag(const std::string& packName) override { return "tag of " + packName; }

    void OnLevelRead(const std::string& levelPath) override { lastRead = levelPath; }

    bool downloading = false;
    std::string lastRead;
};

class CoreLevelLoaderTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_folder = Files::UserFolder() + "/levels";
    }

    static std::string NameOf(int level) { return "Level" + std::to_string(level); }

    // Pack n ends with level 10 * n: for 3 the loop runs from 21 to 30. The file name is given
    // apart from the number, so it can be padded with zeros. A failed write ends this helper but
    // not the calling test.
    void WritePack(int number, const std::string& fileName) const {
        std::vector<Zip::File> files{{"levels.json", ""}};
        std::string names;
        for (int level = number * 10 - 9; level <= number * 10; ++level) {
            names += (names.empty() ? "\"" : ", \"") + NameOf(level) + "\"";
            // The byte order mark and the line break in front have to be stripped: LevelJson is
            // expected to begin at the brace.
            files.push_back(
                {NameOf(level) + ".json", "\xEF\xBB\xBF\n{ \"levelVersion\": \"" + std::to_string(level) + "\" }"});
        }
        files[0].bytes = "\xEF\xBB\xBF \n{ \"originalLevelPack\": \"Forest\", \"levels\": [" + names + "] }";
        ASSERT_TRUE(Files::Write(m_folder + "/" + fileName, Zip::Pack(files)));
    }

    void WriteList(int count) const {
        std::string names = "\"\"";
        for (int i = 1; i < count; ++i) names += ", \"\"";
        ASSERT_TRUE(Files::Write(m_folder + "/LevelList.json", "{ \"levelList\": [" + names + "] }"));
    }

    void Add(LevelContentType type) { m_loader->AddNewContentPathAsync(type, m_folder, {}, false).Result(); }

    CoreLevelLoader::Info Load(int level) { return m_loader->LoadLevelInfoByNumberAsync(level, {}).Result(); }

    std::string m_folder;  // The content's folder.
    Ref<Host> m_host = New<Host>();
    // Built from m_host, so it has to be declared after it: members are initialised in declaration
    // order.
    Ref<CoreLevelLoader> m_loader = New<CoreLevelLoader>(m_host, nullptr);
};

TEST_F(CoreLevelLoaderTest, TheFirstContentIsCurrentWithoutADownload) {
    WritePack(1, "LevelPack1.zip");
    WritePack(3, "LevelPack003.zip");
    WriteList(30);
    Add(LevelContentType::BuiltIn);
    EXPECT_EQ(m_loader->CurrentLevelContent()->ContentType(), LevelContentType::BuiltIn);

    // Level 25 lies in pack 3. Its file is padded to LevelPack003.zip, yet the tag is asked for
    // with the plain LevelPack3.
    auto info = Load(25);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->LevelName, "Level25");
    EXPECT_EQ(info->LevelJson, R"({ "levelVersion": "25" })");
    EXPECT_EQ(info->LevelTag, "tag of LevelPack3");
    EXPECT_EQ(m_host->lastRead, "Forest/Level25");
    EXPECT_EQ(m_loader->LoadLevelInfoByNameAsync("Forest/Level21", {}).Result()->LevelNumber(), 21);
    EXPECT_EQ(Load(10)->LevelName, "Level10");

    // Level 11 is within the list of 30 but needs pack 2, which was not written.
    EXPECT_FALSE(Load(11));
    ExpectError("Level pack not found at path " + m_folder + "/LevelPack002.zip");
    ExpectError("Level pack not found");  // It comes for the names and for the level.
    EXPECT_FALSE(Load(0));
    EXPECT_FALSE(m_loader->LoadLevelInfoByNameAsync("Nowhere", {}).Result());
}

TEST_F(CoreLevelLoaderTest, ALevelThatWasParsedIsNotReadAgain) {
    WritePack(1, "LevelPack1.zip");
    WriteList(10);
    Add(LevelContentType::BuiltIn);

    struct Parsed : Object, contracts::ILevelData {
        Ref<records::LevelGoalsData> LevelGoalData() const override { return nullptr; }

        void SetLevelGoalData(const Ref<records::LevelGoalsData>&) override {}

        std::string LevelVersion() const override { return ""; }

        Ref<records::LevelCameraData> LevelCameraData() const override { return nullptr; }

        void SetLevelCameraData(const Ref<records::LevelCameraData>&) override {}

        Ref<records::TutorialData> TutorialData() const override { return nullptr; }

        void SetTutorialData(const Ref<records::TutorialData>&) override {}

        contracts::Parameters GetLevelDataAnalytics() override { return {}; }
    };

    auto info = Load(4);
    // Without parsed data a second load gives a new object, so the one to fill in is fetched from
    // the loader afterwards.
    EXPECT_NE(Load(4), info);
    info = m_loader->CurrentLoadedLevel();
    info->LevelData = New<Parsed>();
    EXPECT_EQ(Load(4), info);
}

TEST_F(CoreLevelLoaderTest, AFolderWithoutAListIsLearntFromItsPacks) {
    for (int number : {1, 2, 5}) WritePack(number, "LevelPack" + std::to_string(number) + ".zip");
    WritePack(2, "LevelPack002.zip");  // Two packs have the same number.
    ASSERT_TRUE(Files::Write(m_folder + "/LevelPack99999999.zip", ""));
    Add(LevelContentType::OsprinAssets);
    auto content = m_loader->CurrentLevelContent();
    // The total follows from the highest number, 5 * 10, and not from the three different packs
    // found. The file numbered 99999999 does not raise it.
    EXPECT_EQ(content->TotalLevelCount(), 50);
    EXPECT_EQ(content->GetLevelPackPath(2), m_folder + "/LevelPack2.zip");
    EXPECT_FALSE(content->ProcessingAssets);
    EXPECT_EQ(m_loader->GetLevelNameByNumberAsync(12, {}).Result(), "") << "more than the game came with";
}

TEST_F(CoreLevelLoaderTest, ALoadWaitsForDownloadsAndTakesWhatTheyBrought) {
    Add(LevelContentType::BuiltIn);
    // The folder has no pack or list yet, so errors from adding it are dropped here.
    TakeErrors();
    m_host->downloading = true;
    auto load = m_loader->LoadLevelInfoByNumberAsync(1, {});
    CancelSource cancel;
    auto cancelled = m_loader->LoadLevelInfoByNumberAsync(1, cancel.Token());
    RunFrames(3);
    EXPECT_FALSE(load.IsDone());
    cancel.Cancel();
    RunFrames(1);
    EXPECT_EQ(cancelled.Status(), TaskStatus::Cancelled);

    WritePack(1, "LevelPack1.zip");
    m_loader->AddNewContentPathAsync(LevelContentType::OsprinAssets, m_folder, {}, true).Result();
    m_host->downloading = false;
    RunFrames(2);
    ASSERT_TRUE(load.IsDone());
    // The type shows that the content is chosen after the wait: only BuiltIn had been added when
    // the load began.
    EXPECT_EQ(load.Result()->LevelContentType, LevelContentType::OsprinAssets);
}

TEST_F(CoreLevelLoaderTest, ADamagedPackGivesALevelWithoutText) {
    WriteList(10);
    ASSERT_TRUE(Files::Write(m_folder + "/LevelPack1.zip", "no archive"));
    Add(LevelContentType::BuiltIn);
    auto info = Load(1);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->LevelJson, "");
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(CoreLevelLoaderTest, PackNumbersStandInTheirNames) {
    struct Case {
        const char* name;
        int number;
    };

    for (auto& c : {Case{"LevelPack7.zip", 7},
                    {"LevelPack012.zip", 12},
                    {"a/LevelPack3", 3},
                    {"LevelPack.zip", 0},
                    {"LevelPackMeta.json", 0},
                    {"Pack7.zip", 0},
                    {"", 0}}) {
        // Has no start value, so the parser must write 0 even when it refuses a name, or the
        // second check would read garbage.
        int number;
        EXPECT_EQ(CoreLevelLoader::TryParsePackNumber(c.name, number), c.number != 0) << c.name;
        EXPECT_EQ(number, c.number) << c.name;
    }
}

}  // namespace
}  // namespace game::level
