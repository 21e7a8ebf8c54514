// What the chat tab needs of the strip that shows a team event above the messages.
#pragma once

namespace game::teams {

class ITeamEventInfoView {
public:
    virtual ~ITeamEventInfoView() = default;
    virtual void Refresh() = 0;  // It deactivates the strip's object if there is no event to show.
    virtual float GetHeight() = 0;
};

}  // namespace game::teams
