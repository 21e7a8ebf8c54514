#include "backend/core/Database.h"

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

}  // namespace
}  // namespace game::backend
