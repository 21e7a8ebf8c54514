// Small views for scenes and popups: two conditional switches, the summary of a save, and the hint at a booster.
#pragma once
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"
#include "shared/ui/controls/VisibilityToggles.h"
#include "shared/ui/popups/HintPlayPanelControl.h"

namespace game::ui {
class PreLevelBoosterButton;
}  // namespace game::ui

namespace game::shell {

// Shows its object only in the build for one market, or only outside it.
class ChinaModeConditional : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("EnableOnChinaMode", m_enableOnChinaMode); }

    void OnAwake() override { Resolve(); }

    void Resolve();

private:
    bool m_enableOnChinaMode = false;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

// Shows its object or its children depending on one preference. It checks again before each save.
class UserPrefsConditional : public Component {
public:
    void Describe(Fields& f) override;
    void OnStart() override;
    void OnDestroyed() override;

    void UpdateVisibility();

private:
    bool HasWantedValue() const;

    std::string m_key, m_value;
    ui::ConditionCheck::Condition m_match = ui::ConditionCheck::Condition::NA;
    bool m_toggleSelf = false;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

// Describes a local or a cloud save, so that the player can choose one. Its template is ui/home/PlayerSaveFileInfo.
class PlayerSaveFileInfo : public runtime::SceneBehaviour {
public:
    struct SaveFileInfo {
        std::string playerName;
        int avatarIndex = 0, playerLevel = 0, sagaLevel = 0;
    };

    void Describe(Fields& f) override;

    // A progress type of 0 means the local save, and any other the cloud save.
    void SetSaveFileInfo(const SaveFileInfo& saveInfo, int progressType,
                         records::IBadgeSpriteMapping& badgeSpriteMapping);

private:
    Ref<RichText> m_playerNameLabel, m_playerXpLevelLabel;
    Ref<ui::LocalizedRichText> m_sagaLevelNumberLabel, m_saveFileTypeLabel;
    Ref<ui::FrameBadgeBase> m_playerAvatar;
    ui::LocalizationKey m_localProgressKey, m_cloudProgressKey;
};

// The hint that points at one booster button of the play popup.
class PreLevelBoosterTutorial : public ui::HintPlayPanelControl {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

private:
    Ref<ui::PreLevelBoosterButton> m_reference;
    Ref<Entity> m_buttonTransform, m_textTransform;
    Ref<Image> m_image;
};

}  // namespace game::shell
