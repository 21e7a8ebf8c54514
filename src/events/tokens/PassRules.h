// What both passes and their challenges have in common around a level: a win brings tokens by its difficulty, the
// doubler doubles them, and the play popup shows them first.
#pragma once
#include "events/hub/EventRules.h"
#include "shared/Forward.h"

namespace game::events {

class PassRules : public EventRules {
public:
    using EventRules::EventRules;

    int Points(const Ref<Event>& ev, const Stats& stats) override;
    int PointsFactor(const Event& ev, bool atEndOfLevel) override;

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override {
        return PreLevelEntry{.place = PreLevelEntry::Place::Pass};
    }

private:
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IEventTokenRewardHandler> m_tokenRewardHandler;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
};

}  // namespace game::events
