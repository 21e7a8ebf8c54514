#include "events/cheats/CheatJourney.h"
#include "events/kinds/seasonpass/SeasonPassInfo.h"
#include "shared/bases/UserDataBase.h"

namespace game::events {
namespace {

class SeasonPassCheats : public CheatEvents {};

TEST_F(SeasonPassCheats, AnIntroductionPlaysAgainWhenADeveloperAsksForIt) {
    BeginWithCheats(28);
    auto id = Start(Source::SeasonPassEvent)->Id();
    auto isTutorialOver = [&] { return seasonpass::SeasonPassInfo::GetTutorial(*Service<bases::UserDataBase>(), id); };
    Restart();
    GoHome();
    EXPECT_TRUE(isTutorialOver());
    Service<EventManager>()->ResetStartShownPrefsKey(Find(id));
    EXPECT_FALSE(isTutorialOver());
    Restart();
    GoHome();
    EXPECT_TRUE(isTutorialOver());
}

}  // namespace
}  // namespace game::events
