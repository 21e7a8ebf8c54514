// The view of one team with its members. Lists of teams open it as a banner.
#pragma once
#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::contracts {

class ITeamInfoPopup {
public:
    virtual ~ITeamInfoPopup() = default;
    virtual void ShowTeamBanner(const Ref<records::Team>& team, bool enableOverlay, bool disableJoin) = 0;
};

}  // namespace game::contracts
