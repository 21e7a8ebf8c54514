// For kinds of events that won and lost levels leave as they are, such as shops and offers.
#pragma once
#include "events/hub/EventRules.h"

namespace game::events {

class LevelFreeRules : public EventRules {
public:
    using EventRules::EventRules;

    int Points(const Ref<Event>&, const Stats&) override { return 0; }

    bool OnLevelWon(const Ref<Event>&, const Stats&) override { return false; }

    std::optional<bool> ShowsTokens(const Event&, TokenList) override { return false; }
};

}  // namespace game::events
