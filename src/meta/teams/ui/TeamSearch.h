// The two tabs on which a player finds a team, their rows, and the panel that narrows a search.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "meta/teams/TeamRequest.h"
#include "shared/Forward.h"

namespace game::choices {
class TeamCountryMapping;
}

namespace game::shell {
class FrameBadge;
}

namespace game::teams {

class TeamJoinHandler;
class TeamManager;

class TeamBlock : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Team>& team, const Ref<TeamJoinHandler>& joinHandler);
    void UpdateButtonState();

private:
    void ShowInfo();
    void Join();

    Ref<shell::FrameBadge> m_badge;
    Ref<RichText> m_name, m_memberCount;
    Ref<Button> m_showInfoButton, m_joinButton;
    Inject<TeamManager> m_teamManager;
    Ref<Team> m_team;
    Ref<TeamJoinHandler> m_joinHandler;
};

class AdvancedTeamSearch : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void OnEnabled() override { Redraw(); }

    bool AdvancedSearchEnabled() const { return m_isOpen; }

    const AdvancedSearchParameters& GetSearchParameters() const { return m_searchParameters; }

    void ToggleAdvancedSearch();
    void ChooseRegion();
    void ChangeMinimumMembers(int by);
    void ChangeMaximumMembers(int by);
    void ToggleFullTeams();
    void ToggleClosedTeams();

private:
    void OnRegionChosen(std::string code);
    void Redraw();

    Ref<choices::TeamCountryMapping> m_countryMapping;
    Ref<Entity> m_advancedParametersContainer, m_showButton, m_closeButton;
    Ref<ui::LocalizedRichText> m_regionText, m_showFullText, m_showClosedText;
    Ref<RichText> m_minimumMembersText, m_maximumMembersText;
    AdvancedSearchParameters m_searchParameters;
    bool m_isOpen = false;
};

// Lists the recommended teams. It needs a TeamJoinHandler on its object.
class TeamsTab : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnUpdate() override;

protected:
    virtual void Reload() { BuildRecommendedTeamsList(); }

    virtual void CreateTeamList(const TeamList& teams);
    void BuildRecommendedTeamsList();
    // Clears the rows, shows the spinner and returns the handler of the answer. Only the latest request counts.
    Action<const TeamList&> StartLoading();

    Inject<TeamManager> m_teamManager;

private:
    Ref<Entity> m_teamsRoot, m_spinner;
    Ref<TeamBlock> m_teamBlockTemplate;
    float m_blockOffset = 15;  // The gap between rows.
    float m_spinSpeed = 15;    // In degrees a second.
    Inject<Container> m_diContainer;
    std::optional<double> m_lastUpdateTimestamp;  // In real seconds since the start.
    int m_requestCount = 0;
};

// Starts with the recommended teams, and searches by a keyword.
class SearchTab : public TeamsTab {
public:
    void Describe(Fields& f) override;
    void BuildSearchedTeamsList();

private:
    void Reload() override;
    void CreateTeamList(const TeamList& teams) override;

    Ref<InputField> m_input;
    Ref<AdvancedTeamSearch> m_advancedTeamSearch;
};

}  // namespace game::teams
