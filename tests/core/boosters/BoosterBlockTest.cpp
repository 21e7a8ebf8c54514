#include "core/boosters/BoosterBlock.h"

#include "Support.h"
#include "engine/physics/Body.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::boosters {
namespace {

class BoosterBlockTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Signals::Connect<contracts::DestroyedEvent>(
            [this](contracts::DestroyedEvent& e) { told.push_back(e.TemplateGuid); });
    }

    std::vector<std::string> told;

    static Ref<BoosterBlock> Make() {
        return Instantiate(Assets::Template("Block", Json::Parse(R"({"Body": {}, "BoosterBlock": {
            "m_triggeredParticle": "#Fuse"}, "children": [{"name": "Fuse"}]})")))
            ->Find<BoosterBlock>();
    }
};

TEST_F(BoosterBlockTest, AfterThePlayersMatchItBurnsAWhile) {
    for (auto [initial, frames] : {std::pair(true, 35), {false, 1}}) {
        auto block = Make();
        block->TemplateGuid = "tnt";
        told.clear();
        EXPECT_TRUE(block->DelayActivation());
        EXPECT_TRUE(block->Owner()->FindChild("Fuse")->IsActive());
        EXPECT_TRUE(block->Activate(initial, [&] { told.push_back("blast"); }));
        RunFrames(frames - 1);
        EXPECT_TRUE(told.empty()) << initial;
        RunFrames(initial ? 3 : 2);
        EXPECT_EQ(told, (std::vector<std::string>{"tnt", "blast"})) << initial;
    }
}

TEST_F(BoosterBlockTest, OneThatIsAwayDeclines) {
    auto block = Make();
    block->Owner()->SetActive(false);
    bool blasted = false;
    EXPECT_FALSE(block->Activate(false, [&] { blasted = true; }));
    RunFrames(3);
    EXPECT_FALSE(blasted);
    EXPECT_FALSE(block->Activated());
}

}  // namespace
}  // namespace game::boosters
