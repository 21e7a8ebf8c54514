#include "events/cheats/CheatEventStrategy.h"

#include "engine/core/Game.h"
#include "events/hub/EventManager.h"
#include "shared/events/EventContracts.h"

namespace game::events {

constexpr int64_t HEAD_START = 100, LENGTH = 365 * DAY;  // In milliseconds.

std::string CheatEventStrategy::FindConfiguration(const Configurations& configurations) const {
    if (!m_bundle.empty()) return m_configuration;
    for (auto& config : configurations)
        if (m_configuration.empty() ? config->BundleSourceType() == m_source : config->Name() == m_configuration)
            return config->Name();
    return "";
}

Ref<Event> CheatEventStrategy::AddEvent(const Configurations& eventConfigs, const std::string& assetBundleName,
                                        const Arguments& args) {
    auto configuration = FindConfiguration(eventConfigs);
    if (configuration.empty()) {
        LogError("No event configuration found for " + Name());
        return nullptr;
    }
    auto& bundle = assetBundleName.empty() ? m_bundle : assetBundleName;
    auto evt = ReadTemplate(bundle.empty() ? configuration : bundle);
    if (!evt && !m_bundle.empty()) evt = ReadTemplate(configuration);  // All its bundles share one.
    if (!evt) evt = MakeDefault();
    if (!evt) {
        LogWarning("Couldn't find event template for config " + configuration + " with asset bundle " + bundle);
        return nullptr;
    }
    auto competition = evt.As<LeaderboardEvent>();
    if (competition && !competition->leaderboard) {  // Its popup has nothing to show without a group.
        competition->leaderboard = Leaderboard{{LocalPlayer()}};
        competition->position = 1;
    }
    Prepare(*evt, args);
    SetupEventBaseInfo(*evt, evt->configuration.empty() ? configuration : evt->configuration, bundle);
    Adjust(*evt);
    m_eventManager->AddCheatEvent(evt);
    return evt;
}

void CheatEventStrategy::SetupEventBaseInfo(Event& evt, const std::string& configuration,
                                            const std::string& assetBundle) {
    evt.start = std::llround(Time::Utc() * 1000) - HEAD_START;
    evt.end = evt.start + LENGTH;
    evt.SetId(EventsCheatHelper::GetEventName(configuration, assetBundle) + std::to_string(evt.start));
    evt.configuration = configuration;
    evt.groupId = "group-test";
    evt.assetBundle = assetBundle;
}

records::Player CheatEventStrategy::LocalPlayer() {
    records::Player player;
    player.name = m_playerProfile->GetPlayerName();
    player.tag = player.playerTag = m_playerProfile->GetPlayerTag();
    player.avatar = m_playerProfile->GetPlayerAvatar();
    return player;
}

const std::vector<Ref<IAddCheatEventStrategyBase>>& AddEventStrategyFactoryCheats::Strategies() {
    if (!m_strategies) m_strategies = m_container->ResolveAll<IAddCheatEventStrategyBase>();
    return *m_strategies;
}

Ref<IAddCheatEventStrategyBase> AddEventStrategyFactoryCheats::Create(IAddCheatEventStrategyBase::Source source) {
    auto& all = Strategies();
    auto found = std::ranges::find_if(all, [&](auto& strategy) { return strategy->BundleSourceType() == source; });
    return found == all.end() ? nullptr : *found;
}

static void InstallCheatStrategies(Container& c) { c.Single<AddEventStrategyFactoryCheats>(); }

INSTALLER("App", InstallCheatStrategies);

}  // namespace game::events
