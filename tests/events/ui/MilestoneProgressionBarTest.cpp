#include "events/ui/MilestoneProgressionBar.h"

#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Image.h"
#include "events/ui/ProgressAnimators.h"
#include "journeys/Journey.h"

namespace game::events {
namespace {

// Has three tiers, each of which pays coins.
class ThreeTiers : public MilestoneProgressionBarModel {
public:
    ThreeTiers(int tier, int maximum, bool animated)
        : MilestoneProgressionBarModel({.InitialProgress = 2, .TiersCap = float(maximum), .ProgressTo = 6}, {},
                                       animated, &RewardOf, /*preAnimationDelaySec=*/0.5f),
          m_tier(tier),
          m_maximum(maximum) {
        OnAnimationFinishedEvent.Subscribe([this](bool early) { Story += early ? "ended " : "complete "; });
    }

    static Reward RewardOf(int tier) { return tier < 3 ? Reward({"Currency", "HardCoin", 10}) : std::nullopt; }

    int GetFinalTierToShow() override { return m_tier; }

    int GetInitialTierToShow() override { return m_tier; }

    int GetTierMaxProgress() override { return m_maximum; }

    void OnAnimationFinished() override { Story += "finished "; }

    void OnControlDestroy() override { Story += "destroyed "; }

    std::string GetText(int current, int total) override {
        return std::to_string(current) + "/" + std::to_string(total);
    }

    std::string Story;

private:
    int m_tier, m_maximum;
};

class MilestoneProgressionBarTest : public Journey {
protected:
    void SetUp() override {
        Settings().checkScreens = false;
        Begin({.level = 3, .atHome = true});
        WaitForScene("DezeroRava");
    }

    Ref<ThreeTiers> Show(int tier, int maximum, bool animated) {
        auto json = Json::Parse(R"({ "use": "ui/events/MilestoneProgressionBar",
            "EndlessBarProgressionAnimator": { "m_progressionFill": "#Fill" },
            "MilestoneProgressionBarControl": { "m_animator": "#" } })");
        m_bar = Instantiate(Assets::Template("test", json), View::Named("Overlay").front());
        auto model = New<ThreeTiers>(tier, maximum, animated);
        m_bar->Find<MilestoneProgressionBarControl>()->SetModel(model);
        return model;
    }

    float Fill() { return m_bar->FindDeep("Fill")->Find<Image>()->FillAmount(); }

    Ref<Entity> m_bar;
};

TEST_F(MilestoneProgressionBarTest, AStillBarShowsItsProgressOrTheCap) {
    struct Case {
        int tier, maximum;
        float fill;
        const char* text;
    };

    for (auto c : {Case{0, 8, 0.75f, "6/8"}, Case{0, 0, 0, "6/0"}, Case{3, 8, 1, "Completed!"}}) {
        auto model = Show(c.tier, c.maximum, /*animated=*/false);
        EXPECT_EQ(Fill(), c.fill);
        EXPECT_EQ(m_bar->FindDeep("Progress")->Find<RichText>()->Text(), c.text);
        EXPECT_EQ(m_bar->FindDeep("Next")->IsActive(), c.tier < 3);
        EXPECT_EQ(model->Story, "complete ");
    }
}

TEST_F(MilestoneProgressionBarTest, AnAnimatedBarFinishesOnceUnlessItIsDestroyed) {
    auto model = Show(0, 8, /*animated=*/true);
    EXPECT_EQ(Fill(), 0.25f);
    Wait(2);
    EXPECT_EQ(Fill(), 0.75f);
    EXPECT_EQ(model->Story, "ended complete finished ");

    model = Show(0, 8, /*animated=*/true);
    Wait(0.8);
    Destroy(m_bar);
    Wait(2);
    EXPECT_TRUE(model->Story == "ended destroyed " || model->Story == "destroyed ended ") << model->Story;
}

}  // namespace
}  // namespace game::events
