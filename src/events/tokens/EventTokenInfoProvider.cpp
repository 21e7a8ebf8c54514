// Lists the tokens that the player's events pay: before a level, after a win, and before a level is given up.
#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "events/framework/SinglePlayerEvent.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/skins/EventSkin.h"

namespace game::events {
namespace {

using records::TokenInfo;
using Place = PreLevelEntry::Place;
using Stats = server::CollectableStats;

// These types show tokens around a level unless their rules say otherwise.
bool IsTokenEventType(records::EventType type) {
    using enum records::EventType;
    // clang-format off
    constexpr std::array TYPES = {
        Rusk, Quillo, Gusk, Special, Shop, Level, SeasonPass, FlashRace, Wager, NimbraHeist, KiteFestival, MusicBoxes,
        PiggyBank, Photoshoot, ReverOzuz, Milestone, HatchlingHideaway, FlockRush, ZodidozUvovo, ProgressOffer,
        FlowerCoop, NimbraPass, RankedLeague, NimbraPeak};
    // clang-format on
    return std::ranges::count(TYPES, type) > 0;
}

class EventTokenInfoProvider : public Object, public contracts::IEventTokenInfoProvider {
public:
    Tokens GetTokenEarnedData(const Ref<contracts::IPlayerStatistics>& playerStats) override {
        Tokens tokens;
        auto stats = Parse(playerStats);
        ForEachEvent(TokenList::Earned, [&](const Ref<Event>& ev) {
            if (auto token = MakeEarned(ev, stats, /*isLevelComplete=*/true)) tokens.push_back(token);
        });
        return tokens;
    }

    Tokens GetTokenPreLevelData(bool firstAttempt, int difficulty) override {
        std::map<Place, Tokens> groups;
        ForEachEvent(TokenList::PreLevel, [&](const Ref<Event>& ev) {
            auto entry = m_eventManager->RulesOf(*ev).PreLevelToken(*ev, firstAttempt, difficulty);
            if (!entry) return;
            auto& group = groups[entry->place];
            auto token = MakePreLevel(ev, *entry, firstAttempt, difficulty);
            group.insert(entry->place == Place::Back ? group.end() : group.begin(), token);
        });
        Tokens tokens;
        for (auto place : {Place::Pass, Place::AfterPasses, Place::Back})
            std::ranges::copy(groups[place], std::back_inserter(tokens));
        return tokens;
    }

    Tokens GetTokenLossAversionData(const Ref<contracts::IPlayerStatistics>& playerStats) override {
        Tokens tokens;
        auto stats = Parse(playerStats);
        ForEachEvent(TokenList::LossAversion, [&](const Ref<Event>& ev) {
            if (auto token = MakeAtStake(ev, stats)) tokens.push_back(token);
        });
        return tokens;
    }

private:
    static Stats Parse(const Ref<contracts::IPlayerStatistics>& playerStats) {
        return server::LevelCompleteOperationBase::ParseCollectableStatistics(playerStats);
    }

    bool IsApplicable(const Ref<Event>& ev, TokenList list) {
        if (ev->ChallengeLocked() || ev->AllEventRewardsClaimed() || m_eventManager->HasEventEnded(ev)) return false;
        if (ev->configuration == "SeasonPassChallenge" &&
            m_clientOperationManager->LastSyncStatus() == records::SyncStatus::Failed)
            return false;
        bool byDefault = list == TokenList::LossAversion || IsTokenEventType(ev->eventType);
        return m_eventManager->GetEventSkin(ev) &&
               m_eventManager->RulesOf(*ev).ShowsTokens(*ev, list).value_or(byDefault);
    }

    // One broken event must not take the tokens of the others with it.
    template <class F> void ForEachEvent(TokenList list, F visit) {
        for (auto& ev : m_eventManager->GetAllParticipatingEvents(/*onlyEligible=*/true))
            Guarded("EventTokenInfoProvider", [&] {
                if (IsApplicable(ev, list)) visit(ev);
            });
    }

    Ref<TokenInfo> MakeToken(const Ref<Event>& ev, int amount) {
        auto config = m_eventManager->GetConfiguration(ev);
        auto token = New<TokenInfo>();
        token->Amount = token->AnalyticsAmount = amount;
        token->ScoreMultiplier = 1;
        token->HasMoveLeft = ev->movesLeftMax > 0;
        token->EventName = config->Skin()->EventNameLocalizationKey;
        token->RawEventName = ev->configuration;
        token->Prefix = ev->TokenPrefix();
        token->ExtraTextOnTop = ev->TokenExtraText();
        if (config->CustomInfoPopupType() == contracts::EventPopupType::CustomPopup)
            token->EventInfoPopup = config->CustomInfoPopup();
        return token;
    }

    // A level that is not complete is one that is about to be given up.
    Ref<TokenInfo> MakeEarned(const Ref<Event>& ev, const Stats& stats, bool isLevelComplete) {
        auto& rules = m_eventManager->RulesOf(*ev);
        auto token = MakeToken(ev, m_eventManager->ScoreForLevel(ev, stats, /*endOfLevelSeasonPassTokens=*/true));
        token->HideAmount = m_eventManager->GetEventSkin(ev)->HideTokenAmount();
        bool hasPassDoubler = ev->IsDoublerEvent() && m_passDoublerService->IsDoublerEnabled();
        token->Sprite = m_eventManager->GetTokenIconSprite(
            ev, !hasPassDoubler && m_coreManager->GetLastCompletedLevelAttemptCount() < 2);
        if (hasPassDoubler) {
            token->Amount = token->AnalyticsAmount = token->Amount / 2;
            token->Duration = InSeconds(HOUR);
            return token;
        }
        token->HasScoreDoubler = m_eventManager->HasDoubledOrMultipliedScoreAvailable(
            ev, isLevelComplete, /*isMultiTokenLossAversion=*/!isLevelComplete);
        if (auto tiers = ev.As<SinglePlayerTierEvent>(); tiers && token->HasScoreDoubler)
            token->ScoreMultiplier = tiers->TokenMultiplier();
        if (!rules.AdjustEarned(*ev, stats, isLevelComplete, *token)) return nullptr;
        token->ShowDoublerBackgroundAndUseDoublerStyleBlip = rules.UsesDoublerStyle(*ev, token->HasScoreDoubler);
        return token;
    }

    Ref<TokenInfo> MakePreLevel(const Ref<Event>& ev, PreLevelEntry entry, bool firstAttempt, int difficulty) {
        if (entry.place == Place::Pass) {
            entry.showsAmount = true;
            entry.amount = m_tokenRewardHandler->GetLevelTokensForDifficulty(ev, difficulty, firstAttempt);
            entry.duration = m_passDoublerService->GetDoublerTimeLeft();
        }
        auto token = MakeToken(ev, entry.amount);
        token->HideAmount = !entry.showsAmount;
        token->ScoreMultiplier = entry.multiplier;
        token->Duration = entry.duration;
        if (entry.hasDoublerIcon) token->DoublerIcon = m_eventManager->GetEventSkin(ev)->TokenDoublerBackgroundSprite();
        token->Sprite = m_eventManager->GetPreLevelTokenSprite(ev, entry.spriteDifficulty.value_or(difficulty));
        if (!token->Sprite) token->Sprite = m_eventManager->GetTokenIconSprite(ev, firstAttempt);
        token->HasScoreDoubler =
            entry.isDoubled || m_eventManager->HasDoubledOrMultipliedScoreAvailable(ev, /*levelCompleted=*/false,
                                                                                    /*isMultiTokenLossAversion=*/false);
        token->ShowDoublerBackgroundAndUseDoublerStyleBlip =
            m_eventManager->RulesOf(*ev).UsesDoublerStyle(*ev, token->HasScoreDoubler);
        return token;
    }

    // It is the larger of what the level has earned so far and what the play popup promised.
    Ref<TokenInfo> MakeAtStake(const Ref<Event>& ev, const Stats& stats) {
        auto& rules = m_eventManager->RulesOf(*ev);
        int difficulty = Bits(m_coreManager->CurrentDifficultyLabel());
        bool firstAttempt =
            m_playerStatistics->IsFirstTryAttempt(m_coreManager->CurrentLevelNumber(), /*zeroBased=*/false);
        auto token = MakeEarned(ev, stats, /*isLevelComplete=*/false);
        if (auto entry = rules.PreLevelToken(*ev, firstAttempt, difficulty)) {
            auto promised = MakePreLevel(ev, *entry, firstAttempt, difficulty);
            if (!token || promised->Amount > token->Amount) token = promised;
        }
        if (!token) return nullptr;
        auto amount = token->Amount > 0 ? std::to_string(token->Amount * token->ScoreMultiplier) : "";
        token->OverrideAmountText = rules.LossText(*ev).value_or(amount);
        return token;
    }

    Inject<EventManager> m_eventManager;
    Inject<contracts::IEventTokenRewardHandler> m_tokenRewardHandler;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    Inject<server::ClientOperationManager> m_clientOperationManager;
};

void InstallTokenInfo(Container& c) { c.Single<EventTokenInfoProvider, contracts::IEventTokenInfoProvider>(); }

INSTALLER("App", InstallTokenInfo);

}  // namespace
}  // namespace game::events
