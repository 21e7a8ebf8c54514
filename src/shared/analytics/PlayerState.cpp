/*
 * Gathers the player's state from many services into one flat list of text values. Build runs the
 * Add methods in a fixed order over a single Block, and each writes its own group of keys. They
 * all share one key space, so a key may be added only once across all of them. An exception ends
 * the gathering at that point, keeps what the Block already holds and still lets the final cheat
 * flag be written. The helpers for run position, bundled balances, offers and gifts work without a
 * Block.
 */
#include "shared/analytics/PlayerState.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Players.h"
#include "foundation/records/Teams.h"
#include "shared/analytics/AnalyticsText.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IAudioSettingsService.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/OfferConfig.h"
#include "shared/services/HapticsWrapper.h"

namespace game::analytics {

using contracts::Parameters;
using records::InventoryStrings;
using records::ItemType;
using records::LevelType;
using Source = records::InventoryItemBundleSourceType;

// Sent in place of a missing value, so that the key is still present with a readable text.
static constexpr const char* EmptyString = "empty";

template <class List> static std::string Join(const List& items, const char* separator) {
    return fmt::format("{}", fmt::join(items, separator));
}

// Adding a key twice throws.
class PlayerState::Block {
public:
    void Add(const std::string& key, const std::string& text) { values.Add(key, text); }

    // Takes integers and also bool, which std::integral accepts, and turns them into text.
    template <std::integral T> void Add(const std::string& key, T value) { values.Add(key, Text(value)); }

    void AddLevelInfo(const contracts::CurrentLevelInfo& info) {
        // Levels shipped with the game carry the tag "BuiltIn". They are reported as "ingame_"
        // plus the build version, which tells the built-in levels of different builds apart.
        bool isBuiltIn = info.LevelTag == "BuiltIn";
        Add("level_tag", isBuiltIn ? "ingame_" + parameters::BuildConfig::BuildVersion() : info.LevelTag);
        Add("level_name", info.LevelPath);
        Add("level_version", info.LevelVersion);
        Add("difficulty_label", info.DifficultyLabel);
        Add("screen_amount", info.ScreenAmount);
        Add("difficulty_target", info.DifficultyTarget);
    }

    Parameters values;
};

// The order of the calls matters on failure: if AddStreaks throws, progress, balances, accounts
// and game mode are kept, while teams and all later groups are missing.
Parameters PlayerState::Build(const std::optional<contracts::CurrentLevelInfo>& levelInfo) {
    Block block;
    try {
        // Thrown inside the try, so it takes the same path as any other failure: it is logged, and
        // the result holds only cheat_build.
        if (!m_userPrefs->IsInit()) throw Error("UserPrefs is not init");
        AddProgress(block);
        AddBalances(block);
        AddAccounts(block);
        AddGameMode(block);
        AddStreaks(block);
        AddTeamAndMedals(block);
        AddBoostersAndAvatars(block);
        AddSettings(block);
        AddOffersAndEvents(block);
        AddModifiers(block);
        if (levelInfo) block.AddLevelInfo(*levelInfo);
    } catch (...) { LogError("[GetPlayerState] Exception: " + Describe(std::current_exception())); }
    // Stands after the catch so that it is present even when gathering failed. It uses Set instead
    // of Add, which would throw on a key that exists.
    block.values.Set("cheat_build", Text(parameters::BuildConfig::Cheats));
    // The move must be explicit, because values is a member of the local block and would otherwise
    // be copied.
    return std::move(block.values);
}

void PlayerState::AddProgress(Block& block) {
    auto mode = m_gameModeService->AnalyticsMode();
    bool isEventMode = mode == LevelType::NimbraPeak || mode == LevelType::ExpertMode;
    // Expert mode takes the level from its run, the other modes from the core manager. With no run
    // the level is 0.
    int level = mode == LevelType::ExpertMode ? GetExpertModeRunPosition().level : m_coreManager->CurrentLevelNumber();
    // The attempts history is chosen by the scope in the rules of the reported mode, so level must
    // be a number of that same mode.
    auto history = m_playerStatistics->GetAttemptsHistory(m_gameModeService->RulesFor(mode).LevelHistoryScope);
    auto* record = history->GetAttemptData(level);
    // Level 0 means there is no level, so the history is not asked for attempts.
    int attempts = level > 0 ? history->GetAnalyticsAttemptsAmount(level) : 0;

    block.Add("session_id", m_serviceLocator->Services()->SessionCount());
    block.Add("level_max", m_inventory->GetItemCount(ItemType::Progress, "SagaLevel"));
    block.Add("max_saga_level_new_content", m_nimbraPeakManager->CachedMaxSagaLevel());
    block.Add("player_profile_level", m_inventory->GetItemCount(ItemType::Progress, "PlayerLevel"));
    // There may be no record for this level, which counts as 0 launches. Event modes also report
    // 0.
    block.Add("level_launches", record && !isEventMode ? record->LevelLaunches : 0);
    // The attempts go to one of two keys, and the other gets 0. Four attempts in expert mode give
    // level_attempts 0 and event_level_attempts 4.
    block.Add("level_attempts", isEventMode ? 0 : attempts);
    block.Add("event_level_attempts", isEventMode ? attempts : 0);
    block.Add("bonus_level", m_coreManager->IsRewardLevel());
}

void PlayerState::AddBalances(Block& block) {
    constexpr int UNLIMITED_LIVES = 999;
    // Coins that were bought but still wait in unclaimed bundles. They count towards the total and
    // the paid balance, not the free one: 100 coins (60 free, 40 paid) with 500 unclaimed give
    // 600, 60 and 540.
    int unclaimed =
        m_inventory->GetItemCountInBundles(Source::IAP, ItemType::Currency, InventoryStrings::CurrencyHardCoin);
    block.Add("bal_hc", m_inventory->GetCoins() + unclaimed);
    block.Add("bal_hc_free", m_inventory->GetFreeCoins());
    block.Add("bal_hc_paid", m_inventory->GetPaidCoins() + unclaimed);
    // Unlimited lives are reported as 999, since the key holds a number.
    block.Add("bal_life", m_lifeManager->IsUnlimitedLivesEnabled() ? UNLIMITED_LIVES
                                                                   : m_lifeManager->GetLives(/*updateLives=*/false));
    int number = 0;
    // The place in this list decides the key: CherryBomb is bal_powerup_1, Hammer 2 and Shuffle 3.
    // Reordering would change what the keys mean.
    for (auto powerUp : {"CherryBomb", "Hammer", "Shuffle"})
        block.Add("bal_powerup_" + Text(++number), GetItemBalanceWithBundle(ItemType::PowerUp, powerUp));
    block.Add("bal_avatars", m_playerProfile->GetUnlockedAvatarsAmount());
    block.Add("bal_tof_tickets", m_inventory->GetEventItemCount("TowerTicket"));
    block.Add("life_cap_override", m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/false));
    block.Add("life_cap", m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true));
}

void PlayerState::AddAccounts(Block& block) {
    auto platform = m_serviceLocator->Services();
    block.Add("fb_logged", platform->IsFBConnected());
    block.Add("apple_sign_in", platform->IsAppleSignInConnected());
    block.Add("google_play", platform->IsGooglePlayConnected());
    block.Add("corvane_account", platform->IsCorvaneAccountConnected());
    // The key is left out when there is no session or no connected network.
    if (auto session = platform->OsprinSessionManager(); session && session->IsAnyNetworkConnected())
        block.Add("login_location", m_userPrefs->GetBool("login_location") ? "pause" : "settings");
    block.Add("network_connection", m_clientOperationManager->LastSyncStatus() == records::SyncStatus::Ok);
}

void PlayerState::AddGameMode(Block& block) {
    auto mode = m_gameModeService->AnalyticsMode();
    block.Add("single_event", m_eventQuery->IsParticipatingInAnyEvent());
    block.Add("game_mode", m_gameModeService->RulesFor(mode).AnalyticsName);
    block.Add("is_limited_game_experience", m_ageRestrictions->IsGameExperienceLimitedByAge());

    bool isExpertMode = mode == LevelType::ExpertMode;
    // Outside expert mode this stays at position 0 and level 0.
    auto run = isExpertMode ? GetExpertModeRunPosition() : RunPosition();
    // All modes other than expert mode take the name from the Nimbra Peak manager.
    auto name = isExpertMode ? m_levels->GetLevelNameByNumber(run.level) : m_nimbraPeakManager->GetCurrentLevelName();
    block.Add("event_level_name", name.empty() ? EmptyString : name);
    // Nimbra Peak reports its own level count, expert mode the position in the run, and the
    // remaining modes 0.
    block.Add("event_level_index",
              mode == LevelType::NimbraPeak ? m_nimbraPeakManager->CurrentEventLevelCount() : run.position);

    auto& challenges = m_playerProfile->GetExpertModeData();
    // Zero or less means there is no success to report, and the text "empty" is sent instead.
    block.Add("daily_challenge_completed", challenges.lastSuccess > 0 ? Text(challenges.lastSuccess) : EmptyString);
    block.Add("consecutive_daily_challenges_completed", challenges.currentStreak);
}

void PlayerState::AddStreaks(Block& block) {
    auto streak = m_eventHub->GetWinStreak();
    int level = m_eventHub->GetWinStreakLevel();
    block.Add("streak_event", streak.has_value());
    block.Add("streak_level", level);
    // Only the two keys above are present without a streak; these four need its data.
    if (streak) {
        block.Add("streak_event_id", streak->Id);
        block.Add("streak_event_type", streak->AssetBundle.empty() ? "WinStreakClassic" : streak->AssetBundle);
        block.Add("streak_max_level", streak->TiersCount);
        // Reaching the last tier is enough: level 5 of 5 tiers counts as full.
        block.Add("streak_full", level >= streak->TiersCount);
    }
    auto photoshoot = m_photoshoot->GetPhotoshoot();
    // Without a photoshoot the multiplier is 1, which changes nothing.
    block.Add("photoshoot_multiplier", photoshoot ? photoshoot->TokenMultiplier : 1);
}

void PlayerState::AddTeamAndMedals(Block& block) {
    block.Add("in_team", m_teamManager->HasTeam());
    block.Add("lives_inbox", m_inboxManager->LivesCount());
    // MyTeam is used only after HasTeam has confirmed a team, and otherwise the key is left out.
    if (m_teamManager->HasTeam()) block.Add("team_id", m_teamManager->MyTeam()->TeamId());
    auto& medals = m_playerProfile->GetEventMedals();
    block.Add("medals_bronze", medals.BronzeMedals());
    block.Add("medals_silver", medals.SilverMedals());
    block.Add("medals_gold", medals.GoldMedals());
}

void PlayerState::AddBoostersAndAvatars(Block& block) {
    // The loop variable is a std::string because a literal plus a const char* would not compile.
    for (std::string n : {"1", "2", "3"})
        block.Add("bal_pre_booster_" + n, GetItemBalanceWithBundle(ItemType::PreLevelBooster, "Booster" + n));
    // This reports whether the timed unlimited booster is still running, not how many seconds
    // remain.
    for (std::string n : {"1", "2", "3"})
        block.Add("ul_pre_booster_" + n, m_inventory->GetRemainingSecForTimedItem("UnlimitedBooster" + n) > 0);
    block.Add("current_avatar_id", m_playerProfile->GetPlayerAvatar());
    block.Add("owned_avatar_list", Join(m_playerProfile->GetUnlockedAvatars(), ", "));
}

void PlayerState::AddSettings(Block& block) {
    block.Add("season_pass_doubler", m_passDoublerService->IsDoublerEnabled());
    block.Add("local_push_allowed", m_notificationsManager->NotificationsAllowed());
    auto dailyRewards = m_dailyRewardsController->GetUserData();
    block.Add("current_daily_reward_streak", dailyRewards.CurrentStreak);
    block.Add("max_daily_reward_streak", dailyRewards.LongestStreak);

    auto settings = m_gameParameters->Data();
    auto& charged = settings->ChargedBoosterConfig;
    // The parameters enable the booster on their own only if the config exists, is enabled and
    // does not defer to the event config. If it defers, only the service's answer counts.
    bool isChargedByParameters = charged && charged->enabled && !charged->useEventConfig;
    block.Add("chargeable_booster", m_chargedBooster->IsChargedBoosterEnabled() || isChargedByParameters);
    block.Add("haptics_supported", services::HapticsWrapper::IsHapticsSupported());
    block.Add("haptics_enabled", services::HapticsWrapper::IsHapticsEnabled());
    block.Add("color_blindness_enabled", m_accessibilityManager->ColorBlindnessEnabled());
    block.Add("tutorial_label_visuals_enabled", settings->tutorialLabelVisualsEnabled);
    block.Add("music_enabled", !m_audioSettings->IsMusicMuted());
    block.Add("sound_effects_enabled", !m_audioSettings->IsSfxMuted());
}

void PlayerState::AddOffersAndEvents(Block& block) {
    if (auto offers = GetActiveOffersProductIds(); !offers.empty()) block.Add("active_offers", Join(offers, ","));
    block.Add("super_bomb_enabled", m_superBomb->IsSuperBombActive());
    auto rank = m_league->GetLeagueRank();
    block.Add("league_rank_name", rank.Name);
    block.Add("league_rank_id", rank.Id);

    std::vector<std::string> names, ids;
    // Names and ids are pushed together, so the entries at one position in both lists belong to
    // the same event.
    for (auto& event : m_eventHub->GetEligibleEvents()) {
        names.push_back(event.AnalyticsName);
        ids.push_back(event.Id);
    }
    // Without eligible events neither list is sent, and gifts are not looked up. Anything added
    // below this line is skipped as well.
    if (ids.empty()) return;
    // Gift names go behind the event names, so the positions shared with the ids stay aligned. The
    // names list can therefore be longer.
    AddActiveGifts(names);
    block.Add("active_events", Join(names, ","));
    block.Add("active_event_ids", Join(ids, ","));
}

void PlayerState::AddModifiers(Block& block) {
    Json modifiers;
    m_coreModifiersManager->AddPlayerStateAnalytics(modifiers);
    // The manager chooses these keys. One that the block already holds throws, which ends the
    // gathering in Build.
    for (auto& [key, value] : modifiers.Members()) block.Add(key, std::string(value.AsText()));
}

// With levels {12, 30, 45} and one completed, the next position is 2 with level 30. While level 12
// is still the current level, the answer is position 1 with level 12, so that its closing events
// are not credited to level 30.
PlayerState::RunPosition PlayerState::GetExpertModeRunPosition() {
    auto run = m_expertMode->GetExpertModeRun();
    // A negative completed count is treated as 0.
    int count = static_cast<int>(run.LevelsToPlay.size()), done = std::max(0, run.LevelsCompleted);
    if (count == 0) return {};
    // Turns a position that counts from 1 into an index, so callers must pass 1 to count.
    auto at = [&](int position) {
        return RunPosition{position, run.LevelsToPlay[static_cast<std::size_t>(position - 1)]};
    };

    // When all levels are done, the last one is reported: with 3 of 3 done, min(4, 3) gives
    // position 3.
    auto next = at(std::min(done + 1, count));
    if (m_gameModeService->ActiveMode() != LevelType::ExpertMode) return next;
    int playing = m_coreManager->CurrentLevelNumber();
    // The bounds on done are checked before at(done), which would otherwise read outside the list.
    bool wasJustCompleted = next.level != playing && done >= 1 && done <= count && at(done).level == playing;
    return wasJustCompleted ? at(done) : next;
}

// The inventory answers -1 for an item that the player never had, which must not reduce what waits in bundles.
int PlayerState::GetItemBalanceWithBundle(ItemType itemType, const std::string& itemId) {
    // With -1 in the inventory and 2 in bundles the result is 2, not 1.
    return std::max(0, m_inventory->GetItemCount(itemType, itemId)) +
           m_inventory->GetItemCountInBundles(itemType, itemId);
}

// Joins three sources in a fixed order: rolling offer, piggy bank, then active offers. Repeated
// ids are kept.
std::vector<std::string> PlayerState::GetActiveOffersProductIds() {
    auto ids = m_rollingOffer->GetRollingOfferProductIds();
    if (auto id = m_piggyBank->GetPiggyBankProductId(); !id.empty()) ids.push_back(id);
    for (auto& offer : m_offerManager->ActiveOffers()) ids.push_back(offer->IapID);
    return ids;
}

void PlayerState::AddActiveGifts(std::vector<std::string>& names) {
    // Bundles without a message type are skipped; each other one adds an entry, even when the type
    // repeats.
    for (auto& bundle : m_rewardManager->GetExistingRewardBundles(Source::Gift))
        if (auto type = records::GiftMessage::GetMessages(bundle).messageType; type != records::MessageType::None)
            names.push_back("gift-" + ToLower(ToString(type)));
}

}  // namespace game::analytics
