// Tokens that arrive as items of the inventory are not stored there. They become score of their event.
#include "engine/core/Game.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IInventory.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {

class SeasonPassEvent;

namespace {

class EventTokenRewardHandler : public Object, public contracts::IEventTokenRewardHandler {
public:
    int GetLevelTokensForDifficulty(const Ref<Event>& ev, int difficulty, bool) override {
        using enum records::DifficultyLabelType;
        auto rewards = m_gameParameters->Data()->passLevelRewards;
        if (!rewards || !ev || !ev->IsDoublerEvent()) return 1;
        return std::max(1, difficulty == Bits(VeryHard) ? rewards->extreme
                           : difficulty == Bits(Hard)   ? rewards->hard
                                                        : rewards->normal);
    }

    void SendLevelCompleteTokenRewardsAnalytics() override {
        auto pass = m_eventManager->GetCurrentEventOf(&KeyName<SeasonPassEvent>, /*ignoreGameMode=*/false);
        if (!pass) return;
        auto counted = m_eventManager->RulesOf(*pass).TokenTarget(pass);
        int amount = GetLevelTokensForDifficulty(counted, Bits(m_coreManager->CurrentDifficultyLabel()),
                                                 /*firstAttempt=*/false);
        std::string source = counted == pass ? "season_pass_event" : "season_pass_challenge_event";
        m_inventory->SendItemGainAnalytics("season_pass_tokens", "season_pass_tokens", Doubled(*counted, amount),
                                           {"event_reward", source, counted->Id(), ""});
    }

protected:
    void AddTokenRewardsTo(TypeKey eventClass, int amount, const std::string& eventId) override {
        auto ev = m_eventManager->GetEventById(eventId);
        if (!ev || !EventClass::Cast(eventClass, ev))
            ev = m_eventManager->GetCurrentEventOf(eventClass, /*ignoreGameMode=*/false);
        if (!ev) return;
        auto target = m_eventManager->RulesOf(*ev).TokenTarget(ev);
        EventScores scores;
        scores.Set(target->Id(), Doubled(*target, amount));
        m_eventScoreHandler->SetEventScores(scores);
        m_eventManager->CheckEventRewards(target);
    }

    bool HasActiveEventOf(TypeKey eventClass) override {
        auto ev = m_eventManager->GetCurrentEventOf(eventClass, /*ignoreGameMode=*/true);
        return ev && !m_eventManager->HasEventEnded(ev);
    }

private:
    int Doubled(const Event& ev, int amount) {
        return ev.IsDoublerEvent() && m_passDoublerService->IsDoublerEnabled() ? amount * 2 : amount;
    }

    Inject<EventManager> m_eventManager;
    Inject<IEventScoreHandler> m_eventScoreHandler;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IInventory> m_inventory;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

void InstallTokenRewards(Container& c) { c.Single<EventTokenRewardHandler, contracts::IEventTokenRewardHandler>(); }

INSTALLER("App", InstallTokenRewards);

}  // namespace
}  // namespace game::events
