// The emblems that a player has won by finishing albums, and the one that is worn on the avatar.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/contracts/IProfileSources.h"

namespace game::events::album {

// The server keeps both with the player, so they survive a new device and albums that are long over.
class AlbumEmblemService : public Object, public contracts::IAlbumEmblemService {
public:
    Actions<const std::string&>& OnEmblemEquipped() override { return m_onEmblemEquipped; }

    std::string GetEquippedBadgeId() override;
    std::vector<std::string> GetOwnedBadgeIds() override;
    bool HasEmblem(const std::string& badgeId);
    void Grant(const std::string& badgeId);
    void Equip(const std::string& badgeId) override;  // Also grants it.

private:
    Actions<const std::string&> m_onEmblemEquipped;
    Inject<contracts::IUserData> m_userData;
};

}  // namespace game::events::album
