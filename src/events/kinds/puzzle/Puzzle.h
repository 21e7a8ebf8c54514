// The puzzle: tokens that lie in levels bring the pieces of a picture. The first try at a level doubles them.
#pragma once
#include "events/framework/LadderManager.h"

namespace game::events::puzzle {

constexpr const char* CONFIGURATION = "Jigsaw";

class SpecialEventManager : public LadderManager, public IWinstreakAnalytics {
public:
    SpecialEventManager() : LadderManager("SpecialEventManager", records::EventType::Special, CONFIGURATION) {}

    bool ShowsReachedEnd() const override { return true; }

    std::string GetLoseStreakEffect(const Event&) override { return "lose_multiplier"; }

protected:
    bool Accepts(const Event& evt) const override { return LadderManager::Accepts(evt) && !evt.RewardsClaimed(); }

    std::string GetEventAnalyticsName(const Event&) override { return "Jigsaw"; }
};

}  // namespace game::events::puzzle
