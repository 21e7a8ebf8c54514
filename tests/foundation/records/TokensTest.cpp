#include "foundation/records/Tokens.h"

#include "Support.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Canvas.h"
#include "foundation/records/RewardDisplay.h"

namespace game::records {
namespace {

class TokensTest : public GameTest {};

TEST_F(TokensTest, DoublersLeadThenTheEventsListed) {
    std::vector<Ref<TokenInfo>> tokens;
    for (auto* name : {"C", "B", "", "A", "B2", "double1", "double2"}) {
        auto t = New<TokenInfo>();
        t->RawEventName = name[0] == 'B' ? "B" : name;
        t->Prefix = name;
        t->HasScoreDoubler = name[0] == 'd';
        tokens.push_back(t);
    }
    std::stable_sort(tokens.begin(), tokens.end(), TokenInfo::TokenPriorityComparer({"A", "B"}));
    std::string order;
    for (auto& t : tokens) order += t->Prefix + " ";
    EXPECT_EQ(order, "double1 double2 A B B2 C  ");
}

TEST_F(TokensTest, ATokenIsShownWhenItHasSomethingToSay) {
    TokenInfo token{.Amount = 3};
    EXPECT_FALSE(token.Validate());
    token.Sprite = New<game::Sprite>();
    EXPECT_TRUE(token.Validate());
    token.LeaguesScores[ScoreSource::MovesLeft] = 1;
    EXPECT_FALSE(token.Validate());
    token.Amount = 0;
    EXPECT_FALSE(token.Validate());
    token.HasMoveLeft = true;
    EXPECT_TRUE(token.Validate());
    token = {.Amount = 5, .TotalAmount = 120};
    EXPECT_EQ(std::pair(token.VisibleAmount(), token.ChangedAmount()), std::pair(120, 5));
    token.TotalAmount = -1;
    EXPECT_EQ(std::pair(token.VisibleAmount(), token.ChangedAmount()), std::pair(5, -1));
}

TEST_F(TokensTest, ATargetStandsAboveThePopupsWhileSomethingFliesThere) {
    auto target = Entity::Make("Coins");
    target->SetActive(false);
    RewardObjectTargetDefinition::TargetHighlightInfo info{target, false};
    info.Highlight();
    auto canvas = target->Find<Canvas>();
    ASSERT_TRUE(canvas);
    EXPECT_TRUE(target->IsActive() && canvas->OverridesSorting() && target->Find<Raycaster>());
    EXPECT_EQ(canvas->SortingLayer(), Layers::FindSorting("Popup"));
    info.Restore();
    EXPECT_FALSE(target->IsActive() || canvas->OverridesSorting());
}

}  // namespace
}  // namespace game::records
