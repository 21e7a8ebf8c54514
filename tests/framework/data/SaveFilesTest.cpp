/*
 * Checks that saved text survives interrupted writes, and that plain, encrypted and packed files
 * are read as expected. WriteAllText uses TEMP and ALT files beside the target, and ReadAllText
 * puts the target right again from whatever it finds there. The tests therefore look at the
 * returned text and also at the names left in the folder, since reading may itself create, rename
 * or delete files.
 */
#include "framework/data/SaveFiles.h"

#include "FailingDisk.h"
#include "Support.h"

namespace game::data {
namespace {

class SaveFilesTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        m_folder = Files::UserFolder() + "/saves";
        m_path = m_folder + "/a.json";
    }

    std::string In(const std::string& name) { return m_folder + "/" + name; }

    void Put(const std::string& name, const std::string& text) { ASSERT_TRUE(Files::Write(In(name), text)); }

    // The names come in the order of Files::List, and the expected lists below count on that
    // order.
    std::vector<std::string> Names() {
        std::vector<std::string> names;
        for (auto& file : Files::List(m_folder).files) names.push_back(file.name);
        return names;
    }

    std::string m_folder, m_path;
    const CryptoUtility m_crypto{"player"};
    using Texts = std::vector<std::string>;
};

TEST_F(SaveFilesTest, APowerCutAtAnyStepLeavesTheOldOrTheNewContent) {
    // The two contents differ in letter and in length, so a mixed or cut text equals neither of
    // them.
    const std::string before(1500, 'o'), after(2500, 'n');
    for (auto* crypto : {static_cast<const CryptoUtility*>(nullptr), &m_crypto})
        for (int step = 0, cut = true; cut; ++step) {
            SCOPED_TRACE(step);
            // The old content is written anew in each round, because the round before may have
            // left the new one.
            ASSERT_TRUE(FileUtils::WriteAllText(m_path, before, crypto));
            cut = RunUntilPowerCut(step, [&] { (void)FileUtils::WriteAllText(m_path, after, crypto); });
            auto text = FileUtils::ReadAllText(m_path, crypto);
            // New content is fine even after a cut, if the cut came late enough. Old content is
            // fine only after a cut, because a finished write must not be lost.
            EXPECT_TRUE(text == after || (cut && text == before)) << text.value_or("").size() << " bytes";
        }
    EXPECT_EQ(Names(), Texts{"a.json"});
}

TEST_F(SaveFilesTest, AnInterruptedWriteIsRepairedFromItsOwnFiles) {
    // TEMP holds new content and ALT the old content moved out of the way. A TEMP counts when the
    // target is gone and an ALT lies beside it; alone it may be half written, so reading gives an
    // empty text and leaves it there. Their numbers compare as numbers: 100 is newer than 99,
    // although it sorts first as text.
    struct {
        const char* what;
        std::map<std::string, std::string> files;
        std::string text;
        Texts left;
    } cases[] = {
        {"the old content is parked", {{"a.json.TEMP.5.txt", "new"}, {"a.json.ALT.5.txt", "old"}}, "new", {"a.json"}},
        {"the newest wins",
         {{"a.json.TEMP.100.txt", "1"}, {"a.json.TEMP.99.txt", "2"}, {"a.json.ALT.5.txt", "old"}},
         "1",
         {"a.json", "a.json.TEMP.99.txt"}},
        {"half of the new content", {{"a.json", "old"}, {"a.json.TEMP.5.txt", "ne"}}, "old", {"a.json"}},
        {"an unfinished first write", {{"a.json.TEMP.5.txt", "ne"}}, "", {"a.json", "a.json.TEMP.5.txt"}},
        {"only the old content is left", {{"a.json.ALT.5.txt", "old"}}, "old", {"a.json"}},
        {"files of others",
         {{"a.json", "mine"}, {"b.json.TEMP.5.txt", "new"}, {"b.json.ALT.5.txt", "old"}},
         "mine",
         {"a.json", "b.json.ALT.5.txt", "b.json.TEMP.5.txt"}},
    };

    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Files left by the case before would take part in the repair.
        Files::Delete(m_folder);
        for (auto& [name, text] : c.files) Put(name, text);
        EXPECT_EQ(FileUtils::ReadAllText(m_path, nullptr), c.text);
        EXPECT_EQ(Names(), c.left);
    }
}

TEST_F(SaveFilesTest, ReadsPlainAndEncryptedFiles) {
    ASSERT_TRUE(FileUtils::WriteAllText(m_path, "{}", &m_crypto));
    auto bytes = Files::Read(m_path).text;
    // Two bytes are the mark EN, and the two characters of the text take up 16 bytes once
    // encrypted.
    EXPECT_EQ(bytes.size(), 18u);
    EXPECT_EQ(bytes.substr(0, 2), "EN");
    EXPECT_EQ(FileUtils::ReadAllText(m_path, &m_crypto), "{}");
    // Without a key the encrypted bytes are not passed off as text.
    EXPECT_EQ(FileUtils::ReadAllText(m_path, nullptr), std::nullopt);
    CryptoUtility other("somebody else");
    // A wrong key may end in a failure or in garbage, so just the right text is ruled out.
    EXPECT_NE(FileUtils::ReadAllText(m_path, &other), "{}");
    // An empty text is refused before the file is touched: its bytes are the same afterwards.
    EXPECT_FALSE(FileUtils::WriteAllText(m_path, "", &m_crypto));
    ExpectError("EMPTY CONTENT!");
    EXPECT_EQ(Files::Read(m_path).text, bytes);

    // One letter is too short to be the mark, so the file is read as plain text even with a key at
    // hand.
    Put("a.json", "E");
    EXPECT_EQ(FileUtils::ReadAllText(m_path, &m_crypto), "E");
    Put("a.json", "");
    EXPECT_EQ(FileUtils::ReadAllText(m_path, &m_crypto), "");
    EXPECT_EQ(Files::Info(m_path).size, 0);
    Files::Delete(m_folder);
    // Reading a missing file returns an empty text but leaves a file with {} behind, which the
    // second read then finds. An empty file that exists, as above, stays empty.
    EXPECT_EQ(FileUtils::ReadAllText(m_path, &m_crypto), "");
    EXPECT_EQ(FileUtils::ReadAllText(m_path, &m_crypto), "{}");
}

TEST_F(SaveFilesTest, LoadsArchivesAndFindsFiles) {
    // The entry starts with a byte order mark and an assignment, and the reader has to skip both
    // to reach the object.
    Put("pack.zip", Zip::Pack({{"levels/1.json", "\xEF\xBB\xBFvar x = {\"a\": 3}"}}));
    auto archive = WaitFor(FileUtils::LoadZipFile(In("pack.zip")));
    ASSERT_TRUE(archive);
    using Numbers = OrderedMap<std::string, int>;
    EXPECT_EQ(FileUtils::ReadFromZipFile<Numbers>(*archive, "levels/1.json").Get("a"), 3);
    EXPECT_TRUE(FileUtils::ReadFromZipFile<Numbers>(*archive, "levels/2.json").Empty());
    Put("deep/er/notes.txt", "no archive");
    // A file that is no archive gives null and a logged error, whereas a missing file throws.
    EXPECT_FALSE(WaitFor(FileUtils::LoadZipFile(In("deep/er/notes.txt"))));
    ExpectError("notes.txt is no archive");
    EXPECT_THROW(WaitFor(FileUtils::LoadZipFile(In("none"))), Error);
    EXPECT_TRUE(FileUtils::UseWebRequest("https://a.b/c"));
    EXPECT_FALSE(FileUtils::UseWebRequest("/a:/b"));

    ASSERT_TRUE(FileSystem::CopyDirectory(m_folder, m_folder + "-2"));
    EXPECT_EQ(FileUtils::FindFileByNameRecursive(m_folder + "-2", "notes.txt"), m_folder + "-2/deep/er/notes.txt");
    // Upper and lower case matter in the search.
    EXPECT_EQ(FileUtils::FindFileByNameRecursive(m_folder, "Notes.txt"), std::nullopt);
    EXPECT_FALSE(FileSystem::CopyDirectory(In("pack.zip"), In("x")));
    ExpectError("Error saving:cannot list");
}

}  // namespace
}  // namespace game::data
