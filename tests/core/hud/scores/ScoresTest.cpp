#include "Support.h"
#include "core/hud/scores/LeaguesScoringAnimator.h"
#include "core/hud/scores/RewardLevelCoinConversion.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/text/RichText.h"
#include "journeys/Journey.h"
#include "shared/bases/RewardManagerBase.h"

namespace game::hud {
namespace {

struct ThreeNuggetsForACoin : bases::RewardManagerBase {
    Ref<Sprite> CoinSprite() override { return nullptr; }

    int GetNuggetToCoinConversionRate() override { return 3; }
};

class ScoresTest : public Journey {
protected:
    void SetUp() override {
        Settings().checkScreens = false;
        Begin({.level = 5});
        EnterLevel();
        PassTutorials();
    }

    template <class T> Ref<T> ShowInHud(const std::string& path) {
        auto services = New<Container>(Scenes::Services());
        services->Instance<ThreeNuggetsForACoin, contracts::IRewardManager>(New<ThreeNuggetsForACoin>());
        return Instantiate(Assets::Get<Entity>(path), Level()->CoreHUD(), services)->Find<T>();
    }

    // Runs until the condition holds, and returns each text that the label showed meanwhile.
    std::vector<std::string> Watch(const Ref<Entity>& label, const std::function<bool()>& done) {
        std::vector<std::string> texts;
        WaitUntil("the end of the count", [&] {
            auto& text = label->Find<RichText>()->Text();
            if (texts.empty() || texts.back() != text) texts.push_back(text);
            return done();
        });
        return texts;
    }

    Ref<RewardLevelCoinConversion> StartConversion(int nuggets) {
        auto goal = Level()->LevelGoals()->Progress()->Goals().front();
        goal->Type = records::GoalType::Reward;
        goal->Amount = nuggets;
        auto conversion = ShowInHud<RewardLevelCoinConversion>("core/hud/RewardLevelCoinConversion");
        conversion->ScaleInCoinGraphic();
        conversion->StartRoutine(conversion->StartCounter(Level(), /*skip=*/false, [this] { ++completions; }));
        return conversion;
    }

    int completions = 0;
};

TEST_F(ScoresTest, AdditionsAreShownOneAfterTheOtherAndEndWithTheirObject) {
    auto animator = ShowInHud<LeaguesScoringAnimator>("core/hud/LeagueScore");
    auto adding = animator->AnimateScore(std::vector{10, 20}, 100);
    EXPECT_TRUE(Shows("+10"));
    EXPECT_EQ(Watch(animator->Owner()->FindDeep("Total"), [&] { return adding.IsDone(); }),
              (std::vector<std::string>{"0", "110", "130"}));
    EXPECT_FALSE(Shows("+20"));

    adding = animator->AnimateScore(std::vector{10, 20}, 130);
    Destroy(animator->Owner());
    Wait(0.1);
    EXPECT_EQ(adding.Status(), TaskStatus::Succeeded);
}

TEST_F(ScoresTest, LeaguePointsAreNotShownWithoutTheSkinOfALeague) {
    auto animator = ShowInHud<LeaguesScoringAnimator>("core/hud/LeagueScore");
    auto adding =
        animator->AnimateScore(OrderedMap<records::ScoreSource, int>{{records::ScoreSource::MovesLeft, 5}}, 0);
    EXPECT_EQ(Watch(animator->Owner()->FindDeep("Total"), [&] { return adding.IsDone(); }).back(), "0");
    ExpectFinding("LeaguesScoringAnimator no skin for ");
}

TEST_F(ScoresTest, NuggetsBecomeCoinsAndTheRestIsRoundedUp) {
    int nuggets = 7;
    auto conversion = StartConversion(nuggets);
    Wait(0.3);
    EXPECT_TRUE(Shows(" : 1"));
    EXPECT_EQ(Watch(conversion->Owner()->FindDeep("CoinCount"), [&] { return completions > 0; }),
              (std::vector<std::string>{"x0", "x1", "x2", "x3"}));
    EXPECT_EQ(Level()->LevelGoals()->Progress()->Goals().front()->Amount, nuggets) << "The coins are granted from it.";

    conversion->StartRoutine(conversion->EndCoinCounter({0, -1500}, [this] { ++completions; }));
    Wait(1);
    EXPECT_EQ(completions, 2);
    EXPECT_FALSE(Shows("x3"));
    EXPECT_FALSE(Shows(" : 1"));
}

TEST_F(ScoresTest, ATouchShortensTheCountAndNoNuggetsEndItToo) {
    auto conversion = StartConversion(1500);
    Wait(1);
    EXPECT_LT(conversion->Owner()->ChildCount(), 40u) << "Flyers are reused.";
    Drag(Vec2{5, 900}, Vec2{6, 900}, 0.3);
    EXPECT_EQ(completions, 1);
    EXPECT_TRUE(Shows("x500"));

    StartConversion(0);
    WaitUntil("the end of an empty count", [&] { return completions == 2; }, 2);
}

}  // namespace
}  // namespace game::hud
