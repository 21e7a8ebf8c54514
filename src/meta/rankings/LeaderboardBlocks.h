// The rows of the top lists: one kind for a player and one for a team.
#pragma once
#include <variant>

#include "engine/scene/Entity.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "meta/rankings/LeaderboardResponses.h"
#include "shared/Forward.h"
#include "shared/ui/controls/PlayerWidgets.h"

namespace game::player {
class PlayerProfile;
}

namespace game::shell {
class FrameBadge;
}

namespace game::teams {
class TeamManager;
}

namespace game::rankings {

using LeaderboardEntry = std::variant<LeaderboardPlayerScore, LeaderboardTeamScore>;

class LeaderboardCommonBlock : public Component {
public:
    void Describe(Fields& f) override;

    virtual void SetEntry(const LeaderboardEntry& entry, int position, bool local);  // Only the derived classes can.
    virtual void OnClickRow();                                                       // Offers to show the entry's team.

    void SetPositionInfo(int lastPosition, int position);
    void SetLocalEntry(bool local);
    void ToggleEverything(bool toggle);
    static void ShowTeam(const Ref<teams::TeamManager>& teamManager, const std::string& teamId,
                         bool disableJoin = false);

protected:
    bool HasTeamId() const { return !m_teamId.empty() && m_teamId != "0"; }

    Ref<RichText> m_name, m_levelCount;
    Ref<shell::FrameBadge> m_badge;
    Inject<teams::TeamManager> m_teamManager;
    std::string m_teamId;

private:
    Ref<Image> m_rowBackground, m_placeMedal;
    Ref<Sprite> m_localPlayerBackground, m_otherPlayerBackground;
    std::vector<Ref<Sprite>> m_placeMedals;  // These go behind the numbers of the first places.
    Ref<RichText> Position, m_positionUpCount, m_positionDownCount;
    Ref<Entity> m_positionUp, m_positionDown, m_positionSame;
    std::vector<Ref<Entity>> m_toggleableSceneObjects;
    ui::LocalizationKey ShowTeamLocalizationKey;
};

class LeaderboardTeamBlock : public LeaderboardCommonBlock {
public:
    void OnEnabled() override;
    void SetEntry(const LeaderboardEntry& entry, int position, bool local) override;
    void OnClickRow() override;
    void SetTeamInfo(const LeaderboardTeamScore& team, int position, bool ownTeam);
};

class LeaderboardPlayerBlock : public LeaderboardCommonBlock,
                               public contracts::IPlayerMedals,
                               public ui::IPlayerLevel,
                               public ui::IDynamicUpdate {
public:
    static bool HasActiveSeasonPass(int64_t seasonPassExpiry);

    void Describe(Fields& f) override;
    void SetEntry(const LeaderboardEntry& entry, int position, bool local) override;
    void OnClickRow() override;
    void SetPlayerInfo(const LeaderboardPlayerScore& player, int position, bool localPlayer);

    const records::PlayerMedalContainer& PlayerMedalContainer() override { return m_medals; }

    int Level() override { return m_level; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

private:
    void ShowOwnProfile();
    void ShowOtherProfile(const LeaderboardPlayerScore& player);
    void HandleGoldenName(const LeaderboardPlayerScore& player, bool localPlayer);
    void RefreshEmblem(const std::string& badgeId);
    void ShowProfileOfMember(const std::string& tag);

    Ref<RichText> m_teamName, m_nimbraPeakCount;
    Ref<ui::UIPlayerMedalsContainer> m_uiPlayerMedalsContainer;
    Ref<Entity> m_levelInfo, m_levelInfoNimbraPeak, m_emblemContainer;
    Ref<ui::CompositeStateSwitcher> m_goldenNameStateSwitcher;
    Ref<Image> m_emblemImage;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_albumDataProvider{Optional};

    std::optional<LeaderboardPlayerScore> m_player;
    records::PlayerMedalContainer m_medals;
    int m_level = 0;
    Actions<> m_onContentUpdate;
};

}  // namespace game::rankings
