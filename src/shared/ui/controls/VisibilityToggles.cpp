#include "shared/ui/controls/VisibilityToggles.h"

#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/parameters/BuildConfig.h"

namespace game::ui {

static void ShowChildren(const Entity& parent, bool show) {
    for (auto& child : std::vector(parent.Children().begin(), parent.Children().end())) child->SetActive(show);
}

static bool ShouldShow(ToggleByLocale::ToggleActionType action, bool match) {
    using enum ToggleByLocale::ToggleActionType;
    if (action == EnableIfMatch || action == DisableIfNoMatch) return match;
    if (action == EnableIfNoMatch || action == DisableIfMatch) return !match;
    throw ArgumentError("The toggle action is out of range.");
}

void ToggleByLocale::OnEnabled() {
    Localizer::Instance()->OnLocalizationChanged().Add(this, &ToggleByLocale::Evaluate);
    Evaluate();
}

void ToggleByLocale::OnDisabled() {
    if (Localizer::HasInstance())
        Localizer::Instance()->OnLocalizationChanged().Remove(this, &ToggleByLocale::Evaluate);
}

void ToggleByLocale::Evaluate() {
    bool match = std::ranges::count(m_locales, Localizer::Instance()->CurrentLocale()) > 0;
    ShowChildren(*OwnerPtr(), ShouldShow(m_action, match));
}

COMPONENT(ToggleByLocale);

ToggleByPlatform::PlatformType ToggleByPlatform::PlatformOf(std::string_view system,
                                                            std::string_view distributionChannel) {
    if (system == "iOS") return PlatformType::iOS;
    if (system != "Android") return PlatformType::Undefined;
    return EqualsIgnoreCase(distributionChannel, "amazon") ? PlatformType::AndroidAmazon : PlatformType::AndroidGoogle;
}

void ToggleByPlatform::OnEnabled() {
    auto platform = PlatformOf(Machine::System(), parameters::BuildConfig::DistributionChannel);
    ShowChildren(*OwnerPtr(), ShouldShow(m_action, std::ranges::count(m_platforms, platform) > 0));
}

COMPONENT(ToggleByPlatform);

void CheatConditional::OnStart() { ShowChildren(*OwnerPtr(), ConditionCheck::Check(m_cheats, /*state=*/false)); }

COMPONENT(CheatConditional);

}  // namespace game::ui
