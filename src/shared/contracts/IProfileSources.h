// What the profile and the teams ask of features that may be absent: the album, the season pass and the leagues.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::contracts {

class IAlbumEmblemService {
public:
    virtual ~IAlbumEmblemService() = default;
    virtual Actions<const std::string&>& OnEmblemEquipped() = 0;
    virtual std::string GetEquippedBadgeId() = 0;             // Returns "" if none is equipped.
    virtual std::vector<std::string> GetOwnedBadgeIds() = 0;  // They are in the order in which they were granted.
    virtual void Equip(const std::string& badgeId) = 0;
};

class IEmblemTierAdvanceSync {  // The profile serves this one to the album.
public:
    virtual ~IEmblemTierAdvanceSync() = default;
    virtual void EquipEmblemForTierAdvance(const std::string& nimbraAlbumEventId, const std::string& badgeId) = 0;
};

class ISeasonPassPurchase {  // The record of the season pass event implements it.
public:
    virtual ~ISeasonPassPurchase() = default;
    virtual bool SeasonPassPurchased() const = 0;
    virtual bool ValueBasedInfo() const = 0;  // Only such a pass makes names golden in lists.
};

class ILeaguesEventStateSource {
public:
    virtual ~ILeaguesEventStateSource() = default;
    virtual records::LeaguesEventState GetLeaguesEventState() = 0;
};

}  // namespace game::contracts
