// A team event's standing in one line, for the banner above the team chat and for the leaderboard popup.
#pragma once
#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::events {

class ITeamEventView {
public:
    virtual ~ITeamEventView() = default;
    virtual void Setup(const Ref<Event>& ev) = 0;
};

// Replaces the parent's children by the template, whose root has an ITeamEventView.
void ShowTeamEventView(const std::string& templatePath, const Ref<Event>& ev, const Ref<Entity>& parent);

}  // namespace game::events
