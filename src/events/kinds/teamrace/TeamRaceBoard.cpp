#include "events/kinds/teamrace/TeamRaceBoard.h"

#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "meta/shell/widgets/FrameBadge.h"

namespace game::events::teamrace {

using Race = TeamRaceLevelCollectionEvent;

bool TeamRaceLeaderboard::ShowMembers(const Race& race, bool hasEventEnded) {
    auto team = m_teamManager->EventTeam();
    auto model = New<LeaderboardControlModel>();
    auto& players = model->Leaderboard.emplace().players;
    if (team && race.playerScores) {
        auto members = team->Members();
        for (auto& entry : *race.playerScores) {
            auto member = std::ranges::find(members, entry.playerTag, &records::ITeamMember::PlayerTag);
            if (member == members.end()) continue;
            players.push_back((*member)->Convert2Player(entry.score));
            if (entry.playerTag == m_teamManager->OwnTag())
                model->PlayerPositionOneBased = static_cast<int>(players.size());
        }
    }
    if (players.empty()) return false;
    m_chests = race.contributionRewards;
    model->EventEnded = hasEventEnded;
    model->ShowPositionsRewards = false;
    SetModel(model);
    return true;
}

void TeamRaceLeaderboard::ShowTeams(const Race& race) {
    auto model = New<LeaderboardControlModel>();
    auto& players = model->Leaderboard.emplace().players;
    for (auto& team : race.leaderboard.teams)
        players.push_back({.name = team.name, .score = team.score, .avatar = team.emblem, .teamId = team.teamId});
    m_chests.clear();
    model->LeaderboardRewards = race.rewards;
    model->PlayerPositionOneBased = race.GetOwnTeamPosition() + 1;
    model->EventEnded = true;
    SetModel(model);
}

void TeamRaceLeaderboard::SetupRow(const LeaderboardControlModel& model, const Row& row, const records::Player& player,
                                   int index, bool localPlayer, const EventLeaderboardRow::Items& rewards) {
    auto chest = player.score > 0 ? RewardsOfPlace(m_chests, index) : EventLeaderboardRow::Items();
    row->Setup(player, index + 1, localPlayer, chest.empty() ? rewards : chest, model.ShowPositionsRewards,
               model.EventEnded, /*showChestForReward=*/!chest.empty());
}

namespace {

// A tap on the chest of a member's place shows what it holds.
class TeamRaceEventLeaderboardRow : public EventLeaderboardRow {
public:
    Ref<Entity> CreateChestItem(records::ChestType chestType, int position) override {
        auto chest = EventLeaderboardRow::CreateChestItem(chestType, position);
        auto icon = chest->FindInChildren<Image>();
        icon->SetTouchable(true);
        chest->FindOrAdd<Button>()->OnClick().Add([chest = Weak<Entity>(chest), items = m_rewardItems] {
            auto target = chest.Lock();
            auto tip = target ? ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(target->Name()) : nullptr;
            if (!tip) return;
            tip->Setup(items);
            tip->Owner()->SetPosition(target->Position());
        });
        return chest;
    }
};

// Shows a team in place of a player. The player's avatar is then the number of the team's badge.
class TeamRaceTeamBlock : public EventLeaderboardRow {
public:
    void Setup(const records::Player& team, int positionOneBased, bool isOwn, const Items& rewardItems,
               bool showPositionMedals, bool eventEnded, bool showChestForReward) override {
        EventLeaderboardRow::Setup(team, positionOneBased, isOwn, rewardItems, showPositionMedals, eventEnded,
                                   showChestForReward);
        PlayerName->SetText(team.name);
        Avatar.As<shell::FrameBadge>()->SetTeamBadge(team.avatar);
        RefreshEmblem("");
    }
};

COMPONENT(TeamRaceLeaderboard);
COMPONENT(TeamRaceEventLeaderboardRow);
COMPONENT(TeamRaceTeamBlock);

}  // namespace
}  // namespace game::events::teamrace
