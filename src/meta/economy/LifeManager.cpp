/*
 * Keeps a count of lives and the time of the last refill in the user preferences, and works out
 * which lives are due when the count is asked for, without a running timer. Load restores the
 * cached maximums, and UpdateLivesCount then moves the refill time on, adds the lives due and
 * drops an expired raised maximum. Changes to the count pass through StoreLives, while listeners
 * learn of them by InventoryLivesChangedEvent. Init must run before lives can refill, and Reset
 * makes another Init possible.
 */
#include "meta/economy/LifeManager.h"

#include "engine/core/Game.h"
#include "foundation/records/TimedItems.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/UserSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/floaters/RewardObjectTargets.h"

namespace game::economy {
namespace {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;
using ProgressItem = records::InventoryEnums::ProgressItemID;

// Values under these keys outlive the session, so renaming a key makes the stored value read as
// missing.
constexpr const char *LIVES_KEY = "Lives", *REFILL_TIME_KEY = "LastRefillTime";
constexpr const char *BASE_MAX_KEY = "BaseMaxLives", *OVERRIDE_KEY = "OverrideMaxLives";
constexpr const char* UNLIMITED_END_KEY = "UnlimitedLivesEnd";  // This one is in the user data, in milliseconds.
constexpr const char* FULL_NOTIFICATION = "Lives_Full";
// Used until a login has stored the configured maximum.
constexpr int DEFAULT_MAX_LIVES = 5;

// Milliseconds here, seconds in the next function. Refill times are stored in seconds, while the
// expiry of a raised maximum is compared in milliseconds.
int64_t NowMs() { return bases::ClientOperationManagerBase::ServerUtcTime(); }

int64_t NowSeconds() { return bases::ClientOperationManagerBase::ServerUtcTimeSeconds(); }

}  // namespace

void LifeManager::Init() {
    // The flag is set before Load runs, because UpdateLivesCount does nothing while it is false. A
    // second Init without a Reset returns here and so connects no signal twice.
    if (std::exchange(m_isInit, true)) return;
    Load();
    m_subscriptions = {Signals::Connect("OnOsprinLoginSuccess", {this, &LifeManager::OnLoginSuccess}),
                       Signals::Connect<UserSwitchedEvent>(this, &LifeManager::Load)};
}

void LifeManager::Load() {
    m_cachedBaseMaxLives = m_userPrefs->GetInt(BASE_MAX_KEY, DEFAULT_MAX_LIVES);
    // Cleared first, so that after a user switch the former user's raised maximum does not survive
    // a missing or unreadable entry.
    m_cachedOverrideMaxLives.reset();
    if (auto text = m_userPrefs->GetString(OVERRIDE_KEY); !text.empty()) {
        try {
            m_cachedOverrideMaxLives = FromJson<server::OverrideMaxLivesResponse>(text);
        } catch (const JsonError&) { LogError("Couldn't deserialize cachedMaxLivesJson: " + text); }
    }
    if (m_userPrefs->GetLong(REFILL_TIME_KEY) != 0) {
        UpdateLivesCount();
    } else {
        // No refill time means a first start, which begins with full lives. The time must be set
        // before AddLives, whose event path runs UpdateLivesCount: with a time of 0 it would find
        // every interval since 1970 due.
        RestartRefill();
        AddLives(MaxLives(), records::AddLifeUpdateMode::Immediate, /*ignoreMaxLives=*/false);
    }
    // Needed even after the update above, which stores nothing if no life was due.
    m_visibleLives = StoredLives();
}

void LifeManager::Reset() {
    m_isInit = false;
    for (auto& subscription : std::exchange(m_subscriptions, {})) subscription.Dispose();
    m_floaterArrival.Dispose();
    m_cachedOverrideMaxLives.reset();
    m_cachedBaseMaxLives = 0;
}

void LifeManager::OnLoginSuccess() {
    m_visibleLives = StoredLives();
    // Without any life nobody could play, whatever the configuration says.
    if (int maxLives = std::max(1, m_gameParameters->MaxLives()); maxLives != m_cachedBaseMaxLives) {
        m_cachedBaseMaxLives = maxLives;
        // Stored so that the next start has the configured maximum before its login. A lower
        // maximum takes no lives away, since AddLives never reduces the count.
        m_userPrefs->SetInt(BASE_MAX_KEY, maxLives);
    }
    UpdateLivesCount();
}

// --- The count

int LifeManager::MaxLives() const {
    // The override can only raise the maximum: with a base of 5, an override of 8 gives 8 and one
    // of 3 still gives 5.
    return std::max(m_cachedBaseMaxLives, m_cachedOverrideMaxLives ? m_cachedOverrideMaxLives->Amount : 0);
}

int LifeManager::CurrentMaxLifeAmount(bool includeOverrideMaxLives) {
    return includeOverrideMaxLives ? MaxLives() : m_cachedBaseMaxLives;
}

bool LifeManager::IsOverrideMaxLivesActive() const { return MaxLives() > m_cachedBaseMaxLives; }

int LifeManager::StoredLives() { return std::max(0, m_userPrefs->GetInt(LIVES_KEY)); }

void LifeManager::StoreLives(int lives) {
    m_userPrefs->SetInt(LIVES_KEY, lives);
    m_visibleLives = lives;
}

int LifeManager::GetLives(bool updateLives) {
    if (updateLives) UpdateLivesCount();
    return StoredLives();
}

void LifeManager::ConsumeLife() {
    int lives = StoredLives();
    // While lives are full, the refill time says nothing about a missing life. Restarting it gives
    // the first lost life a whole interval; otherwise it could return within seconds. The
    // comparison needs the count from before the loss.
    if (lives >= MaxLives()) RestartRefill();
    StoreLives(std::max(0, lives - 1));
    m_userPrefs->Save();  // Otherwise killing the game would undo the loss.
    Signals::Send<InventoryLivesChangedEvent>();
    UpdateNotification();
}

void LifeManager::AddLives(int amount, bool callLivesChangedEvent, bool ignoreMaxLives, bool) {
    if (amount <= 0)
        return LogError("Trying to add '" + std::to_string(amount) + "' lives, which should not be possible");
    // The sum is made in 64 bits, so a large amount cannot overflow. With a limit of 5, 4 lives
    // plus 3 give 5, while 7 lives plus 1 stay at 7, because the outer maximum protects lives
    // already above the limit.
    int64_t limit = ignoreMaxLives ? INT32_MAX : MaxLives(), current = StoredLives();
    StoreLives(static_cast<int>(std::max(current, std::min(current + amount, limit))));
    if (callLivesChangedEvent) ShowLives();
    UpdateNotification();
}

void LifeManager::AddLives(int amount, records::AddLifeUpdateMode addLifeUpdate, bool ignoreMaxLives) {
    // Only Immediate sends the event from this call. WaitForFloating leaves it to
    // OnFloaterArrived, and None sends none.
    AddLives(amount, addLifeUpdate == records::AddLifeUpdateMode::Immediate, ignoreMaxLives,
             /*callLivesChangedOnFloatingEvent=*/false);
    if (addLifeUpdate != records::AddLifeUpdateMode::WaitForFloating) return;
    if (m_rewardObjectTargets->FindOrAddTarget(ItemType::Progress, InventoryStrings::LifeReward)->FliersActive < 1)
        return;
    // Replaces an earlier wait, so two rewards in quick succession leave one listener.
    m_floaterArrival.Dispose();
    m_floaterArrival =
        Signals::Connect<IRewardObjectFloaterTargeting::TargetReached>(this, &LifeManager::OnFloaterArrived);
}

void LifeManager::OnFloaterArrived() {
    // The listener serves one arrival only; later ones must not announce the same lives again.
    m_floaterArrival.Dispose();
    ShowLives();
}

void LifeManager::ShowLives() {
    // The count is brought up to date before the event, so listeners read the new value.
    m_visibleLives = GetLives(/*updateLives=*/true);
    Signals::Send<InventoryLivesChangedEvent>();
}

void LifeManager::SeasonPassActivated() {
    int lives = GetLives(/*updateLives=*/true);
    // The check also keeps a zero amount from AddLives, which would log it as an error.
    if (lives < MaxLives())
        AddLives(MaxLives() - lives, records::AddLifeUpdateMode::Immediate, /*ignoreMaxLives=*/false);
}

// --- The refill

int64_t LifeManager::Interval() const { return std::max(1, m_gameParameters->SecondsToLifeRefill()); }

int64_t LifeManager::NextRefillTime() { return m_userPrefs->GetLong(REFILL_TIME_KEY) + Interval(); }

void LifeManager::RestartRefill() { m_userPrefs->SetLong(REFILL_TIME_KEY, NowSeconds()); }

void LifeManager::UpdateLivesCount() {
    // Between a reset and the next start the maximum is 0, which would swallow the lives that are due.
    if (!m_isInit) return;
    int64_t now = NowSeconds(), overdue = now - NextRefillTime();
    // The last refill lies more than one interval in the future. With an interval of 1800 seconds,
    // a refill time 2000 seconds ahead restarts the wait, while one 600 seconds ahead is left to
    // be caught up by the next check.
    if (-overdue > 2 * Interval()) return RestartRefill();  // The clock was set back.
    if (-overdue > Interval()) return;
    if (overdue >= 0) {
        // Keeps the part of the interval already waited. With 1800 seconds per life and a last
        // refill 4000 seconds ago, overdue is 2200: two lives are due and the new refill time is
        // 400 seconds ago. It is written before AddLives, which reads it to schedule the
        // notification.
        m_userPrefs->SetLong(REFILL_TIME_KEY, now - overdue % Interval());
        auto due = static_cast<int>(std::min<int64_t>(overdue / Interval() + 1, INT32_MAX));
        // None keeps a mere query of the count from announcing the refilled lives.
        AddLives(due, records::AddLifeUpdateMode::None, /*ignoreMaxLives=*/false);
    }
    // Comes after the refill, so lives that are due are still added under the raised maximum.
    DropExpiredOverride();
}

float LifeManager::GetSecondsToNextLife() {
    int lives = GetLives(/*updateLives=*/true);
    if (lives >= MaxLives()) return -1;
    // The refill time is in seconds, and subtracting the clock in milliseconds keeps the fraction
    // for a smooth countdown.
    return std::max(0.f, static_cast<float>(NextRefillTime() * 1000 - NowMs()) / 1000);
}

int64_t LifeManager::GetSecondsToFullLives() {
    int missing = MaxLives() - StoredLives();
    // The first missing life takes the rest of the running interval, and each further one a whole
    // interval. With 2 of 5 lives, 600 seconds left and 1800 per life, that is 600 + 2 * 1800 =
    // 4200.
    return missing < 1 ? 0 : std::max<int64_t>(0, NextRefillTime() - NowSeconds()) + (missing - 1) * Interval();
}

data::DateTime LifeManager::GetLastLivesRefillDate() {
    return data::DateTimeUtils::FromSecondsSinceEpoch(m_userPrefs->GetLong(REFILL_TIME_KEY));
}

void LifeManager::UpdateNotification() {
    int64_t seconds = GetSecondsToFullLives();
    // Nothing is left to wait for, so a pending notification is withdrawn under the same id that
    // requests it.
    if (seconds < 1) return Signals::Send(NotificationCancelEvent{FULL_NOTIFICATION});
    NotificationRequestEvent request;
    request.NotificationId = FULL_NOTIFICATION;
    request.DeliveryTime = Time::Utc() + static_cast<double>(seconds);
    Signals::Send(request);
}

// --- The raised maximum

void LifeManager::UpdatePlayerStateResponse(const server::PlayerStateResponse& response) {
    if (response.OverrideMaxLives) {
        // Lives are settled under the old maximum first. If they were full, the wait for the next
        // life starts now, or the raised maximum would bring one early from a refill time that had
        // been running on.
        int lives = GetLives(/*updateLives=*/true);
        if (lives >= MaxLives()) RestartRefill();
        m_userPrefs->SetString(OVERRIDE_KEY, ToJson(*response.OverrideMaxLives));
    } else {
        m_userPrefs->DeleteKey(OVERRIDE_KEY);
    }
    m_cachedOverrideMaxLives = response.OverrideMaxLives;
    Signals::Send<InventoryLivesChangedEvent>();
}

void LifeManager::DropExpiredOverride() {
    // The expiry moment itself already counts as expired. Lives above the base maximum stay with
    // the player.
    if (!m_cachedOverrideMaxLives || NowMs() < m_cachedOverrideMaxLives->Expiry) return;
    m_cachedOverrideMaxLives.reset();
    m_userPrefs->DeleteKey(OVERRIDE_KEY);
    Signals::Send<InventoryLivesChangedEvent>();
}

// --- Products

void LifeManager::ConsumeLifeRefillProduct(const parameters::IngameProduct& product, const std::string& usedCurrency,
                                           const std::string& placement) {
    if (product.itemID != ToString(ProgressItem::LifeRefill)) return;
    int amount = MaxLives();
    Inventory()->SendCurrencyUseAnalytics(product.costAmount, amount, usedCurrency, "purchase_lives", placement,
                                          "purchase_lives", /*sourceId=*/"");
    auto result = Inventory()->ApplyInventoryOperation(product.itemType, -1, product.itemID, {});
    // Lives are granted only once the inventory has given up the product.
    if (result != records::ClientOperationResult::Succeed) return;
    // A whole maximum is added and the limit cuts it: with 2 of 5 lives, adding 5 gives 5.
    AddLives(amount, records::AddLifeUpdateMode::Immediate, /*ignoreMaxLives=*/false);
    Inventory()->SendItemGainAnalytics("life", "life", amount, {"coin_purchase", placement, "", ""});
}

void LifeManager::ConsumeLivesProducts(bool claimingRewardBundle) {
    // The claim has turned these minutes into a timed item, and the server keeps no count of them.
    if (claimingRewardBundle && Inventory()->GetItemCount(ItemType::Progress, ProgressItem::UnlimitedLives) > 0)
        Inventory()->SetItemCount(ItemType::Progress, ProgressItem::UnlimitedLives, 0);
    for (auto pass : {ProgressItem::SeasonPass, ProgressItem::NimbraPass})
        if (int count = Inventory()->GetItemCount(ItemType::Progress, pass); count > 0)
            Inventory()->ApplyInventoryOperation(ItemType::Progress, -count, ToString(pass), {});
}

// --- Unlimited lives

double LifeManager::GetUnlimitedLivesTimeLeft() {
    auto timed = Inventory()->GetTimedItem(records::InventoryEnums::TimedItemID::UnlimitedLivesTimed);
    if (!timed) {
        // Without a timed item only the end in the user data counts. User data that is not
        // initialized yet reads as no time left.
        int64_t end = m_userData->IsInit() ? m_userData->GetLong(UNLIMITED_END_KEY) : 0, now = NowSeconds() * 1000;
        return end > now ? static_cast<double>(end - now) / 1000 : 0;
    }
    // Both times add up: an item that ends in 100 seconds with 50 seconds from the user data gives
    // 150.
    int64_t left = records::EndOfTimedItem(timed->count) + UserDataUnlimitedSeconds() - NowSeconds();
    if (left > 0) return static_cast<double>(left);
    if (m_userData->IsInit() && m_userData->HasKey(UNLIMITED_END_KEY)) UserDataRemoveUnlimitedLivesKeys();
    return 0;
}

// Older versions kept the end of unlimited lives in the user data. What was left of that time is added to the item's.
int64_t LifeManager::UserDataUnlimitedSeconds() {
    if (!m_userData->IsInit() || !m_userData->HasKey(UNLIMITED_END_KEY)) return 0;
    if (!m_userPrefs->HasString(UnlimitedLivesStart)) m_userPrefs->SetLong(UnlimitedLivesStart, NowMs());
    int64_t start = m_userPrefs->GetLong(UnlimitedLivesStart), end = m_userData->GetLong(UNLIMITED_END_KEY);
    // Turns milliseconds into whole seconds, so 90500 becomes 90. An end before the start leaves
    // nothing to add, and both keys are removed.
    if (end >= start) return (end - start) / 1000;
    UserDataRemoveUnlimitedLivesKeys();
    return 0;
}

void LifeManager::UserDataRemoveUnlimitedLivesKeys() {
    m_userData->Delete(UNLIMITED_END_KEY);
    m_userPrefs->DeleteKey(UnlimitedLivesStart);
}

// One instance serves both interfaces, so they share the same cached maximums and subscriptions.
static void InstallLives(Container& c) { c.Single<LifeManager, bases::LifeManagerBase, ILifeManager>(); }

INSTALLER("App", InstallLives);
START_UP(31, ILifeManager);

}  // namespace game::economy
