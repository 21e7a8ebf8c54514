#include "backend/BackendTest.h"

namespace game::backend {
namespace {

TEST_F(BackendTest, WinterLastsFromItsFirstToItsLastDay) {
    constexpr int64_t FIRST = 1'797'292'800'000, AFTER = FIRST + 23 * DAY;  // 15 December 2026 and 7 January 2027.
    for (auto [time, isWinter] :
         {std::pair(FIRST - 1, false), std::pair(FIRST, true), std::pair(AFTER - 1, true), std::pair(AFTER, false)}) {
        m_now = time;
        auto answer = Post(Register(), "configuration", "{}");
        EXPECT_EQ(answer["configuration"].AsText().find("season-winter") != std::string_view::npos, isWinter) << time;
    }
}

}  // namespace
}  // namespace game::backend
