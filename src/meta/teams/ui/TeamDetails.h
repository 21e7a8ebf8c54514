// The form in which a team's settings are entered. It edits a copy, so the team stays as it is until the server agrees.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Teams.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::choices {
class TeamCountryMapping;
}

namespace game::shell {
class FrameBadge;
}

namespace game::teams {

class TeamDetails : public runtime::SceneBehaviour {
public:
    static constexpr int LevelIncrease = 5;

    static bool IsLongEnough(std::string_view name);  // A name needs two characters.

    void Describe(Fields& f) override;
    void OnEnabled() override;

    void SetTeam(const records::Team& team);
    records::Team Team() const;  // Returns the record with all that was entered.

    void ResetValues() { SetTeam({}); }

    const Ref<shell::FrameBadge>& Badge() const { return m_emblem; }

    void IncreaseRequiredLevel();
    void DecreaseRequiredLevel();
    void ToggleTeamType();
    void ChooseEmblem();
    void ChooseRegion();
    void ValidateTeamName();
    void ValidateTeamDescription();

private:
    void Refresh();
    void OnEmblemChosen(int id);
    void OnRegionChosen(std::string code);

    Ref<choices::TeamCountryMapping> m_countryMapping;
    Ref<RichText> m_name, m_description;  // These are the labels of the two inputs.
    Ref<InputField> m_nameInput, m_descriptionInput;
    Ref<shell::FrameBadge> m_emblem;
    Ref<RichText> m_requiredLevelString;
    Ref<ui::LocalizedRichText> m_regionText, m_teamTypeString;
    Ref<RichText> m_tag, m_teamCreationCostText;  // A form may lack these two.
    records::Team m_team;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
};

}  // namespace game::teams
