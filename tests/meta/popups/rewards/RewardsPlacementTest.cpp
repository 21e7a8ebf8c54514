#include "meta/popups/rewards/RewardsPlacement.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "engine/ui/Canvas.h"

namespace game::popups {
namespace {

using enum records::ItemType;

class RewardsPlacementTest : public GameTest {
protected:
    // Returns where each of the given items comes to rest.
    std::vector<Vec2> Place(const std::vector<records::ItemType>& types) {
        if (!placement) {
            placement = Instantiate(Assets::Template("placement",
                                                     Json::Parse(R"({"rect": {}, "Canvas": {}, "RewardsPlacement": {
                "m_itemTemplate": "ui/rewards/RewardFlier", "m_enableFloatingAnimation": false, "m_placementSetups": [
                    {"Rows": [{}]}, {"Rows": [{"Offset": [0, 200], "ArcCurvature": 0}, {"ArcCurvature": 0}]}]}})")))
                            ->Find<RewardsPlacement>();
        }
        RewardsPlacement::Forms forms;
        for (auto type : types) forms.push_back({.amount = 1, .itemType = type});
        auto spawn = placement->SpawnRewardsAsync(forms);
        RunFrames(100);
        EXPECT_TRUE(spawn.IsDone());
        std::vector<Vec2> places;
        for (std::size_t i = 0; i < types.size(); ++i)
            if (auto item = placement->GetSpawnedItem(i)) places.push_back(item->Rect().AnchoredPosition());
        EXPECT_EQ(placement->Owner()->ChildCount(), places.size()) << "The items of the last call must be gone.";
        return places;
    }

    Ref<RewardsPlacement> placement;
};

TEST_F(RewardsPlacementTest, ItemsFormArchedRowsWithTheSpecialOnesFirst) {
    using Places = std::vector<Vec2>;
    EXPECT_EQ(Place({Currency, Currency, Currency}), (Places{{-150, -30}, {0, 0}, {150, -30}}));
    EXPECT_EQ(Place({PowerUp, Currency}), (Places{{75, -30}, {-75, -30}}));
    EXPECT_EQ(Place({Currency, PowerUp, Avatar, PowerUp}), (Places{{75, 200}, {-75, 0}, {-75, 200}, {75, 0}}));
    EXPECT_EQ(Place({Currency}), (Places{{0, 0}}));
    EXPECT_EQ(placement->GetSpawnedItem(0)->LocalScale(), Vec2(1.5f, 1.5f));
}

TEST_F(RewardsPlacementTest, NoItemIsLeftOutWhileThereIsRoom) {
    EXPECT_EQ(Place({Currency, Currency, Progress, Progress, PowerUp}).size(), 5u);
    EXPECT_EQ(Place(std::vector(7, PowerUp)).size(), 6u);
    ExpectError("Rewards amount greater than supported amount");
}

}  // namespace
}  // namespace game::popups
