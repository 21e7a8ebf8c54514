// The banner of the charged birds on the play popup. The first time, it also starts the event for the player.
#include "engine/core/Game.h"
#include "engine/scene/Assets.h"
#include "events/hub/EventManager.h"
#include "events/kinds/charged/ChargedBoosterEvent.h"
#include "events/ui/EventBanner.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/IPopupService.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/timers/EventTimer.h"

namespace game::events::charged {
namespace {

using records::InventoryStrings;
using records::ItemType;

class ChargedBoosterEventInfoPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_eventTimer);
    }

    void OnEnabled() override {
        Popup::OnEnabled();
        auto evt = m_manager->FindParticipating();
        bool hasTimer = evt && !evt->hideTimer;
        m_eventTimer->Owner()->SetActive(hasTimer);
        if (hasTimer) m_eventTimer->StartSelfUpdate(m_eventManager->GetTimeLeft(evt));
    }

private:
    Ref<ui::EventTimer> m_eventTimer;
    Inject<ChargedBoosterEventManager> m_manager;
    Inject<EventManager> m_eventManager;
};

class ChargedBoosterStart : public Object {
public:
    // Takes what an earlier event has left over. The callback gets false if there was nothing to show.
    void JoinEvent(const Ref<ChargedBoosterEvent>& ev, const Action<bool>& callback) {
        if (m_manager->WasEventStartShown(ev)) return Report(callback, /*wasShown=*/false);
        if (int left = m_inventory->GetItemCount(ItemType::PowerUp, InventoryStrings::PowerUpChargedBooster); left > 0)
            m_inventory->ApplyInventoryOperation(ItemType::PowerUp, -left, InventoryStrings::PowerUpChargedBooster, {});
        auto id = ev->Id();
        ShowInfoPopup(callback);
        m_manager->SetStartShown(id);
    }

    void ShowInfoPopup(const Action<bool>& callback) {
        auto info = m_manager->FindParticipating() ? Assets::Get<Entity>("events/charged/InfoPopup") : nullptr;
        auto popup = info ? m_popupService->ShowFromBundle<ui::Popup>(info) : nullptr;
        if (!popup) return Report(callback, /*wasShown=*/false);
        popup->OnCloseActions().push_back([callback] { Report(callback, /*wasShown=*/true); });
    }

private:
    static void Report(const Action<bool>& callback, bool wasShown) {
        if (callback) callback(wasShown);
    }

    Inject<ChargedBoosterEventManager> m_manager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<contracts::IPopupService> m_popupService;
};

class ChargedBoosterEventBanner : public EventBanner {
public:
    void Setup(const Ref<events::Event>& ev, Location bannerLocation) override {
        m_bannerLocation = bannerLocation;
        m_event = ev.As<ChargedBoosterEvent>();
    }

    Ref<events::Event> Event() override { return m_event; }

    // The source of the banners has asked the rest.
    bool CanShow(const Ref<events::Event>& ev, EventManager&, Location bannerLocation) override {
        return ev && bannerLocation == Location::PlayPopup;
    }

    bool HasInfoBeenShown() override { return m_manager->WasEventStartShown(m_event); }

    Routine ShowEventInfo() override {
        if (HasInfoBeenShown()) co_return;
        auto isDone = New<bool>(false);
        m_start->JoinEvent(m_event, [isDone](bool) { *isDone = true; });
        co_await Until([isDone] { return *isDone; });
    }

    void OnInfoButtonClicked() override { m_start->ShowInfoPopup({}); }

private:
    Ref<ChargedBoosterEvent> m_event;
    Inject<ChargedBoosterEventManager> m_manager;
    Inject<ChargedBoosterStart> m_start;
};

class ChargedBoosterBannerSource : public EventBannerSource {
public:
    ChargedBoosterBannerSource() : EventBannerSource(3) {}

    // Without an event no level has an orb, whatever the game's parameters say.
    std::optional<Offer> FindBanner(records::EventBannerLocation) override {
        auto evt = m_manager->FindParticipating();
        auto parameters = m_gameParameters->Data();
        if (!evt || parameters->chargedBoosterHideFromMeta) return {};
        auto config = evt->LocalConfig();
        auto& shared = parameters->ChargedBoosterConfig;
        bool isEnabled = (config && config->enabled) || (shared && !shared->useEventConfig && shared->enabled);
        if (!isEnabled) return {};
        return Offer{evt, Assets::Get<Entity>("events/charged/Banner")->Find<EventBanner>()};
    }

private:
    Inject<ChargedBoosterEventManager> m_manager;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

void InstallChargedBoosterBanner(Container& c) {
    c.Single<ChargedBoosterStart>();
    c.Single<ChargedBoosterBannerSource, EventBannerSource>();
}

INSTALLER("App", InstallChargedBoosterBanner);
COMPONENT(ChargedBoosterEventInfoPopup);
COMPONENT(ChargedBoosterEventBanner);

}  // namespace
}  // namespace game::events::charged
