// TeamRacePositionView shows the own team's place and total in the race, and the prize for that place.
#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "events/kinds/teamrace/TeamRaceLevelCollectionEvent.h"
#include "events/ui/TeamEventView.h"
#include "framework/data/StoredFields.h"
#include "meta/economy/ItemViews.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/events/EventContracts.h"

namespace game::events::teamrace {
namespace {

class TeamRacePositionView : public Component, public ITeamEventView {
public:
    void Describe(Fields& f) override {
        STORED(m_standing, m_position, m_score, m_levelNotPassedInfo, m_rewardsContainer, m_rewardTemplate);
    }

    void Setup(const Ref<Event>& ev) override {
        using Race = TeamRaceLevelCollectionEvent;
        auto race = ev.As<Race>();
        auto teams = race->leaderboard.teams;
        std::ranges::stable_sort(teams, std::greater(), &Race::Team::score);
        auto team = m_teamManager->EventTeam();
        auto own = team ? std::ranges::find(teams, team->TeamId(), &Race::Team::teamId) : teams.end();
        m_standing->SetActive(own != teams.end());
        m_levelNotPassedInfo->SetActive(own == teams.end());
        if (own == teams.end()) return;

        auto index = static_cast<std::size_t>(own - teams.begin());
        m_position->SetText("#" + std::to_string(index + 1));
        m_score->SetText(std::to_string(race->totalScore));
        m_rewardsContainer->ClearChildren();
        if (index >= race->rewards.size() || !race->HasEnoughParticipants(*team)) return;
        for (auto& item : m_rewardManager->GetConvertedItems(race->rewards[index]))
            Instantiate(m_rewardTemplate, m_rewardsContainer)->Setup(item);
    }

private:
    Ref<Entity> m_standing, m_levelNotPassedInfo, m_rewardsContainer;
    Ref<RichText> m_position, m_score;
    Ref<economy::InventoryItemView> m_rewardTemplate;
    Inject<IEventTeamManager> m_teamManager;
    Inject<contracts::IRewardManager> m_rewardManager;
};

COMPONENT(TeamRacePositionView);

}  // namespace
}  // namespace game::events::teamrace
