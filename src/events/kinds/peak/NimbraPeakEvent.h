// The peak: a week's contest among those who have won all levels of the saga. It has levels of its own.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/LeaderboardEvent.h"

namespace game::contracts {
class ILevelLibrary;
}

namespace game::events {

class NimbraPeakEvent : public LeaderboardEvent {
public:
    int maxSagaLevel = 0;           // Players beyond this level take part.
    std::string themeChapterId;     // The world that dresses the journey map meanwhile, or "".
    std::vector<int> levelNumbers;  // Only for a peak that is played with levels of the saga.
    int nextLevelIndex = 0;         // Its next one of these.
    std::vector<std::vector<records::InventoryItemStacked>> rewards;  // One list for each final place.
    std::vector<int> levelDifficulty;  // The difficulties in turn, if the levels are chosen by a seed.

    NimbraPeakEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "NimbraPeak"; }

    bool RequiresToShowPopup(bool& handled) const override;
};

namespace peak {

class NimbraPeakEventManager : public EventManagerBase<NimbraPeakEvent, NullState> {
public:
    NimbraPeakEventManager() : EventManagerBase("NimbraPeakEventManager", records::EventType::NimbraPeak) {}

    void OnEventsReceived(const EventList& events) override;

    int CachedMaxSagaLevel();  // Before an event was received, nobody is beyond it.

protected:
    bool IsSagaLevelEligible(const Event& evt) override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

private:
    int LastSagaLevel(int knownToServer);

    Inject<contracts::ILevelLibrary> m_levels;
};

}  // namespace peak
}  // namespace game::events
