/*
 * Runs the climb of the racers, with chests above the lanes of the first places and clouds moving
 * behind. InitRace fills the lanes, sets the chests and starts RunRacers, which lets the racers go
 * one by one and waits for them all. Only then does the character react and the caller's
 * onComplete run. TargetScore must be set before InitRace. The player's last place is kept in the
 * user data, so that the next race can tell whether it has improved.
 */
#include "events/kinds/flashrace/FlashRaceTrack.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/events/EventContracts.h"

namespace game::events::flashrace {

using runtime::Show;

// The value is the player's place as text, counted from 0.
constexpr const char* POSITION_KEY = "FlashRacePosition";

// --- The podium

void FlashRacePodium::Describe(Fields& f) { STORED(m_skeleton, m_chests, m_positions); }

void FlashRacePodium::OnAwake() {
    HideChests();
    for (std::size_t rank = 0; rank < m_chests.size(); ++rank)
        m_chests[rank]->OnClick().Add([self = Weak<FlashRacePodium>(Ref(this)), rank] {
            if (auto podium = self.Lock())
                podium->OnChestPressed(static_cast<int>(rank), podium->m_chests[rank]->Owner());
        });
}

void FlashRacePodium::HideChests() {
    for (auto& chest : m_chests) Show(chest, false);
}

// A rank or column out of range changes nothing, so the -1 of LaneOf leaves the chest hidden.
void FlashRacePodium::SetChestRank(int rank, int column) {
    if (rank < 0 || rank >= std::ssize(m_chests) || column < 0 || column >= std::ssize(m_positions)) return;
    auto& rect = m_chests[rank]->Owner()->Rect();
    rect.SetAnchoredPosition({m_positions[column], rect.AnchoredPosition().y});
    Show(m_chests[rank], true);
}

void FlashRacePodium::SetCharacterAnimation(int previousPosition, int currentPosition) {
    if (!m_skeleton) return;
    // A smaller number is a better place: from 4 to 2 is a move up, while from 2 to 2 plays
    // "cheer".
    bool hasMovedUp = currentPosition < previousPosition;
    m_skeleton->Set(hasMovedUp ? "position up" : "cheer");
    m_skeleton->Queue(hasMovedUp ? "idle up" : "idle", /*loop=*/true);
}

// --- The background

void BackgroundMovement::Describe(Fields& f) { STORED(m_topTr, m_bottomTr, m_storage); }

void BackgroundMovement::OnFrame() {
    float top = m_topTr->Rect().AnchoredPosition().y, bottom = m_bottomTr->Rect().AnchoredPosition().y;
    for (auto& item : m_storage) {
        auto& rect = item.transform->Rect();
        Vec2 place = rect.AnchoredPosition();
        place.y -= item.speed * Time::Delta();
        // Adding the whole distance keeps the overshoot: with top 500 and bottom -500, a cloud at
        // -510 goes on at 490.
        if (place.y < bottom) place.y += top - bottom;
        rect.SetAnchoredPosition(place);
    }
}

// --- The track

void PlayerRacerController::Describe(Fields& f) {
    RacerController::Describe(f);
    STORED(m_podium);
}

void PlayerRacerController::SetWaiting(bool isWaiting) {
    RacerController::SetWaiting(isWaiting);
    if (auto background = Owner()->FindInChildren<BackgroundMovement>(Include::Inactive))
        background->SetEnabled(!isWaiting);
}

bool PlayerRacerController::OwnRacerPredicate(const RacerData& racer) const {
    return racer.id == m_profile->GetPlayerTag();
}

void PlayerRacerController::InitRace(RaceSetup setup, Action<> onComplete) {
    // If Prepare refuses, no climb starts and onComplete runs at once.
    if (!Prepare(std::move(setup), TargetScore)) return onComplete();
    SetRacers(/*showTargetScore=*/true);
    SetTopRankPanels();
    if (!m_setup.sound.empty()) audio::Core::PostEvent(m_setup.sound);
    StartRoutine(RunRacers(std::move(onComplete)));
}

// The index also picks the x in the podium's m_positions, so both lists must have the same order.
int PlayerRacerController::LaneOf(const std::string& id) const {
    auto found = std::ranges::find_if(
        m_racers, [&](auto& slot) { return slot->Owner()->IsActiveSelf() && slot->Data().id == id; });
    return found == m_racers.end() ? -1 : static_cast<int>(found - m_racers.begin());
}

void PlayerRacerController::SetTopRankPanels() {
    // SetChestRank only shows chests, so those of the last race are hidden first.
    m_podium->HideChests();
    int rank = 0;
    for (auto& racer : *m_setup.racers) m_podium->SetChestRank(rank++, LaneOf(racer.id));
}

Routine PlayerRacerController::RunRacers(Action<> onComplete) {
    auto running = std::make_shared<int>(0);
    // A copy, since m_setup may be replaced while the loop pauses.
    for (auto racers = *m_setup.racers; auto& racer : racers) {
        int lane = LaneOf(racer.id);
        if (lane < 0) continue;
        ++*running;
        auto climb = MakeClimb();
        climb.onComplete = [running, slot = m_racers[lane], target = TargetScore](auto& data) {
            // Only a score equal to the target marks the slot as final.
            if (data.score == target) slot->SetFinal();
            --*running;
        };
        m_racers[lane]->InitMovement(std::move(climb));
        co_await Seconds(1 / static_cast<float>(MaxRacers()));
    }
    co_await Until([running] { return *running == 0; });
    SetCharacterAnimation();
    onComplete();
}

void PlayerRacerController::SetCharacterAnimation() {
    auto own = std::ranges::find(*m_setup.racers, m_profile->GetPlayerTag(), &RacerData::id);
    // A player who is not in the race gets no animation, and the saved place stays.
    if (own == m_setup.racers->end()) return;
    int position = static_cast<int>(own - m_setup.racers->begin());
    auto previous = m_userData->GetString(POSITION_KEY);
    // The old place is compared before the new one is saved: with "3" stored and place 1 now, the
    // character moves up and "1" is stored.
    m_podium->SetCharacterAnimation(static_cast<int>(Json(previous).AsInt()), position);
    if (previous != std::to_string(position)) m_userData->Set(POSITION_KEY, std::to_string(position));
}

COMPONENT(BackgroundMovement);
COMPONENT(FlashRacePodium);
COMPONENT(PlayerRacerController);

}  // namespace game::events::flashrace
