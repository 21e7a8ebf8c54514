// The row of one team member, and the tab that lists the members of the player's own team.
#pragma once
#include "foundation/records/Teams.h"
#include "framework/runtime/SceneBehaviour.h"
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

std::string MemberCountText(const records::Team& team);  // For example "12/50".
bool ShowsGoldenNames(contracts::IEventQuery& query);    // Returns whether a season pass runs that makes names golden.

class TeamMemberBlock : public runtime::SceneBehaviour,
                        public contracts::IPlayerMedals,
                        public ui::IPlayerLevel,
                        public ui::IDynamicUpdate {
public:
    using OnClick = Action<const Ref<records::Member>&>;

    // Replaces the children of the root by one row for each member, best first. The row of localTag takes no taps.
    static void FillList(const Ref<Entity>& root, const Ref<TeamMemberBlock>& rowTemplate,
                         const Ref<Container>& services, const records::Team& team, const std::string& localTag,
                         const OnClick& onClick);

    void Describe(Fields& f) override;
    virtual void SetMemberInfo(const records::Member& member, int position, bool localPlayer);

    const records::PlayerMedalContainer& PlayerMedalContainer() override { return m_medals; }

    int Level() override { return m_level; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

private:
    void ShowAvatar(const records::Member& member, bool localPlayer);
    void ShowGoldenName(const records::Member& member, bool localPlayer);

    Ref<RichText> m_name, m_helpsCount, m_levelCount, m_nimbraPeakTrophiesCount, Position;
    Ref<shell::FrameBadge> m_badge;
    Ref<Entity> m_leaderIcon, m_levelInfo, m_levelInfoNimbraPeak, m_emblemContainer;
    Ref<Image> m_rowBackground, m_emblemImage;
    Ref<Sprite> m_localPlayerBackground, m_otherPlayerBackground;
    Ref<ui::CompositeStateSwitcher> m_goldenNameStateSwitcher;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<records::IBadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::IAlbumEmblemService> m_albumEmblemService{Optional};
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_nimbraAlbumDataProvider{Optional};

    records::PlayerMedalContainer m_medals;
    int m_level = 0;
    Actions<> m_onContentUpdate;
};

class MyTeamTab : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Refresh();

private:
    void UpdateTeamDetails(const records::Team& team);
    void UpdateMemberList(const records::Team& team);
    void OnMemberBlockClicked(const Ref<records::Member>& member);

    Ref<shell::FrameBadge> m_badge;
    Ref<RichText> m_teamName, m_memberCount;
    Ref<TeamMemberBlock> m_memberBlockExample;
    Ref<Entity> m_memberListRoot;
    Inject<TeamManager> m_teamManager;
    Inject<Container> m_diContainer;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Token m_subscription;
};

}  // namespace game::teams
