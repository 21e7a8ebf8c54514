#include "Support.h"
#include "engine/scene/Assets.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::hud {
namespace {

class InGameAffirmationsTest : public GameTest {
protected:
    void Make(bool enabled) {
        auto data = New<parameters::GameParameterData>();
        data->PositiveMessagingEnabled = enabled;
        auto parameters = New<parameters::GameParametersBase>();
        parameters->SetData(data);
        Scenes::Services()->Instance(parameters);
        praise = Instantiate(Assets::Get<Entity>("core/hud/Praise"));
        RunFrames(1);
    }

    std::string Showing() const {
        std::string words;
        for (auto& size : praise->Children())
            for (auto& word : size->Children())
                if (word->IsActive()) words += size->Name() + word->Name();
        return words;
    }

    Ref<Entity> praise;
};

TEST_F(InGameAffirmationsTest, EachWordComesThreeTimesInARoundAndOnlyTheNewestShows) {
    Make(/*enabled=*/true);
    Signals::Send("IngameAffirmationBig");
    std::map<std::string, int> times;
    for (int i = 0; i < 12; ++i) {
        Signals::Send("IngameAffirmationMedium");
        ++times[Showing()];
    }
    EXPECT_EQ(times, (std::map<std::string, int>{
                         {"MediumWord1", 3}, {"MediumWord2", 3}, {"MediumWord3", 3}, {"MediumWord4", 3}}));
    RunFrames(55);
    EXPECT_EQ(Showing(), "");
}

TEST_F(InGameAffirmationsTest, TheParametersCanTurnPraiseOff) {
    Make(/*enabled=*/false);
    Signals::Send("IngameAffirmationSmall");
    EXPECT_EQ(Showing(), "");
}

}  // namespace
}  // namespace game::hud
