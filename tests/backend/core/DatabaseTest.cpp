#include "backend/core/Database.h"

#include <sys/resource.h>

#include <csignal>

#include "Support.h"
#include "engine/files/Files.h"

namespace game::backend {
namespace {

using DatabaseTest = GameTest;

TEST_F(DatabaseTest, EveryConnectionIsDurableAndKeepsTheLogShort) {
    std::string path = Files::UserFolder() + "/server/test.db", text(100'000, 'x');
    Database first(path), second(path);  // The second one finds a log, as after a kill.
    first.Run("CREATE TABLE texts (text TEXT)");
    auto length = Files::Read(path + "-wal").text.size();
    for (auto* db : {&first, &second}) {
        EXPECT_EQ(db->Row("PRAGMA synchronous")["synchronous"].AsInt(), 2);
        for (int i = 0; i < 20; ++i) db->Run("INSERT INTO texts VALUES (?)", {text});
        EXPECT_EQ(Files::Read(path + "-wal").text.size(), length);
    }
}

// Lets no file grow beyond this length, as on a disk that is nearly full.
class LittleRoom {
public:
    explicit LittleRoom(rlim_t bytes) {
        getrlimit(RLIMIT_FSIZE, &m_usual);
        rlimit little{bytes, m_usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &little);
    }

    ~LittleRoom() {
        setrlimit(RLIMIT_FSIZE, &m_usual);
        std::signal(SIGXFSZ, m_onExcess);
    }

private:
    rlimit m_usual{};
    void (*m_onExcess)(int) = std::signal(SIGXFSZ, SIG_IGN);  // The write then fails instead of ending the process.
};

TEST_F(DatabaseTest, ANearlyFullDiskTakesAnyNumberOfCommits) {
    LittleRoom room(400'000);
    Database db(Files::UserFolder() + "/server/test.db");
    db.Run("CREATE TABLE counters (value INTEGER)");
    db.Run("INSERT INTO counters VALUES (0)");
    for (int i = 0; i < 150; ++i) db.Run("UPDATE counters SET value = value + 1");
    EXPECT_EQ(db.Row("SELECT value FROM counters")["value"].AsInt(), 150);
}

}  // namespace
}  // namespace game::backend
