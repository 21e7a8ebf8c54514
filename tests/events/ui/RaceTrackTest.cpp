#include "events/ui/RaceTrack.h"

#include <gtest/gtest.h>

namespace game::events {
namespace {

TEST(RaceTrack, HoldsTheMarginUntilSomebodyPassesIt) {
    struct Case {
        int score, lowest, highest;
        float height;
    };

    for (auto& [score, lowest, highest, height] : std::initializer_list<Case>{{10, 0, 10, 1},
                                                                              {4, 0, 10, 0.4f},
                                                                              {0, 0, 0, 0},
                                                                              {30, 10, 30, 1},
                                                                              {20, 10, 30, 0.5f},
                                                                              {10, 10, 30, 0},
                                                                              {12, 12, 12, 1}})
        EXPECT_FLOAT_EQ(Racer::HeightOf(score, lowest, highest, /*scoreMargin=*/10), height) << score;
}

TEST(RaceTrack, GivesTheFirstLaneToTheOwnRacerAndNoneToTheNameless) {
    struct Track : RacerController {
        bool OwnRacerPredicate(const RacerData& racer) const override { return racer.id == "c"; }
    };

    auto racers = New<Track>()->ReorderRacers({{.id = "d", .name = "D"},
                                               {.id = "c", .name = "C"},
                                               {.id = "b"},
                                               {.id = "0", .name = "Z"},
                                               {.id = "a", .name = "A"}});
    std::string order;
    for (auto& racer : racers) order += racer.id;
    EXPECT_EQ(order, "cad");
}

}  // namespace
}  // namespace game::events
