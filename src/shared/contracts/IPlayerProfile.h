// Who the player is to others: name, avatar, medals; and what is stored with the player on the server.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "foundation/records/enums/ItemEnums.h"
#include "foundation/records/enums/LiveEventEnums.h"
#include "foundation/records/enums/SocialEnums.h"

namespace game::records {
struct BadgeFrame;
struct ExpertModePlayerData;
struct PlayerMedalContainer;
class IBadgeDataExtra;
}  // namespace game::records

namespace game::contracts {

class IPlayerMedals {
public:
    virtual ~IPlayerMedals() = default;
    virtual const records::PlayerMedalContainer& PlayerMedalContainer() = 0;
};

class IPlayerProfile {
public:
    ENUM_MEMBER(UnlockType, PlayerBadge, Teams, Medals)
    virtual ~IPlayerProfile() = default;
    virtual bool HasServerSetPlayerName() = 0;
    virtual std::string GetPlayerName() = 0;
    virtual int GetPlayerAvatar() = 0;
    virtual bool IsUnlocked(UnlockType unlockType, int id) = 0;
    virtual const records::PlayerMedalContainer& GetEventMedals() = 0;
    virtual void AddEventMedal(records::MedalTypes medal, int count) = 0;
    virtual std::vector<int> GetUnlockedAvatars() = 0;
    virtual int GetUnlockedAvatarsAmount() = 0;
    virtual const records::ExpertModePlayerData& GetExpertModeData() = 0;
};

class IPlayerProgressionCheats {
public:
    virtual ~IPlayerProgressionCheats() = default;
    virtual void SetXp(int xp) = 0;
    virtual void SetPlayerLevel(int level) = 0;
    virtual void DecreaseCurrentLevelIndex() = 0;
    virtual void IncreaseCurrentLevelIndex() = 0;
    virtual void SetCurrentLevelIndex(int index) = 0;
};

class IUserData {  // kept by the server and the same on all devices of the player
public:
    virtual ~IUserData() = default;
    virtual std::string GetString(const std::string& key) = 0;  // empty when there is none
    virtual void Delete(const std::string& key) = 0;
    virtual void Set(const std::string& key, const std::string& value) = 0;
};

class IAvatarFrameProvider {  // one for each kind of frame
public:
    virtual ~IAvatarFrameProvider() = default;
    virtual records::AvatarFrameType AvatarFrameType() const = 0;
    virtual Ref<records::BadgeFrame> GetFrame(const records::IBadgeDataExtra& id) = 0;  // null: none
};

}  // namespace game::contracts
