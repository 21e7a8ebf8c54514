/*
 * Shows a group of rewards as copies of one template, then sends fliers off from those copies.
 * Show fills m_views and Fly launches from it, so Fly has nothing to send until Show has run. Fly
 * ends by showing an empty list, which removes the copies, so each flight needs a new Show.
 */
#include "events/ui/FlyingRewards.h"

#include "engine/core/Game.h"
#include "engine/ui/Image.h"
#include "events/ui/SeasonPassItemReward.h"
#include "foundation/records/Display.h"
#include "foundation/records/Items.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events {

using records::ItemType;

void FlyingRewards::Describe(Fields& f) { STORED(m_template); }

int FlyingRewards::Show(const Items& items, std::size_t most) {
    // The exchange leaves m_views empty before the old copies go, so the new ones are added to a
    // fresh list.
    for (auto& view : std::exchange(m_views, {}))
        if (view) {
            view->Owner()->SetActive(false);
            Destroy(view->Owner());
        }
    m_template->Owner()->SetActive(false);
    auto shown = m_rewardManager->GetConvertedItems(items);
    // The limit counts items after conversion: nine converted items with a limit of 7 give seven
    // views and a result of 7. Taking the smaller number keeps resize from padding a short list
    // with blank items.
    shown.resize(std::min(shown.size(), most));
    for (auto& item : shown) {
        auto view = Instantiate(m_template, m_template->Owner()->Parent());
        view->Owner()->SetActive(true);
        view->SetupItemReward(item, *m_badgeSpriteMapping, *m_shopSpriteMapping, *m_rewardManager);
        m_views.push_back(view);
    }
    return static_cast<int>(shown.size());
}

void FlyingRewards::Fly(const Ref<Entity>& place, float speed) {
    auto above = ui::PopupHost::Instance()->RewardContainer();  // The popup may close meanwhile.
    for (auto& view : m_views) {
        if (!view || !view->Item) continue;
        auto type = records::GetItemType(*view->Item);
        // A skipped reward gets no flier, but its view still disappears with the others at the
        // end.
        if (type == ItemType::Avatar || type == ItemType::Envelope) continue;
        auto flier = Instantiate(Assets::Get<Entity>(ui::REWARD_FLIER_TEMPLATE), view->Owner());
        auto floater = flier->Find<ui::RewardObjectFloater>();
        floater->Setup({view->ItemImage()->GetSprite(), view->Item->count, type, view->Item->itemID},
                       /*showGoldenFrame=*/false, /*showAvatarText=*/false);
        floater->OverrideSpeedMultiplier(speed);
        flier->SetActive(true);
        auto targeting = flier->Find<ui::RewardObjectFloaterTargeting>();
        targeting->FliesToScreenBottomWithoutTarget = true;
        targeting->Init(type, view->Item->itemID, view->Item->count);
        // The flier began as a child of its view, and the view is destroyed below. Changing the
        // parent first lets it outlive the view, and Keep::World stops it from jumping on the
        // screen.
        flier->SetParent(above, Keep::World);
        floater->KeepStartScale();
        place ? floater->Init(place->Position(), {}) : targeting->Run();
    }
    Show({});
}

COMPONENT(FlyingRewards);

}  // namespace game::events
