// The player's public identity and unlocks. They live in the preferences, and every player state is merged into them.
#pragma once
#include "foundation/records/Display.h"
#include "framework/signals/Disposables.h"
#include "server/state/IPlayerStateReader.h"
#include "shared/Forward.h"
#include "shared/bases/PlayerProfileBase.h"
#include "shared/contracts/IProfileSources.h"
#include "shared/events/EventContracts.h"

namespace game::contracts {
class ILeaguesDataContainer;
}  // namespace game::contracts

namespace game::records {
class RewardConfig;
}

namespace game::server {
class ClientOperationManager;
class ServerRequestHandler;
struct PlayerProfileResponse;
}  // namespace game::server

namespace game::player {

class PlayerProfile : public bases::PlayerProfileBase,
                      public runtime::IInitializableWithInit,
                      public events::IEventPlayerProfile,
                      public contracts::IEmblemTierAdvanceSync,
                      public server::IPlayerStateReader {
public:
    using Orbs = std::vector<records::OrbUnlockData>;

    struct PlayerProfileUpdated {};  // This signal follows each merge.

    void Init() override;
    void BeforeReset() override;

    // --- Identity
    std::string GetPlayerName() override;  // The first call for a new player stores a random name.
    void SetPlayerName(const std::string& name);
    bool HasServerSetPlayerName() override;
    static std::string GetRandomName();
    std::string GetPlayerTag() override;
    void SetPlayerTag(const std::string& tag);
    std::string GetPlayerId() override;
    int GetPlayerAvatar() override;
    void SetPlayerAvatarIndex(int index);
    int GetSelectedFrameType();
    void SetSelectedFrameType(int frameType);
    Ref<records::BadgeDataExtra> GetBadgeDataExtra(const Ref<records::BadgeData>& badge);
    bool HasGoldenNameLocal();

    // --- Unlocks and records
    std::vector<int> GetUnlockedAvatars() override;

    int GetUnlockedAvatarsAmount() override { return static_cast<int>(GetUnlockedAvatars().size()); }

    int GetNextLevelToUnlockAvatar();                      // Returns 0 when no level has one left.
    void SetUnlockedAvatars(const std::vector<int>& ids);  // It never locks an avatar.

    const Orbs& UnlockedOrbs() override { return m_unlockedOrbs; }

    Actions<const Orbs&>& OnUnlockedOrbsUpdated() override { return m_onUnlockedOrbsUpdated; }

    void SetUnlockedOrbs(Orbs orbs);
    void SetEventMedals(const std::map<std::string, int>& medals);
    void SetPlayerNimbraPeakData(const records::NimbraPeakPlayerData& data);
    void SetPlayerExpertModeData(const records::ExpertModePlayerData& data);
    void SaveUnlockData() override;
    void SaveMedalsData() override;
    void SaveNimbraPeakData() override;
    void SaveExpertModeData() override;

    // --- The ban from the chat. Its time is in milliseconds since 1970, and is compared with the device's clock.
    void SetSocialBanExpiryTime(int64_t time);
    int64_t GetSocialBanExpiryTime();
    bool IsSocialBanActive();

    // --- The game server
    Step PlayerStateStep() const override { return Step::Profile; }

    void ReadPlayerState(const server::PlayerStateResponse& state) override;
    void SetPlayerResponse(const server::PlayerProfileResponse& profile);
    // Stores the name and the avatar once the server has accepted them. The caller stores the frame type.
    void UpdatePlayerProfile(const std::string& newPlayerName, int newPlayerAvatar, int avatarFrameType,
                             Action<bool> onDone, bool silent = false);
    void UpdatePlayerAvatar(int newPlayerAvatar, int avatarFrameType, Action<bool> onDone);
    void EquipEmblemForTierAdvance(const std::string& nimbraAlbumEventId, const std::string& badgeId) override;

private:
    void Load();
    void OnUserSwitched();
    void StoreAccepted(const std::string& oldName, const std::string& name, int oldAvatar, int avatar);
    void SendAnalytics(const std::string& action, const std::string& value);
    void HandleEmblemEquipped(const std::string& badgeId);
    void SyncEmblem();
    void EquipQuietly(const std::string& badgeId);
    std::string GetBadgeIdForProfileSync();

    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IUserAccount> m_userAccount;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<contracts::IAnalyticsManager> m_analytics;
    Inject<contracts::ILeaguesDataContainer> m_leaguesData;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<server::ServerRequestHandler> m_serverRequestHandler;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<records::RewardConfig> m_rewardConfig;

    Orbs m_unlockedOrbs;
    Actions<const Orbs&> m_onUnlockedOrbsUpdated;
    signals::CompositeDisposable m_subscriptions;
    Token m_pendingEmblemSync;
    bool m_isEquippingQuietly = false;
    int m_login = 0;  // It rises with each change of the player, so that a late answer can be recognised.
};

}  // namespace game::player
