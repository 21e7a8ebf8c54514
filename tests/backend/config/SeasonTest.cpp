#include "backend/BackendTest.h"

namespace game::backend {
namespace {

TEST_F(BackendTest, WinterLastsFromItsFirstToItsLastDay) {
    constexpr int64_t FIRST = 1'797'292'800'000, AFTER = FIRST + 23 * DAY;  // 15 December 2026 and 7 January 2027.
    for (auto [time, isWinter] :
         {std::pair(FIRST - 1, false), std::pair(FIRST, true), std::pair(AFTER - 1, true), std::pair(AFTER, false)}) {
        m_now = time;
        auto configuration = Post(Register(), "configuration", "{}")["configuration"].AsText();
        EXPECT_EQ(configuration.find("season-winter") != std::string::npos, isWinter) << time;
    }
}

}  // namespace
}  // namespace game::backend
