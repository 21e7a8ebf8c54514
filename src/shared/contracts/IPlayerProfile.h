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

class IUserData {  // The server keeps this data, so it is the same on all of the player's devices.
public:
    virtual ~IUserData() = default;
    virtual std::string GetString(const std::string& key) = 0;  // Returns "" if the key is missing.
    virtual void Delete(const std::string& key) = 0;
    virtual void Set(const std::string& key, const std::string& value) = 0;
};

class IAvatarFrameProvider {  // Each kind of frame has one.
public:
    virtual ~IAvatarFrameProvider() = default;
    virtual records::AvatarFrameType AvatarFrameType() const = 0;
    // Returns null if there is none.
    virtual Ref<records::BadgeFrame> GetFrame(const records::IBadgeDataExtra& id) = 0;
};

}  // namespace game::contracts
