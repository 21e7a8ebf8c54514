// Components that show or hide all children of their object, depending on the language or the platform.
#pragma once
#include "engine/scene/Component.h"

namespace game::ui {

class ToggleByLocale : public Component {
public:
    ENUM_MEMBER(ToggleActionType, EnableIfMatch, EnableIfNoMatch, DisableIfMatch, DisableIfNoMatch)

    void Describe(Fields& f) override { f("m_action", m_action)("m_Locales", m_locales); }

    void OnEnabled() override;
    void OnDisabled() override;

private:
    void Evaluate();

    ToggleActionType m_action = ToggleActionType::EnableIfMatch;
    std::vector<std::string> m_locales;
};

class ToggleByPlatform : public Component {
public:
    ENUM_MEMBER(PlatformType, Undefined, AndroidGoogle, AndroidAmazon, iOS, Editor)

    void Describe(Fields& f) override { f("m_action", m_action)("m_platforms", m_platforms); }

    void OnEnabled() override;

    // The system is named as by Machine::System.
    static PlatformType PlatformOf(std::string_view system, std::string_view distributionChannel);

private:
    ToggleByLocale::ToggleActionType m_action = ToggleByLocale::ToggleActionType::EnableIfMatch;
    std::vector<PlatformType> m_platforms;
};

class ConditionCheck {
public:
    ENUM_MEMBER(Condition, NA, EnableIfTrue, DisableIfTrue)

    static bool Check(Condition condition, bool state) {
        return condition == Condition::NA || state == (condition == Condition::EnableIfTrue);
    }
};

// Checks its condition against the cheats, which are off.
class CheatConditional : public Component {
public:
    void Describe(Fields& f) override { f("m_cheats", m_cheats); }

    void OnStart() override;

private:
    ConditionCheck::Condition m_cheats = ConditionCheck::Condition::NA;
};

}  // namespace game::ui
