#include "engine/files/Files.h"

#include <sys/stat.h>

#include <cerrno>
#include <thread>

#include "FailingDisk.h"
#include "Support.h"
#include "engine/files/DeviceSettings.h"
#include "engine/files/SecretStore.h"

namespace game {
namespace {

class FilesTest : public GameTest {
protected:
    std::string Path(const std::string& name) { return Files::UserFolder() + "/" + name; }

    std::vector<std::string> Names(const std::string& folder) {
        std::vector<std::string> names;
        for (auto& file : Files::List(folder).files) names.push_back(file.name);
        return names;
    }
};

TEST_F(FilesTest, AFailureAtAnyStepLeavesTheOldOrTheNewContent) {
    const std::string path = Path("saves/a.json"), before(1500, 'o'), after(2500, 'n');
    for (int error : {0, ENOSPC, EACCES})
        for (int step = 0;; ++step) {
            SCOPED_TRACE("error " + std::to_string(error) + " at step " + std::to_string(step));
            ASSERT_TRUE(Files::WriteDurably(path, before));
            FileResult result;
            bool failed;
            {
                FailingDisk disk(step, error);
                result = Files::WriteDurably(path, after);
                failed = disk.Failed();
                EXPECT_TRUE(!result || disk.AllFlushed());
            }
            auto text = Files::Read(path).text;
            EXPECT_TRUE(text == after || (!result && text == before)) << text.size() << " bytes";
            EXPECT_EQ(!result, failed);
            if (!failed) break;
            EXPECT_NE(result.message.find(path), std::string::npos) << result.message;
            if (!error) continue;
            EXPECT_EQ(result.problem, error == ENOSPC ? FileProblem::DiskFull : FileProblem::NoRight);
            EXPECT_EQ(Names(Path("saves")), std::vector<std::string>{"a.json"});
        }
}

TEST_F(FilesTest, AnIncompleteGoodCopyIsNeverTakenForAWholeOne) {
    const std::string path = Path("a.json"), copy = Files::GoodCopyOf(path);
    const std::string before = '"' + std::string(2500, 'o') + '"', after = '"' + std::string(1500, 'n') + '"';
    ASSERT_TRUE(Files::Write(path, after));
    for (int step = 0;; ++step) {
        ASSERT_TRUE(Files::Write(copy, before));
        FailingDisk disk(step, ENOSPC);
        Files::KeepGoodCopy(path);
        auto text = Files::Read(copy).text;
        if (!disk.Failed()) {
            EXPECT_EQ(text, after);
            break;
        }
        if (text != before) EXPECT_THROW(Json::Parse(text), JsonError) << "at step " << step;
    }
}

TEST_F(FilesTest, AWriteThatFailsLeavesNothingButTheStartOfItsText) {
    const std::string path = Path("signature"), text(1500, 's');
    for (int step = 0;; ++step) {
        Files::Delete(path);
        FailingDisk disk(step, ENOSPC);
        if (Files::Write(path, text)) break;
        EXPECT_TRUE(text.starts_with(Files::Read(path).text)) << "at step " << step;
    }
    EXPECT_EQ(Files::Read(path).text, text);
}

TEST_F(FilesTest, TwoWritersOfOneFileDoNotMixTheirContent) {
    std::vector<std::thread> writers;
    for (char c : {'a', 'b', 'c'})
        writers.emplace_back([path = Path("a"), c] {
            for (int i = 1; i < 30; ++i)
                EXPECT_TRUE(Files::WriteDurably(path, std::string(static_cast<std::size_t>(i) * 100, c)));
        });
    for (auto& w : writers) w.join();
    auto text = Files::Read(Path("a")).text;
    EXPECT_EQ(text, std::string(2900, text[0]));
    EXPECT_EQ(Names(Path("")), std::vector<std::string>{"a"});
}

TEST_F(FilesTest, ListsRenamesAndDeletes) {
    EXPECT_EQ(Files::Read(Path("none")).problem, FileProblem::Missing);
    EXPECT_EQ(Files::List(Path("none")).problem, FileProblem::Missing);
    ASSERT_TRUE(Files::Write(Path("Local-1/b.txt"), "bb"));
    ASSERT_TRUE(Files::Write(Path("Local-1/a/deep.txt"), "x"));
    ASSERT_TRUE(Files::Rename(Path("Local-1"), Path("users/7")));
    auto list = Files::List(Path("users/7")).files;
    ASSERT_EQ(list.size(), 2u);
    EXPECT_TRUE(list[0].name == "a" && list[0].isFolder);
    EXPECT_TRUE(list[1].name == "b.txt" && list[1].size == 2 && !list[1].isFolder);
    EXPECT_FALSE(Files::Write(Path("users/7/b.txt/under"), "a file is no folder"));
    EXPECT_TRUE(Files::Delete(Path("users")));
    EXPECT_TRUE(Files::Delete(Path("users")));
    EXPECT_FALSE(Files::Exists(Path("users")));
}

TEST_F(FilesTest, DeviceSettingsSurviveARestartOnceSaved) {
    DeviceSettings::SetInt("Music", 3);
    DeviceSettings::SetFloat("Volume", 2);
    DeviceSettings::SetText("Name", "Zo\xC3\xAB \xFF");  // It is cut in the middle of a letter.
    ASSERT_TRUE(DeviceSettings::SaveNow());
    DeviceSettings::SetInt("Lost", 1);
    StaticReset::RunAll();
    EXPECT_EQ(DeviceSettings::GetInt("Music"), 3);
    EXPECT_EQ(DeviceSettings::GetFloat("Volume"), 2);
    EXPECT_EQ(DeviceSettings::GetText("Name"), "Zo\xC3\xAB \xEF\xBF\xBD");
    EXPECT_EQ(DeviceSettings::GetText("Music", "another kind"), "another kind");
    EXPECT_FALSE(DeviceSettings::Has("Lost"));
}

TEST_F(FilesTest, ABrokenSettingsFileIsKeptBesideTheNewOne) {
    ASSERT_TRUE(Files::Write(Path("device.json"), R"({"Music": 3, "Na)"));
    EXPECT_EQ(DeviceSettings::GetInt("Music", 1), 1);
    ExpectError("device.json is broken: JSON");
    DeviceSettings::SetInt("Music", 2);
    ASSERT_TRUE(DeviceSettings::SaveNow());
    EXPECT_EQ(Files::Read(Path("device.json.broken-1")).text, R"({"Music": 3, "Na)");
    StaticReset::RunAll();
    EXPECT_EQ(DeviceSettings::GetInt("Music"), 2);
}

TEST_F(FilesTest, AFolderInThePlaceOfAFileIsKeptBesideIt) {
    for (auto name : {"device.json", "secrets"}) ASSERT_TRUE(Files::Write(Path(name) + "/mine", "x"));
    DeviceSettings::SetInt("Music", 2);
    ASSERT_TRUE(DeviceSettings::SaveNow());
    ASSERT_TRUE(SecretStore::Set("Token", "top secret"));
    StaticReset::RunAll();
    EXPECT_EQ(DeviceSettings::GetInt("Music"), 2);
    EXPECT_EQ(SecretStore::Get("Token"), "top secret");
    for (auto name : {"device.json", "secrets"}) {
        ExpectError(std::string(name) + " is broken");
        EXPECT_EQ(Files::Read(Path(name) + ".broken-1/mine").text, "x");
    }
}

TEST_F(FilesTest, SecretsAreForThisUserOnThisDevice) {
    ASSERT_TRUE(SecretStore::Set("LastRefreshToken", "top secret"));
    ASSERT_TRUE(SecretStore::Set("Other", std::string("\0\xFF", 2)));
    StaticReset::RunAll();
    EXPECT_EQ(SecretStore::Get("LastRefreshToken"), "top secret");
    EXPECT_EQ(SecretStore::Get("Other"), std::string("\0\xFF", 2));
    EXPECT_EQ(SecretStore::Get("None"), std::nullopt);
    for (auto& file : Files::List(Path("")).files) {
        EXPECT_EQ(Files::Read(Path(file.name)).text.find("secret"), std::string::npos);
        struct stat info{};
        ASSERT_EQ(stat(Path(file.name).c_str(), &info), 0);
        EXPECT_EQ(info.st_mode & 0777, 0600u) << file.name;
    }
    for (auto name : {"secrets.key", "secrets.key.good"}) ASSERT_TRUE(Files::Write(Path(name), std::string(32, 'x')));
    StaticReset::RunAll();
    EXPECT_EQ(SecretStore::Get("LastRefreshToken"), std::nullopt);
    for (int file = 0; file < 2; ++file) ExpectError("comes from another device");
    ASSERT_TRUE(SecretStore::Set("LastRefreshToken", "new"));
    EXPECT_TRUE(Files::Exists(Path("secrets.broken-1")));
}

TEST_F(FilesTest, ADamagedOrLostFileOfTheSecretsIsRepairedFromItsCopy) {
    ASSERT_TRUE(SecretStore::Set("Token", "top secret"));
    for (auto name : {"secrets", "secrets.key"}) {
        for (bool isLost : {false, true}) {
            auto bytes = Files::Read(Path(name)).text;
            bytes[20] ^= 1;
            if (isLost)
                Files::Delete(Path(name));
            else
                ASSERT_TRUE(Files::Write(Path(name), bytes));
            StaticReset::RunAll();
            EXPECT_EQ(SecretStore::Get("Token"), "top secret") << name << isLost;
        }
    }
    ExpectError("secrets is broken");
}

}  // namespace
}  // namespace game
