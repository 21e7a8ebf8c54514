// Binds the win streak: its managers, its rules for the hub, and the factories of the screens that its skin provides.
#include "core/hud/popups/IWinStreakPreLevelPopup.h"
#include "events/hub/EventRules.h"
#include "events/kinds/winstreak/WinStreakRefreshedEventManager.h"
#include "events/ui/EventBanner.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::winstreak {
namespace {

using records::EventType;
using Templates = skins::WinStreakRefreshedTemplates;

// The streak has no score and no badge. The level's own operation counts a win, through the facade.
class WinStreakRules : public EventRules {
public:
    WinStreakRules() : EventRules(EventType::WinStreakRefreshed) {}

    bool OnLevelWon(const Ref<Event>&, const Stats&) override { return false; }

    bool CountsAsLoss(const Event&) override { return false; }

    // The token shows the step that a win would have reached.
    std::optional<std::string> LossText(const Event&) override {
        int steps = std::max(m_winStreakEventManager->TiersCount(), 1);
        return std::to_string(std::min(m_winStreakEventManager->CurrentStep() + 1, steps));
    }

private:
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
};

class WinStreakBannerSource : public EventBannerSource {
public:
    WinStreakBannerSource() : EventBannerSource(1) {}

    std::optional<Offer> FindBanner(records::EventBannerLocation) override {
        auto ev = m_winStreakEventManager->WinStreakEventRefreshed();
        if (!ev) return {};
        auto templates = m_winStreakEventManager->Templates();
        if (templates && templates->WinStreakBannerRefreshed)
            return Offer{ev, templates->WinStreakBannerRefreshed->Find<EventBanner>()};
        LogError("WinStreakBannerTemplate is null, old WinStreak cannot be run, use Refreshed Winstreak");
        return {};
    }

private:
    Inject<WinStreakRefreshedEventManager> m_winStreakEventManager;
};

Ref<Templates> CurrentTemplates(Container& c) { return c.Resolve<WinStreakRefreshedEventManager>()->Templates(); }

// The factory returns null while no event with such a template runs.
template <class T> void BindScreenFactory(Container& c, Ref<Entity> Templates::* screen) {
    c.Instance(Factory<T>::Make([&c, screen]() -> Ref<T> {
        auto templates = CurrentTemplates(c);
        Ref<Entity> original = templates ? (*templates).*screen : nullptr;
        return original ? Instantiate(original)->Find<T>() : nullptr;
    }));
}

void InstallPlainWinStreak(Container& c) { c.Single<WinStreakEventManager, EventKindManager>(); }

void InstallWinStreak(Container& c) {
    c.Single<WinStreakEventRefreshedManager, EventKindManager>();
    c.Single<WinStreakRefreshedEventManager, contracts::IWinStreakForCore, contracts::IWinStreakEventManager,
             contracts::IWinStreakEventRefreshedManager>();
    c.Single<WinStreakRules, EventRules>();
    c.Single<WinStreakBannerSource, EventBannerSource>();
    c.Instance(Factory<Templates>::Make([&c] { return CurrentTemplates(c); }));
    BindScreenFactory<contracts::IWinStreakBannerForCore>(c, &Templates::WinStreakBannerRefreshed);
    BindScreenFactory<hud::IWinStreakPreLevelPopup>(c, &Templates::WinStreakPreLevelPopup);
}

INSTALLER("App", InstallPlainWinStreak, 1014);
INSTALLER("App", InstallWinStreak, 1015);

}  // namespace
}  // namespace game::events::winstreak
