#include "backend/BackendTest.h"

namespace game::backend {
namespace {

// The birds wear their hats for weeks. Snow hides the worlds' own looks, so it stays for some days only.
TEST_F(BackendTest, WinterDressesTheBirdsLongerThanTheLevels) {
    struct Case {
        int day;  // Counted from 15 December 2026.
        const char *birds, *levels;
    };

    constexpr int64_t FIRST = 1'797'292'800'000;
    constexpr auto SKIN = "season-winter";
    for (auto [day, birds, levels] : {Case{-1, "", ""},
                                      {0, SKIN, ""},
                                      {8, SKIN, ""},
                                      {9, SKIN, SKIN},
                                      {11, SKIN, SKIN},
                                      {12, SKIN, ""},
                                      {22, SKIN, ""},
                                      {23, "", ""}}) {
        for (int64_t time : {FIRST + day * DAY, FIRST + (day + 1) * DAY - 1}) {
            m_now = time;
            auto answer = Post(Register(), "configuration", "{}");
            auto parameters = Json::Parse(answer["configuration"].AsText())["GameConfigs"]["GameParameterData"];
            EXPECT_EQ(parameters["SeasonalSkinActive"].AsText(), birds) << day;
            EXPECT_EQ(parameters["SeasonalCoreSkinActive"].AsText(), levels) << day;
        }
    }
}

}  // namespace
}  // namespace game::backend
