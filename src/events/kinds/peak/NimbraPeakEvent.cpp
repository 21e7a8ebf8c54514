#include "events/kinds/peak/NimbraPeakEvent.h"

#include "engine/scene/Scene.h"
#include "events/badges/EventBadge.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventRules.h"
#include "events/kinds/peak/NimbraPeakCelebrationPopup.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IPopupService.h"

namespace game::events {

using records::EventStatus;
using records::EventType;

NimbraPeakEvent::NimbraPeakEvent() {
    eventType = EventType::NimbraPeak;
    configuration = "NimbraPeak";
}

void NimbraPeakEvent::Describe(Fields& f) {
    LeaderboardEvent::Describe(f);
    STORED(maxSagaLevel, themeChapterId, levelNumbers, nextLevelIndex, rewards, levelDifficulty);
}

bool NimbraPeakEvent::RequiresToShowPopup(bool& handled) const {
    handled = !StatusMatches(EventStatus::Ended);
    return handled && !StatusMatches(EventStatus::InfoSeen);
}

namespace peak {

constexpr const char* MAX_SAGA_LEVEL = "NimbraPeakMaxSagaLevel";

void NimbraPeakEventManager::OnEventsReceived(const EventList& events) {
    EventManagerBase::OnEventsReceived(events);
    if (!Events().empty()) m_userPrefs->SetInt(MAX_SAGA_LEVEL, Typed(*Events().back()).maxSagaLevel);
}

// The server may have been updated before the game or after it, so the levels that the game has decide.
int NimbraPeakEventManager::LastSagaLevel(int knownToServer) {
    int count = m_levels->TotalLevelCount();  // It is 0 until the levels have been listed.
    return count > 0 ? count : knownToServer;
}

int NimbraPeakEventManager::CachedMaxSagaLevel() {
    int known = m_userPrefs->HasUser() ? m_userPrefs->GetInt(MAX_SAGA_LEVEL, INT32_MAX) : INT32_MAX;
    return known == INT32_MAX ? known : LastSagaLevel(known);
}

bool NimbraPeakEventManager::IsSagaLevelEligible(const Event& evt) {
    return m_playerProgress->GetSagaLevel() > LastSagaLevel(Typed(evt).maxSagaLevel) || evt.score > 0;
}

namespace {

// The button on the peak's own play screen. It is there for every peak.
class NimbraPeakBadge : public EventBadge {
public:
    bool IsInColumn() const override { return false; }

    bool Remove() override { return false; }
};

class NimbraPeakRules : public EventRules {
public:
    NimbraPeakRules() : EventRules(EventType::NimbraPeak) {}

    bool NeverPruned() override { return true; }

    std::optional<Ref<EventBadge>> FixedBadge() override { return Scenes::Find<NimbraPeakBadge>(); }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override {
        return PreLevelEntry{.showsAmount = true};
    }

    bool CrownsWinner() override { return true; }

    std::optional<std::vector<records::InventoryItemStacked>> PlaceRewards(const Event& ev, int index) override {
        return RewardsOfPlace(dynamic_cast<const NimbraPeakEvent&>(ev).rewards, index);
    }

    void BeforeEnded(const Ref<Event>& ev, Action<> showEnd) override {
        auto popup = m_popupService->Show<NimbraPeakCelebrationPopup>();
        popup ? popup->Setup(ev.As<NimbraPeakEvent>(), std::move(showEnd)) : showEnd();
    }

private:
    Inject<contracts::IPopupService> m_popupService;
};

void InstallNimbraPeak(Container& c) {
    c.Single<NimbraPeakEventManager, EventKindManager>();
    c.Single<NimbraPeakRules, EventRules>();
}

COMPONENT(NimbraPeakBadge);
EVENT_CLASS(NimbraPeakEvent);
EVENT_LIST(1, "nimbraPeakEvents", NimbraPeakEvent);
INSTALLER("App", InstallNimbraPeak, 1022);

}  // namespace
}  // namespace peak
}  // namespace game::events
