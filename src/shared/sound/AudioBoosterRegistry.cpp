/*
 * Answers with event names and delays from constant tables; for the win streak it sends a radio
 * message instead. The name of a ball's sound is put together from the bird, the action and the
 * size, while the popup, generic and delay queries are plain lookups. A combination without a
 * sound gives an empty string, and a form without a delay gives 0.
 */
#include "shared/sound/AudioBoosterRegistry.h"

#include "engine/core/Game.h"
#include "shared/sound/sessions/WinstreakRadioSession.h"

namespace game::sound {

using namespace records;

namespace {

// When a lookup finds no row, the name is null, which marks a bird without ball sounds.
struct BallSounds {
    const char* name;
    bool hasSizes, merges;
};

const std::map<AudioBoosterType, BallSounds> BALLS = {
    {AudioBoosterType::Rusk, {.name = "rusk", .hasSizes = true, .merges = true}},
    {AudioBoosterType::Quillo, {.name = "quillo", .hasSizes = true, .merges = true}},
    {AudioBoosterType::Gusk, {.name = "gusk", .hasSizes = true, .merges = false}},
    {AudioBoosterType::SuperBomb, {.name = "superbomb", .hasSizes = false, .merges = false}},
    {AudioBoosterType::Spell, {.name = "spell", .hasSizes = false, .merges = false}},
};

const std::map<BoosterActionType, std::string> ACTIONS = {
    {BoosterActionType::Appear, "_appear"},
    {BoosterActionType::Attack, "_attack"},
    {BoosterActionType::Merge, "_merge"},
    {BoosterActionType::Fuze, "_fuze"},
};

constexpr std::array SIZES = {"_normal", "_medium", "_big"};

// Only the slingshot has a row for the alternative use, so the other types give an empty name when
// isAlt is true.
const std::map<std::pair<AudioBoosterType, bool>, std::string> POPUP_EVENTS = {
    {{AudioBoosterType::Slingshot, true}, "gp_booster_slingshot_use_alt"},
    {{AudioBoosterType::Slingshot, false}, "gp_booster_slingshot_use"},
    {{AudioBoosterType::Shuffle, false}, "gp_booster_shuffle_use"},
    {{AudioBoosterType::ShootingStar, false}, "gp_booster_shootingstar_use"},
};

const std::map<BoosterFormType, float> DELAYS = {
    {BoosterFormType::PrePlaced, 0.8f}, {BoosterFormType::WinStreak, 0.2f}, {BoosterFormType::PreLevel, 1.0f},
    {BoosterFormType::Unfrozen, 0.8f},  {BoosterFormType::Matched, 0.8f},   {BoosterFormType::Fused, 0.8f},
};

const std::map<BoosterActionType, std::string> GENERIC_EVENTS = {
    {BoosterActionType::Appear, "gp_boosterball_appear"},
    {BoosterActionType::Merge, "gp_boosterball_merge"},
};

template <class K, class V> V ValueOrDefault(const std::map<K, V>& table, const K& key) {
    auto found = table.find(key);
    return found == table.end() ? V() : found->second;
}

// The cast relies on both enums giving the same number to a bird that has ball sounds, so change
// their values together.
AudioBoosterType KeyOf(BirdType bird, bool isSuper) {
    if (bird == BirdType::None) return AudioBoosterType::Spell;
    if (bird == BirdType::Gusk && isSuper) return AudioBoosterType::SuperBomb;
    return static_cast<AudioBoosterType>(bird);
}

}  // namespace

float AudioBoosterRegistry::GetBoosterBallDelay(BoosterFormType type) { return ValueOrDefault(DELAYS, type); }

std::string AudioBoosterRegistry::GetBoosterBallEventString(BirdType birdType, BoosterActionType actionType,
                                                            bool isSuper, int size, bool isWinStreak2) {
    if (isWinStreak2) {
        // The win streak's own session plays these, because its sounds arrive with the event's content.
        if (actionType == BoosterActionType::Fuze) audio::RadioChannel<WinstreakRadioSession::OnBoosterAttack>::Send();
        if (actionType == BoosterActionType::Appear)
            audio::RadioChannel<WinstreakRadioSession::OnBoosterAppear>::Send();
        return "";
    }
    auto ball = ValueOrDefault(BALLS, KeyOf(birdType, isSuper));
    auto action = ValueOrDefault(ACTIONS, actionType);
    // The size is checked even for balls without sizes, so a spell with size 3 has no name either.
    if (!ball.name || action.empty() || size < 0 || size >= std::ssize(SIZES)) return "";
    if (actionType == BoosterActionType::Merge && !ball.merges) return "";
    // Rusk, Attack and size 1 give "gp_boosterball_rusk_attack_medium"; a super bomb's Fuze gives
    // "gp_boosterball_superbomb_fuze" for each valid size.
    return "gp_boosterball_" + (ball.name + action) + (ball.hasSizes ? SIZES[static_cast<std::size_t>(size)] : "");
}

std::string AudioBoosterRegistry::GetGenericBoosterBallEventString(BoosterActionType type) {
    return ValueOrDefault(GENERIC_EVENTS, type);
}

std::string AudioBoosterRegistry::GetBoosterPopupAudioEvent(AudioBoosterType type, bool isAlt) {
    return ValueOrDefault(POPUP_EVENTS, std::pair(type, isAlt));
}

}  // namespace game::sound
