#include "meta/teams/ui/TeamDetails.h"

#include "engine/core/Game.h"
#include "engine/text/Font.h"
#include "engine/ui/InputField.h"
#include "framework/data/StoredFields.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/choices/ChoicePopups.h"
#include "meta/shell/widgets/FrameBadge.h"
#include "meta/teams/TeamManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::teams {

using records::TeamType;

static void KeepWhatCanBeShown(InputField& input, const RichText& label) {
    std::string filtered = data::StringUtils::FilterString(input.Text(), label.Font() ? label.Font() : Font::Main());
    if (filtered != input.Text()) input.SetSilently(filtered);
}

bool TeamDetails::IsLongEnough(std::string_view name) {
    std::size_t at = 0;
    if (!name.empty()) NextCodePoint(name, at);
    return at < name.size();
}

void TeamDetails::Describe(Fields& f) {
    STORED(m_countryMapping, m_name, m_description, m_nameInput, m_descriptionInput, m_emblem, m_requiredLevelString);
    STORED(m_regionText, m_teamTypeString, m_tag, m_teamCreationCostText);
    f.Operation("IncreaseRequiredLevel", this, &TeamDetails::IncreaseRequiredLevel);
    f.Operation("DecreaseRequiredLevel", this, &TeamDetails::DecreaseRequiredLevel);
    f.Operation("ToggleTeamType", this, &TeamDetails::ToggleTeamType);
    f.Operation("ChooseEmblem", this, &TeamDetails::ChooseEmblem);
    f.Operation("ChooseRegion", this, &TeamDetails::ChooseRegion);
    f.Operation("ValidateTeamName", this, &TeamDetails::ValidateTeamName);
    f.Operation("ValidateTeamDescription", this, &TeamDetails::ValidateTeamDescription);
}

void TeamDetails::OnEnabled() {
    if (m_teamCreationCostText)
        m_teamCreationCostText->SetText(std::to_string(m_gameParameters->Data()->TeamCreateCost));
    Refresh();
}

void TeamDetails::SetTeam(const records::Team& team) {
    m_team = team;
    m_nameInput->SetSilently(team.name);
    m_descriptionInput->SetSilently(team.description);
    if (m_tag) m_tag->SetText(team.tag);
    Refresh();
}

records::Team TeamDetails::Team() const {
    records::Team team = m_team;
    team.name = m_nameInput->Text();
    team.description = m_descriptionInput->Text();
    return team;
}

void TeamDetails::Refresh() {
    m_teamTypeString->SetText(m_team.type == TeamType::request ? TeamManager::ClosedTeamType
                                                               : TeamManager::OpenTeamType);
    m_requiredLevelString->SetText(std::to_string(m_team.requiredPlayerLevel));
    m_emblem->SetTeamBadge(m_team.emblem);
    m_regionText->SetText(m_countryMapping->GetLocalizationKey(m_team.country, /*showAny=*/false));
}

void TeamDetails::IncreaseRequiredLevel() {
    int& level = m_team.requiredPlayerLevel;
    level = std::min(level, m_coreProgress->PlayerLevel() - LevelIncrease) + LevelIncrease;
    Refresh();
}

void TeamDetails::DecreaseRequiredLevel() {
    int& level = m_team.requiredPlayerLevel;
    level = (std::max(level, 1) - 1) / LevelIncrease * LevelIncrease;
    Refresh();
}

void TeamDetails::ToggleTeamType() {
    m_team.type = m_team.type == TeamType::open ? TeamType::request : TeamType::open;
    Refresh();
}

void TeamDetails::ChooseEmblem() {
    ui::PopupHost::Show<choices::ChooseImagePopup>()->Setup(
        m_badgeSpriteMapping->TeamBadges, {this, &TeamDetails::OnEmblemChosen}, /*showNextUnlock=*/false);
}

void TeamDetails::OnEmblemChosen(int id) {
    if (id >= 0) m_team.emblem = id;
    Refresh();
}

void TeamDetails::ChooseRegion() {
    ui::PopupHost::Show<choices::ChooseRegionPopup>()->Setup(m_team.country, /*showAny=*/false,
                                                             {this, &TeamDetails::OnRegionChosen});
}

void TeamDetails::OnRegionChosen(std::string code) {
    if (!code.empty()) m_team.country = std::move(code);
    Refresh();
}

void TeamDetails::ValidateTeamName() { KeepWhatCanBeShown(*m_nameInput, *m_name); }

void TeamDetails::ValidateTeamDescription() { KeepWhatCanBeShown(*m_descriptionInput, *m_description); }

COMPONENT(TeamDetails);

}  // namespace game::teams
