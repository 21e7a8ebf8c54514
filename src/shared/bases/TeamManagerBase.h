// TeamManagerBase: the player's team, for code that only asks who is in it.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Teams.h"
#include "shared/contracts/ISocial.h"

namespace game::bases {

class TeamManagerBase : public Object, public contracts::ITeamManager {
public:
    Ref<records::Team> OwnTeam;  // It is null without a team.

    Actions<>& RaiseTeamUpdated() override { return m_raiseTeamUpdated; }  // The team's data changed.

    Actions<>& RaiseTeamChanged() override { return m_raiseTeamChanged; }  // The player joined or left a team.

    std::string OwnTag() override;

    Ref<records::Team> MyTeam() override { return OwnTeam; }

    bool HasTeam() override;

protected:
    void OnTeamUpdated() { m_raiseTeamUpdated(); }

    void OnTeamChanged() { m_raiseTeamChanged(); }

private:
    Actions<> m_raiseTeamUpdated, m_raiseTeamChanged;
};

}  // namespace game::bases
