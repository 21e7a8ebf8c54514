/*
 * Turns the score of the music box event into boxes that the player may open, and keeps what was
 * opened. The record derives badge counts and report values from its tiers, and the manager
 * decides which received events are taken. The provider finds the event and owns the container in
 * which open boxes, shown stickers and the last shown score are saved under string keys. The tiers
 * that bring stickers are not saved: they are computed again from the event and compared with the
 * open boxes. The hub reaches the event through a rules class installed at the end.
 */
#include "events/kinds/musicboxes/GusksBalletEvent.h"

#include <fmt/format.h>

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "framework/data/GameRandom.h"
#include "framework/data/StoredFields.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/state/PlayerStateResponse.h"

namespace game::events::musicboxes {
namespace {

// Saved state is looked up by these names, so under a changed name the stored values would no
// longer be found.
constexpr const char *BOX_STATES_KEY = "Gusks_ballet_boxes_to_unlock",
                     *STICKER_UNLOCKED_KEY = "Gusks_ballet_stickers_unlocked",
                     *LAST_SHOWN_SCORE_KEY = "Gusks_ballet_last_shown_score";

}  // namespace

// --- The record

GusksBalletEvent::GusksBalletEvent() {
    eventType = records::EventType::MusicBoxes;
    configuration = CONFIGURATION;
}

void GusksBalletEvent::Describe(Fields& f) {
    SinglePlayerEvent::Describe(f);
    STORED(secondaryTokensEarned, iconRevealBoxes);
}

// A tier that was reached offline has no bundle from the server yet.
int GusksBalletEvent::NotificationCount() const {
    // The larger count is taken and not the sum, because both may count the same tier: 2 bundles
    // and 3 unclaimed tiers give 3.
    return std::max(SinglePlayerEvent::NotificationCount(), UnclaimedTiersCount());
}

NotificationType GusksBalletEvent::Notification() const {
    return NotificationCount() > 0 ? NotificationType::Number : SinglePlayerEvent::Notification();
}

BadgeCTA GusksBalletEvent::CallToAction() const {
    int boxes = NotificationCount();
    // The popup notes the number of boxes it offered with SetLastScore. While the count still
    // equals that number the badge keeps the base call, and when another tier is reached the two
    // differ and it says Open again.
    return boxes > 0 && boxes != Manager()->GetLastScore(*this) ? BadgeCTA::Open : SinglePlayerEvent::CallToAction();
}

int GusksBalletEvent::ClaimedTiersCount() const {
    return static_cast<int>(std::ranges::count_if(Rewards(), &SinglePlayerEventReward::Claimed));
}

contracts::Parameters GusksBalletEvent::GetProgressAnalyticsParameters(int) const {
    // Once all tiers are claimed the index stays on the last one, so 15 of 15 gives 14. Without
    // tiers it is -1, hence the HasTier check before the price is read.
    int claimed = ClaimedTiersCount(), next = std::min(claimed, static_cast<int>(Rewards().size()) - 1);
    return {{"score_count", std::to_string(score)},
            {"reward_level_amount", std::to_string(HasTier(next) ? Rewards()[next].price : 0)},
            {"icons_found", std::to_string(secondaryTokensEarned)},
            {"boxes_opened", std::to_string(claimed)}};
}

contracts::Parameters GusksBalletEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>& helper) const {
    auto report = SinglePlayerEvent::GetEndAnalyticsParameters(helper);
    // The share of stickers found, so 2 of 3 is reported as 0.667. Accepts demands at least one
    // sticker, which the division relies on.
    auto found = static_cast<float>(secondaryTokensEarned) / static_cast<float>(iconRevealBoxes.size());
    report.Set("score_count", std::to_string(score));
    report.Set("event_complete_status", fmt::format("{:.3f}", found));
    return report;
}

// --- The manager

// An ended event with unopened boxes keeps its place until they are paid, although the next one may have begun.
void GusksBalletEventManager::OnEventsReceived(const EventList& events) {
    auto isWaiting = [this](auto& evt) {
        auto ballet = evt.template As<GusksBalletEvent>();
        // BundleCount is optional, and an empty one does not compare as greater than 0, so it
        // gives no reason to wait.
        return ballet && IsEventEnded(*ballet) && !ballet->RewardsClaimed() &&
               (ballet->UnclaimedTiersCount() > 0 || BundleCount(*ballet) > 0);
    };
    auto waiting = std::ranges::find_if(events, isWaiting);
    // The first waiting event replaces the whole list. Without one the list passes unchanged.
    LadderManager::OnEventsReceived(waiting == events.end() ? events : EventList{*waiting});
}

bool GusksBalletEventManager::Accepts(const Event& evt) const {
    if (!LadderManager::Accepts(evt)) return false;
    auto& ballet = dynamic_cast<const GusksBalletEvent&>(evt);
    int tiers = static_cast<int>(ballet.Rewards().size()), last = 0;
    bool isSound = tiers <= BOX_COUNT && !ballet.iconRevealBoxes.empty();
    // The ranges must rise without sharing a box, and begin at 1 or later. With 15 tiers {2,4},
    // {7,9}, {15,15} fits, while {2,4}, {4,6} fails because 4 is not below 4. The exchange runs
    // for each sticker, so last ends as the final upper bound.
    for (auto& sticker : ballet.iconRevealBoxes)
        isSound &= std::exchange(last, sticker.to) < sticker.from && sticker.from <= sticker.to;
    // Otherwise the last sticker would end the event while boxes are still closed.
    isSound &= last == tiers && ballet.iconRevealBoxes.back().from == tiers;
    if (!isSound) LogWarning("The stickers of " + evt.Id() + " do not fit its boxes, and it is skipped.");
    return isSound;
}

// --- The state

std::vector<BoxIndex> GusksBalletStateDataContainer::GetAllBoxes() {
    // Lays the stored boxes over 15 closed ones. JSON that can't be read counts as nothing stored,
    // indexes outside 0 to 14 are dropped, and of two entries for one box the later wins.
    std::vector<BoxIndex> stored, boxes(BOX_COUNT);
    try {
        if (auto text = GetStringEventState(BOX_STATES_KEY)) ReadJson(Json::Parse(*text), stored);
    } catch (const JsonError&) { stored.clear(); }
    for (int i = 0; i < BOX_COUNT; ++i) boxes[i].Index = i;
    for (auto& box : stored)
        if (box.Index >= 0 && box.Index < BOX_COUNT) boxes[box.Index] = box;
    return boxes;
}

// Both Claimed and Collected count as open. An index outside 0 to 14 throws.
bool GusksBalletStateDataContainer::IsOpen(int box) { return GetAllBoxes().at(box).State != int(BoxState::None); }

int GusksBalletStateDataContainer::OpenCount() {
    return BOX_COUNT - static_cast<int>(std::ranges::count(GetAllBoxes(), int(BoxState::None), &BoxIndex::State));
}

// All boxes share one key, so the full list is read, changed in one place and written back.
void GusksBalletStateDataContainer::SetBoxNewState(int box, BoxState state) {
    auto boxes = GetAllBoxes();
    boxes.at(box).State = static_cast<int>(state);
    SetEventStateValue(BOX_STATES_KEY, ToJson(boxes));
}

int GusksBalletStateDataContainer::LastShownScore() { return std::max(GetInt(LAST_SHOWN_SCORE_KEY), 0); }

void GusksBalletStateDataContainer::SetLastShownScore(int score) { SetNumber(LAST_SHOWN_SCORE_KEY, score); }

int GusksBalletStateDataContainer::LastStickersUnlockedShowed() { return std::max(GetInt(STICKER_UNLOCKED_KEY), 0); }

void GusksBalletStateDataContainer::SetLastStickersUnlockedShowed(int count) { SetNumber(STICKER_UNLOCKED_KEY, count); }

// Each write is an operation for the server.
void GusksBalletStateDataContainer::SetNumber(const char* key, int value) {
    // Setting a value that is already stored sends nothing, so callers need not check first.
    if (GetInt(key) != value) SetEventStateValue(key, std::to_string(value));
}

// --- The provider

Ref<contracts::IEvent> GusksBalletDataProvider::PlimvaleEvent() {
    return m_eventManager->GetEndedOrCurrentEvent<GusksBalletEvent>();
}

// The services that it needs may still be under construction when this object is made.
GusksBalletStateDataContainer& GusksBalletDataProvider::StateDataContainer() {
    if (!m_stateDataContainer) m_stateDataContainer.emplace(*this, m_eventManager);
    return *m_stateDataContainer;
}

std::vector<int> GusksBalletDataProvider::GetStickersUnlockTiers(const GusksBalletEvent& ballet) {
    std::vector<int> tiers;
    for (auto& sticker : ballet.iconRevealBoxes) {
        // The seed depends only on the event's start and the sticker's range, so nothing has to be
        // saved to get the same tier again. For a range of 3 to 5 the draw is over 3 values, which
        // are added to 3.
        data::GameRandom random(std::max<int64_t>(ballet.start + sticker.from, 1));
        tiers.push_back(sticker.from + random.NextInt(sticker.to - sticker.from + 1));
    }
    return tiers;
}

bool GusksBalletDataProvider::NewStickerUnlocked(int boxesInClaimingProcess) {
    auto ballet = PlimvaleEvent().As<GusksBalletEvent>();
    if (!ballet) return false;
    // Boxes that are chosen but not stored yet are added by the caller. With sticker tiers 3, 8
    // and 15, two open boxes and one in process make 3, so one sticker is due; if none was shown
    // the answer is true, and after it was shown it is false.
    int open = StateDataContainer().OpenCount() + boxesInClaimingProcess;
    auto unlocked = std::ranges::count_if(GetStickersUnlockTiers(*ballet), [&](int tier) { return tier <= open; });
    return StateDataContainer().LastStickersUnlockedShowed() < unlocked;
}

// --- What the hub asks

namespace {

class MusicBoxesRules : public EventRules {
public:
    MusicBoxesRules() : EventRules(records::EventType::MusicBoxes) {}

    int Points(const Ref<Event>&, const Stats& stats) override {
        return stats.stats.Get(server::LevelCompleteOperationBase::SpecialKey);
    }

    // The notes lie in the level on every try.
    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override { return PreLevelEntry(); }

    bool UsesDoublerStyle(const Event&, bool) override { return true; }

    void AfterScore(const Ref<Event>& ev) override { m_eventManager->SendEventProgressAnalytics(ev); }

private:
    Inject<EventManager> m_eventManager;
};

void InstallMusicBoxes(Container& c) {
    c.Single<GusksBalletEventManager, EventKindManager>();
    c.Single<MusicBoxesRules, EventRules>();
    c.Single<GusksBalletDataProvider>();
}

EVENT_CLASS(GusksBalletEvent);
EVENT_LIST(22, "guskBallets", GusksBalletEvent);
INSTALLER("App", InstallMusicBoxes, 1009);

}  // namespace
}  // namespace game::events::musicboxes
