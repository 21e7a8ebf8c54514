#include "events/kinds/piggybank/PiggyBankEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "events/kinds/piggybank/PiggyBankEventPopup.h"
#include "framework/data/DateTime.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/skins/EventSkin.h"

namespace game::events::piggybank {

using records::EventStatus;
using records::EventType;

// --- The event

PiggyBankEvent::PiggyBankEvent() {
    eventType = EventType::PiggyBank;
    configuration = "PiggyBank";
}

void PiggyBankEvent::CoinConversionFactors::Describe(Fields& f) {
    STORED(normalDifficultyRewards, hardDifficultyRewards, extremeDifficultyRewards);
}

void PiggyBankEvent::Describe(Fields& f) {
    SinglePlayerEvent::Describe(f);
    STORED(progress, difficultyToCoinConversion, normalDifficultyIndex, hardDifficultyIndex, extremeDifficultyIndex);
    STORED(shopConfigProduct, piggyCapacity, allowPurchaseThreshold, purchaseLimit, completionTimeMinutes);
}

void PiggyBankEvent::Setup(const Ref<IEventManager>& manager) {
    SinglePlayerEvent::Setup(manager);
    manualClaiming = true;
    rewards.emplace();
}

bool PiggyBankEvent::IsPlayerEligible() const {
    return SinglePlayerEvent::IsPlayerEligible() && StatusMatches(EventStatus::EventEligible);
}

bool PiggyBankEvent::HasReachedNewTier() const {
    return Manager().As<PiggyBankEventManager>()->HasReachedNewTier(*this);
}

float PiggyBankEvent::GetProgressToNextReward(int score) const {
    return static_cast<float>(score) / static_cast<float>(std::max(piggyCapacity, 1));
}

bool PiggyBankEvent::RequiresToShowPopup(bool& handled) const {
    handled = true;
    if (StatusMatches(EventStatus::Ended)) return HasLastChance();
    return !StatusMatches(EventStatus::InfoSeen) || HasReachedNewTier();
}

contracts::Parameters PiggyBankEvent::GetProgressAnalyticsParameters(int) const {
    return {{"piggy_bank_limit", std::to_string(piggyCapacity)},
            {"piggy_bank_purchase_threshold", std::to_string(allowPurchaseThreshold)},
            {"piggy_bank_purchase_number", std::to_string(progress.purchaseCount)},
            {"event_complete_status", fmt::format("{:.3f}", GetProgressToNextReward(progress.balance))},
            {"score_count", std::to_string(progress.balance)},
            {"event_purchase", ""}};
}

contracts::Parameters PiggyBankEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    return GetProgressAnalyticsParameters(-1);
}

// --- The manager

namespace {

constexpr const char* POPUP_SHOW_TIME_KEY = "PiggyBank_PopupShowTime";

std::string FullShownKey(const Event& evt) { return evt.Id() + "_piggyFullShown"; }

std::string ThresholdShownKey(const Event& evt) { return evt.Id() + "_piggyThresholdShown"; }

int64_t DeviceTime() { return data::DateTimeUtils::ToMillisSinceEpoch(data::DateTime::UtcNow()); }

}  // namespace

bool PiggyBankEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& pig = Typed(evt);
    auto& coins = pig.difficultyToCoinConversion;
    bool isComplete = pig.piggyCapacity > 0 && !coins.normalDifficultyRewards.empty() &&
                      !coins.hardDifficultyRewards.empty() && !coins.extremeDifficultyRewards.empty();
    if (!isComplete) LogWarning("The piggy bank " + evt.Id() + " has no capacity or no coins, and is skipped.");
    return isComplete;
}

void PiggyBankEventManager::ApplyScore(Event& evt, int score) {
    auto& pig = dynamic_cast<PiggyBankEvent&>(evt);
    pig.progress.balance =
        static_cast<int>(std::min<int64_t>(int64_t(pig.progress.balance) + score, pig.piggyCapacity));
}

int PiggyBankEventManager::GetCoinsForDifficulty(const PiggyBankEvent& evt, int difficulty) {
    auto& coins = evt.difficultyToCoinConversion;
    auto pick = [](const std::vector<int>& from, int index) {
        return from[static_cast<std::size_t>(std::max(index, 0)) % from.size()];
    };
    if (difficulty == 1) return pick(coins.hardDifficultyRewards, evt.hardDifficultyIndex);
    if (difficulty == 2) return pick(coins.extremeDifficultyRewards, evt.extremeDifficultyIndex);
    return pick(coins.normalDifficultyRewards, evt.normalDifficultyIndex);
}

bool PiggyBankEventManager::HasReachedNewTier(const PiggyBankEvent& evt) {
    if (evt.IsFull())
        return !m_userPrefs->GetBool(FullShownKey(evt)) ||
               DeviceTime() - m_userPrefs->GetLong(POPUP_SHOW_TIME_KEY) > DAY;
    return evt.CanBeBought() && !m_userPrefs->GetBool(ThresholdShownKey(evt));
}

void PiggyBankEventManager::SaveThresholdShown(const PiggyBankEvent& evt) {
    m_userPrefs->SetBool(ThresholdShownKey(evt), true);
}

void PiggyBankEventManager::SaveFullPopupShown(const PiggyBankEvent& evt) {
    m_userPrefs->SetLong(POPUP_SHOW_TIME_KEY, DeviceTime());
    m_userPrefs->SetBool(FullShownKey(evt), true);
}

void PiggyBankEventManager::ResetOnPurchase(const PiggyBankEvent& evt) {
    m_userPrefs->SetBool(ThresholdShownKey(evt), false);
    m_userPrefs->SetBool(FullShownKey(evt), false);
}

std::string PiggyBankEventManager::GetPiggyBankProductId() {
    auto forSale = std::ranges::find_if(
        Events(), [&](auto& evt) { return IsEventOnTime(*evt) && Typed(*evt).CanBeBought() && IsEventEligible(*evt); });
    return forSale == Events().end() ? "" : Typed(**forSale).shopConfigProduct;
}

// --- What the hub asks

namespace {

class PiggyBankRules : public EventRules {
public:
    PiggyBankRules() : EventRules(EventType::PiggyBank) {}

    int Points(const Ref<Event>& ev, const Stats&) override {
        return PiggyBankEventManager::GetCoinsForDifficulty(Pig(*ev), Difficulty());
    }

    void AfterRecord(const Ref<Event>&, int score) override { m_userData->Set(PiggyBankEvent::LEVEL_COINS_KEY, score); }

    void AfterScore(const Ref<Event>& ev) override { m_eventManager->SendEventProgressAnalytics(ev); }

    bool CountsAsLoss(const Event&) override { return false; }

    bool ShowsLostTokens(const Event&) override { return false; }

    std::optional<Ref<Sprite>> TokenIcon(const Ref<Event>& ev, skins::EventSkin&) override {
        return m_eventManager->GetPreLevelTokenSprite(ev, Difficulty());
    }

    int PreLevelSprite(const Event& ev, int difficulty) override {
        if (Pig(ev).IsFull()) return PiggyBankEvent::FULL_BANK_TOKEN_INDEX;
        return difficulty < PiggyBankEvent::FULL_BANK_TOKEN_INDEX ? difficulty : 0;
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool, int difficulty) override {
        return PreLevelEntry{.amount = PiggyBankEventManager::GetCoinsForDifficulty(Pig(ev), difficulty),
                             .showsAmount = true};
    }

    bool IsFull(const Event& ev) override { return Pig(ev).IsFull(); }

    int LevelGain(const Event&, bool clear) override {
        int coins = m_userData->GetInt(PiggyBankEvent::LEVEL_COINS_KEY);
        if (clear && coins > 0) m_userData->Set(PiggyBankEvent::LEVEL_COINS_KEY, 0);
        return coins;
    }

    bool CalmsBadge(const ui::Popup& popup) override { return dynamic_cast<const PiggyBankEventPopup*>(&popup); }

private:
    static const PiggyBankEvent& Pig(const Event& ev) { return dynamic_cast<const PiggyBankEvent&>(ev); }

    // The badge also asks at home, where there is no level.
    int Difficulty() {
        return m_coreManager->IsTevikLevelLoaded() ? static_cast<int>(m_coreManager->CurrentDifficultyLabel()) : 0;
    }

    Inject<EventManager> m_eventManager;
    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::ICoreManager> m_coreManager;
};

void InstallPiggyBank(Container& c) {
    c.Single<PiggyBankEventManager, EventKindManager, contracts::IPiggyBankAnalytics>();
    c.Single<PiggyBankRules, EventRules>();
}

EVENT_CLASS(PiggyBankEvent);
EVENT_LIST(16, "piggyBankEvents", PiggyBankEvent);
INSTALLER("App", InstallPiggyBank, 1013);

}  // namespace
}  // namespace game::events::piggybank
