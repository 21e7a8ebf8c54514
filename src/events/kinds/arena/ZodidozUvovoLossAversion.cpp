// Warns a player on a win streak that giving up resets the arena's multiplier.
#include "audio/Core.h"
#include "core/hud/lossaversion/LossAversionStates.h"
#include "events/hub/EventManager.h"
#include "events/kinds/arena/ZodidozUvovoEvent.h"
#include "events/ui/MultiplierLosingLossAversion.h"
#include "shared/contracts/ILossAversionPanel.h"

namespace game::events::arena {
namespace {

using records::LossAversionState;

class LossAversionStateZodidozUvovo : public hud::LossAversionStateBase {
public:
    LossAversionStateZodidozUvovo()
        : LossAversionStateBase(LossAversionState::ZodidozUvovo, "events/arena/LossPanel") {}

    bool CanBeShown() override {
        auto arena = m_eventManager->GetActiveEvent<ZodidozUvovoEvent>();
        return arena && m_eventManager->IsConfigurationParticipating("ZodidozUvovo") &&
               m_arenaManager->GetEventState(*arena)->WinStreak > 0;
    }

    std::optional<contracts::Parameters> GetAnalyticsData() override {
        auto arena = m_eventManager->GetActiveEvent<ZodidozUvovoEvent>();
        return ScoreAnalytics(arena ? arena->GetTokenMultiplier() : 0);
    }

private:
    Inject<EventManager> m_eventManager;
    Inject<ZodidozUvovoEventManager> m_arenaManager;
};

class ZodidozUvovoLossAversion : public MultiplierLosingLossAversion, public contracts::ILossAversionPanel {
public:
    void Setup(const Flow& flow) override {
        auto arena = m_arenaManager->GetEvent();
        if (!arena) return;
        int amount = arena->GetMultipliedScoreForDifficulty(static_cast<int>(flow.difficulty));
        Show(arena, amount, "EVENTS/ARCHERY_ARENA/LossAversion", m_arenaManager->GetEventState(*arena)->WinStreak,
             arena->winStreakMultipliers);
        audio::Core::PostEvent("event/2024/zodidozuvovo/sfx_lossaversion");
    }

private:
    Inject<ZodidozUvovoEventManager> m_arenaManager;
};

void InstallArenaLossAversion(Container& c) {
    hud::BindLossAversionState<LossAversionStateZodidozUvovo>(c, LossAversionState::ZodidozUvovo);
}

COMPONENT(ZodidozUvovoLossAversion);
INSTALLER("App", InstallArenaLossAversion);

}  // namespace
}  // namespace game::events::arena
