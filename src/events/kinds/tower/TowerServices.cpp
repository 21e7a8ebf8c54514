/*
 * Turns what happens in the tower into reports and sounds. A report looks the event up, works out
 * which floor it concerns, adds the tickets and the prizes so far, and goes out through the event
 * hub. Some sounds are posted and forgotten, while the door selection, the drum roll and the music
 * keep a handle that a later call stops. Opening and closing the popup come as a pair around the
 * rest.
 */
#include "events/kinds/tower/TowerServices.h"

#include "audio/Core.h"
#include "audio/playback/PostResult.h"
#include "audio/radio/PostResultExtensions.h"
#include "audio/radio/RadioChannel.h"
#include "events/hub/EventManager.h"
#include "shared/sound/sessions/MusicRadioSession.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::events::tower {

using audio::Core;
using audio::PostResultExtensions;
using contracts::Parameters;
using Music = sound::MusicRadioSession;

// --- the reports

static std::string NameOf(TowerOfFortuneEvent::StageType type) {
    using Type = TowerOfFortuneEvent::StageType;
    switch (type) {
        case Type::FirstStage: return "firststage";
        case Type::Regular: return "regular";
        case Type::Safe: return "safe";
        case Type::Special: return "milestone";
        default: return "N/A";
    }
}

// Three of item a and one of item b give "a:3,b"; a count of 1 is not written. Without prizes the
// text is empty and the report leaves the field out.
static std::string GetRewardPoolString(const TowerOfFortuneEvent& evt) {
    std::string pool;
    for (auto& item : evt.accumulatedRewards) {
        if (!pool.empty()) pool += ",";
        pool += item.itemID;
        if (item.count > 1) pool += ":" + std::to_string(item.count);
    }
    return pool;
}

// The stage counts from 0 and the round from 1. At stage 4 a report is for round 5, but one whose
// sub1 is the reward outcome is for round 4. The cap keeps the round within the tower once the
// last floor has been passed. An unknown event sends nothing and logs an error.
void TowerOfFortuneAnalytics::SendEventActionAnalytics(const std::string& eventId, const std::string& actionName,
                                                       const Details& details) {
    auto evt = m_manager->FindEvent(eventId);
    if (!evt)
        return LogError("[TowerOfFortuneAnalytics] Failed to send event_action analytics: event with id '" + eventId +
                        "' not found.");
    // A prize has already led to the next floor, and the report is about the one where it was found.
    int round = std::min(evt->stage + (details.sub1 == GoToNextStageOutCome ? 0 : 1), evt->StageCount());
    Parameters report{{"action", actionName},
                      {"action_sub1", details.sub1},
                      {"action_sub2", details.sub2},
                      {"current_run", std::to_string(evt->currentRun)},
                      {"current_round", std::to_string(round)},
                      {"current_round_type", NameOf(evt->GetStageType(round - 1))},
                      {"event_token_balance", std::to_string(m_manager->GetTicketCount())},
                      {"event_start_time", std::to_string(evt->start)}};
    if (details.amountItem) report.Set("amount_item", std::to_string(*details.amountItem));
    if (auto pool = GetRewardPoolString(*evt); !pool.empty()) report.Set("event_reward_pool", pool);
    m_hub->SendEventReport("event_action", *evt, report);
}

// --- the sounds

void TowerOfFortuneAudioHandler::OnSelectDoor() { m_selectDoor = Core::PostEvent("ui_tof_select_door"); }

// A door may open while the selection sound or the drum roll still plays, so both end here.
void TowerOfFortuneAudioHandler::OnDoorOpen() {
    PostResultExtensions::StopAndClear(m_selectDoor);
    PostResultExtensions::StopAndClear(m_drumRoll);
    Core::PostEvent("ui_tof_door_open");
}

void TowerOfFortuneAudioHandler::OnCardMove(float delay) {
    // No delay is passed as nothing, not as zero.
    Core::PostEvent("ui_tof_card_move", nullptr, delay > 0 ? std::optional(delay) : std::nullopt);
}

void TowerOfFortuneAudioHandler::OnRevealDrumRoll() { m_drumRoll = Core::PostEvent("ui_tof_reveal_drum_roll"); }

void TowerOfFortuneAudioHandler::OnRevealDrumRollStop() { PostResultExtensions::StopAndClear(m_drumRoll); }

void TowerOfFortuneAudioHandler::OnRevealPositive() { Core::PostEvent("ui_tof_reveal_positive"); }

void TowerOfFortuneAudioHandler::OnRevealPositiveApplause() { Core::PostEvent("ui_tof_reveal_positive_applause"); }

void TowerOfFortuneAudioHandler::OnRevealNegative() { Core::PostEvent("ui_tof_reveal_negative"); }

void TowerOfFortuneAudioHandler::OnStinger() {
    PostResultExtensions::StopAndClear(m_musicLoop);
    Core::PostEvent("mus_tof_stinger");
}

// The one place that can fill m_musicLoop, which OnStinger and OnPopupClose stop.
void TowerOfFortuneAudioHandler::OnNewRound(bool isSafe) {
    PostResultExtensions::TrySwap(m_musicLoop, isSafe ? "mus_tof_safespace" : "mus_tof_suspense");
}

void TowerOfFortuneAudioHandler::OnPopupOpen() { audio::RadioChannel<Music::OnDisable>::Send({.FadeOut = 1.5f}); }

void TowerOfFortuneAudioHandler::OnPopupClose() {
    // The tower's loop ends before the game's music is asked back, or both could play together.
    // Each OnPopupOpen needs this call, because it turned that music off.
    PostResultExtensions::StopAndClear(m_musicLoop);
    audio::RadioChannel<Music::OnEnable>::Send({});
}

void TowerOfFortuneAudioHandler::SetupRewardFloater(ui::RewardObjectFloater& floater) {
    floater.SetReachTargetAudioEvent("ui/ui_item_gain_powerup");
}

static void InstallTowerServices(Container& c) {
    c.Single<TowerOfFortuneAnalytics>();
    c.Single<TowerOfFortuneAudioHandler>();
}

INSTALLER("App", InstallTowerServices);

}  // namespace game::events::tower
