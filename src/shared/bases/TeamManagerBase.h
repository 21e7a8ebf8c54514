// TeamManagerBase: the player's team, for code that only asks who is in it.
#pragma once
#include "engine/scene/Assets.h"
#include "foundation/records/Teams.h"
#include "shared/contracts/ISocial.h"

namespace game::bases {

class TeamManagerBase : public ConfigAsset, public contracts::ITeamManager {
public:
    Ref<records::Team> OwnTeam;  // null: none

    Actions<>& RaiseTeamUpdated() override { return m_raiseTeamUpdated; }  // its data changed

    Actions<>& RaiseTeamChanged() override { return m_raiseTeamChanged; }  // the player joined or left one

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
