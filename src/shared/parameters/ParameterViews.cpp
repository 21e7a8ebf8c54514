#include "shared/parameters/ParameterViews.h"

#include "engine/core/Game.h"
#include "foundation/records/Display.h"
#include "shared/contracts/IWinStreak.h"

namespace game::parameters {

CONFIG_ASSET(GenericAmount);

float WinStreakVersion2SettingProvider::Setting(float records::WinStreakVersion2Cheats::* ofCheats,
                                                float WinStreakV2Config::* configured) const {
    constexpr float NOT_CONFIGURED = 1.2f;
    if (m_cheats && m_cheats->OverridesEnabled) return *m_cheats.*ofCheats;
    auto config = m_gameParameters ? m_gameParameters->Data()->WinStreakVersion2Config : nullptr;
    return config ? *config.*configured : NOT_CONFIGURED;
}

float WinStreakVersion2SettingProvider::BeamThickness() const {
    return Setting(&records::WinStreakVersion2Cheats::BeamThickness, &WinStreakV2Config::BeamThickness);
}

float WinStreakVersion2SettingProvider::GuskExplosionSize() const {
    return Setting(&records::WinStreakVersion2Cheats::GuskExplosionSize, &WinStreakV2Config::GuskExplosionSize);
}

bool WinStreakVersion2SettingProvider::ShouldUseWinStreak2Boosters(
    const Ref<contracts::IWinStreakEventManager>& manager) const {
    if (m_cheats && m_cheats->OverridesEnabled) return m_cheats->UseWinStreak2Boosters;
    return manager && manager->UseTovinWinStreak();
}

static void InstallParameterViews(Container& c) { c.Single<WinStreakVersion2SettingProvider>(); }

INSTALLER("App", InstallParameterViews);

}  // namespace game::parameters
