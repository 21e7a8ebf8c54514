// The charged birds. While the event runs, each level has an orb that matches, birds and power-ups charge. Full, it
// throws birds onto the board. The power-ups of the level do that; this holds the charge and the rules.
#pragma once
#include "events/framework/EventKindManager.h"
#include "foundation/records/EventBoosters.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IChargedBooster.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::events {

class ChargedBoosterEvent : public Event, public contracts::IChargedBoosterEvent {
public:
    using Config = parameters::ChargedBoosterConfig;

    bool hideTimer = false;
    std::optional<records::ChargedBoosterConfig> chargedBoosterConfig;

    ChargedBoosterEvent();
    void Describe(Fields& f) override;

    std::string Id() const override { return Event::Id(); }

    Ref<Config> LocalConfig() const override;

    void SetLocalConfig(const Ref<Config>& config) override { m_localConfig = config; }

    // The play popup introduces it.
    bool RequiresToShowPopup(bool& handled) const override {
        handled = true;
        return false;
    }

private:
    mutable Ref<Config> m_localConfig;  // It is made of the record when it is first needed.
};

namespace charged {

struct ChargedBoosterEventState : EventStateBase {
    bool StartShown = false;
    int Charge = 0;

    void Describe(Fields& f) override { f("StartShown", StartShown)("Charge", Charge); }
};

// All of these events share one state in the user data. It belongs to the event that wrote it last.
class ChargedBoosterEventManager : public EventManagerBase<ChargedBoosterEvent, ChargedBoosterEventState>,
                                   public contracts::IChargedBoosterEventManager,
                                   public contracts::IChargedBoosterAnalytics {
public:
    using Charging = const Ref<contracts::IChargedBoosterEvent>&;
    using Saving = Task<EventRequestResponse>;
    using EventManagerBase::SetEventState;

    ChargedBoosterEventManager() : EventManagerBase("ChargedBooster", records::EventType::ChargedBooster) {}

    void OnEventsReceived(const EventList& events) override;

    Ref<EventStateBase> TryGetEventState(const std::string& eventId) override;
    Saving SetEventState(std::string eventId, Ref<EventStateBase> state, CancelToken ct = {}) override;
    Saving ClearState(std::string eventId, CancelToken ct = {}) override;

    Ref<contracts::IChargedBoosterEvent> GetParticipatingEvent() override { return FindParticipating(); }

    Ref<ChargedBoosterEvent> FindParticipating();
    bool WasEventStartShown(const Ref<ChargedBoosterEvent>& evt);  // Returns true without an event.
    void SetStartShown(const std::string& eventId);

    int GetCharge(Charging evt) override;
    bool IsMaxCharge(Charging evt) override;
    void AddCharge(Charging evt, int amount, bool local) override;
    void SetCharge(const std::string& eventId, int charge, bool local) override;
    void SaveState(const std::string& eventId) override;
    bool CollectMatchables(Charging evt) override;
    bool CollectBoosters(Charging evt) override;
    int GetChargeAmountFromMatchablesMatched(Charging evt, int matched) override;
    int GetChargeAmountFromBooster(Charging evt, int boosterIndex) override;
    int GetChargeAmountFromPowerUp(Charging evt, int powerupIndex) override;

    bool IsChargedBoosterEnabled() override;

protected:
    std::string EventStateKey() const override { return "ChargedBoosterState"; }

    bool Accepts(const events::Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const events::Event&) override { return "passive"; }

private:
    int& ChargeOf(const std::string& eventId);

    std::map<std::string, int> m_charges;  // Those of the running level, which are ahead of the stored ones.
    Inject<IEventUserPrefsRemote> m_remoteUserPrefs;
};

}  // namespace charged
}  // namespace game::events
