#include "engine/files/FileWriter.h"

#include <future>

#include "FailingDisk.h"

namespace game {
namespace {

class FileWriterTest : public GameTest {
protected:
    void Write(const std::string& text) {
        FileWriter::Start([path = Path(), text] { return Files::WriteDurably(path, text); },
                          [=, this](const FileResult& written) { m_log += written ? text + " " : "failure "; });
    }

    static std::string Path() { return Files::UserFolder() + "/save"; }

    static std::string OnDisk() { return Files::Read(Path()).text; }

    QuickDisk m_disk;
    std::string m_log;
};

TEST_F(FileWriterTest, TheGameGoesOnWhileTheDiskIsSlowAndTheOrderStays) {
    struct SlowDisk : QuickDisk {
        std::promise<void> ready;
        std::shared_future<void> isReady = ready.get_future();

        int Flush(int) override {
            isReady.wait();
            return 0;
        }
    } disk;

    for (auto text : {"first", "second", "third"}) Write(text);
    EXPECT_TRUE(FileWriter::IsBusy());
    EXPECT_EQ(OnDisk(), "");
    disk.ready.set_value();
    RunFrames(5, 0.02);
    EXPECT_EQ(OnDisk(), "third");
    EXPECT_EQ(m_log, "first second third ");
    EXPECT_FALSE(FileWriter::IsBusy());
}

TEST_F(FileWriterTest, WhoeverHearsOfAFailureMayWriteAgainAtOnce) {
    FileWriter::Start([] { return FileResult{FileProblem::DiskFull, "full"}; },
                      [this](const FileResult&) {
                          Write("again");
                          FileWriter::Finish();
                          m_log += "done";
                      });
    FileWriter::Finish();
    EXPECT_EQ(m_log, "again done");
    FileWriter::Start([]() -> FileResult { throw Error("a broken write"); });
    FileWriter::Finish();
    ExpectError("a broken write");
    ExpectError("ended with an exception");
}

TEST_F(FileWriterTest, AForkedProcessWritesWithoutTheThreadOfItsParent) {
    Write("parent");
    pid_t child = fork();
    if (child == 0) {
        alarm(60);
        Write("child");
        FileWriter::Finish();
        _exit(m_log == "parent child " ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(OnDisk(), "child");
}

}  // namespace
}  // namespace game
