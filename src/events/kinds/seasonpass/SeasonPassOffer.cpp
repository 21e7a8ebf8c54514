// Sells the golden track of the season pass among the triggered offers.
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"
#include "events/ui/PassOffer.h"
#include "shared/skins/EventSkin.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::seasonpass {
namespace {

class SeasonPassOfferStrategy : public PassOfferHandler {
public:
    SeasonPassOfferStrategy() : PassOfferHandler({"season_pass", "season-pass", "seasonpass"}) {}

    Ref<Entity> BannerTemplate() override { return Assets::Get<Entity>("events/seasonpass/OfferBanner"); }

protected:
    Ref<SinglePlayerTierEvent> CurrentPass() override { return m_eventManager->GetCurrentEvent<SeasonPassEvent>(); }
};

class SeasonPassOfferBanner : public PassOfferBanner {
protected:
    Ref<SinglePlayerTierEvent> CurrentPass() override { return m_eventManager->GetCurrentEvent<SeasonPassEvent>(); }

    Ref<Entity> PurchasePopupOf(const skins::EventSkin& skin) override {
        return skin.TemplatePaths ? skin.TemplatePaths->SeasonPassPurchasePopup : nullptr;
    }
};

COMPONENT(SeasonPassOfferBanner);

void InstallSeasonPassOffer(Container& c) { c.Single<SeasonPassOfferStrategy, contracts::IEventOfferHandler>(); }

INSTALLER("App", InstallSeasonPassOffer);

}  // namespace
}  // namespace game::events::seasonpass
