// Shows the best avatar of the current pass: the one of its last tier.
#include "engine/core/Game.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/ui/RewardLayout.h"
#include "events/ui/TierEventServices.h"

namespace game::events::nimbrapass {
namespace {

class NimbraPassAvatarsContainer : public SeasonPassAvatarsContainer {
public:
    NimbraPassAvatarsContainer() { m_showAvatarOnly = true; }

    void OnStart() override {
        if (auto pass = m_dataProvider->CurrentPass()) SetupAvatarsContainer(pass->Rewards(), pass->paidRewards);
    }

protected:
    void Show(const std::vector<EventAvatarData>& avatars) override {
        SeasonPassAvatarsContainer::Show(avatars.empty() ? avatars : std::vector{avatars.back()});
    }

private:
    Inject<NimbraPassDataProvider> m_dataProvider;
};

COMPONENT(NimbraPassAvatarsContainer);

}  // namespace
}  // namespace game::events::nimbrapass
