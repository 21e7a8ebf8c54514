#include "meta/shell/widgets/SmallViews.h"

#include <charconv>

#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/popups/PreLevelBoosterButton.h"

namespace game::shell {

void ChinaModeConditional::Resolve() {
    Owner()->SetActive(m_gameParameters->Data()->EnableChinaMode == m_enableOnChinaMode);
}

COMPONENT(ChinaModeConditional);

// --- UserPrefsConditional

void UserPrefsConditional::Describe(Fields& f) {
    STORED(m_key, m_value, m_match);
    f("ToggleSelf", m_toggleSelf);
}

void UserPrefsConditional::OnStart() {
    m_userPrefs->OnBeforeSave().Add(this, &UserPrefsConditional::UpdateVisibility);
    UpdateVisibility();
}

void UserPrefsConditional::OnDestroyed() {
    if (m_userPrefs) m_userPrefs->OnBeforeSave().Remove(this, &UserPrefsConditional::UpdateVisibility);
}

bool UserPrefsConditional::HasWantedValue() const {
    int number = 0;
    const char* end = m_value.data() + m_value.size();
    auto parsed = std::from_chars(m_value.data(), end, number);
    if (parsed.ec == std::errc() && parsed.ptr == end) return m_userPrefs->GetInt(m_key, -9999) == number;
    return m_userPrefs->GetString(m_key, "<NA>") == m_value;
}

void UserPrefsConditional::UpdateVisibility() {
    bool show = m_userPrefs->HasString(m_key) && ui::ConditionCheck::Check(m_match, HasWantedValue());
    if (m_toggleSelf) return Owner()->SetActive(show);
    for (std::size_t i = 0; i < Owner()->ChildCount(); ++i) Owner()->Child(i)->SetActive(show);
}

COMPONENT(UserPrefsConditional);

// --- PlayerSaveFileInfo

void PlayerSaveFileInfo::Describe(Fields& f) {
    f("PlayerNameLabel", m_playerNameLabel)("PlayerXPLevelLabel", m_playerXpLevelLabel)("PlayerAvatar", m_playerAvatar);
    f("SagaLevelNumberLabel", m_sagaLevelNumberLabel)("SaveFileTypeLabel", m_saveFileTypeLabel);
    f("LocalProgressKey", m_localProgressKey)("CloudProgressKey", m_cloudProgressKey);
}

void PlayerSaveFileInfo::SetSaveFileInfo(const SaveFileInfo& saveInfo, int progressType,
                                         records::IBadgeSpriteMapping& badgeSpriteMapping) {
    m_playerNameLabel->SetText(saveInfo.playerName);
    m_playerAvatar->SetBadge(badgeSpriteMapping.GetPlayerBadge(saveInfo.avatarIndex));
    m_playerXpLevelLabel->SetText(std::to_string(saveInfo.playerLevel));
    m_sagaLevelNumberLabel->SetArgument("LevelNumber", saveInfo.sagaLevel);
    m_saveFileTypeLabel->SetKey((progressType == 0 ? m_localProgressKey : m_cloudProgressKey).Value);
}

COMPONENT(PlayerSaveFileInfo);

// --- PreLevelBoosterTutorial

void PreLevelBoosterTutorial::Describe(Fields& f) {
    HintPlayPanelControl::Describe(f);
    STORED(m_reference, m_buttonTransform, m_textTransform, m_image);
}

void PreLevelBoosterTutorial::OnAwake() {
    constexpr float TEXT_BELOW_BUTTON = 350;
    HintPlayPanelControl::OnAwake();
    m_buttonTransform->SetPosition(m_reference->Owner()->Position());
    m_image->SetSprite(m_reference->GetCurrentBoosterImage());
    m_textTransform->SetLocalPosition({0, m_buttonTransform->LocalPosition().y - TEXT_BELOW_BUTTON});
}

COMPONENT(PreLevelBoosterTutorial);

}  // namespace game::shell
