/*
 * Draws the prizes of a run as a scrolling row of cells, and holds the requests, messages and
 * payouts that several screens share. Setup rebuilds the row from the event's record, fits the
 * cell width to the view and, a frame later, bounces the cell of a prize just won. OnAwake must
 * have recorded the designed width before that. In the helper a request waits behind a spinner in
 * WaitForAnswer, which turns the server's answer into true or false.
 */
#include "events/kinds/tower/TowerPrizePool.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/tween/Tween.h"
#include "engine/ui/LayoutGroup.h"
#include "events/ui/SeasonPassItemReward.h"
#include "foundation/records/Display.h"
#include "foundation/records/ItemSums.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/SceneObjectExtensions.h"
#include "meta/popups/rewards/DirectRewardsPopup.h"
#include "meta/rewards/RewardManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IShop.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::events::tower {

// --- the row of prizes

void TowerOfFortunePrizePool::Describe(Fields& f) {
    STORED(m_itemViewTemplate, m_itemContainer, m_additionBouncePunchScale, m_additionBouncePunchDuration);
}

void TowerOfFortunePrizePool::OnAwake() {
    // UpdateContentSize overwrites the grid's cell width, so the designed one is kept here as the
    // base for each later fit.
    if (auto grid = m_itemContainer->Find<GridLayout>()) m_originalCellWidth = grid->Get().cell.x;
}

void TowerOfFortunePrizePool::Setup(const std::string& eventId, const std::optional<PrizeItem>& justAddedReward) {
    m_itemContainer->ClearChildren();
    auto evt = m_manager->FindEvent(eventId);
    if (!evt) return;
    std::vector<PrizeItem> merged;
    AddItems(merged, m_rewardManager->GetConvertedItems(evt->accumulatedRewards));
    for (auto& item : merged)
        Instantiate(m_itemViewTemplate, m_itemContainer)
            ->Find<SeasonPassItemReward>()
            ->SetupItemReward(item, *m_badgeMapping, *m_shopSpriteMapping, *m_rewardManager);
    UpdateContentSize(static_cast<int>(merged.size()));
    // The prize gets the same conversion as the row, because the bounce searches by the type and
    // id shown there. Without a converted form there is no bounce.
    auto added = justAddedReward ? m_rewardManager->GetConvertedItem(*justAddedReward) : std::nullopt;
    if (!added) return;
    // The row may be gone a frame later, hence the test of the reference. The item is copied
    // because the optional ends with this call.
    runtime::SceneBehaviourExt::DoNextFrame(Ref(this), [self = Ref(this), item = *added] {
        if (self) self->PlayAdditionBounce(item);
    });
}

// If the row would end almost exactly on the edge of a cell, nobody would see that it scrolls. Then the cells get a
// width that leaves more than half of one at the edge.
void TowerOfFortunePrizePool::UpdateContentSize(int itemCount) {
    constexpr float TOO_NEAR = 0.15f, SHOWN_AT_EDGE = 0.6f;
    auto grid = m_itemContainer->Find<GridLayout>();
    if (!grid) return;
    auto settings = grid->Get();
    float width = Owner()->Rect().Size().x, spacing = settings.spacing.x;
    // The width gains one spacing because the last cell has no gap after it. With width 500,
    // spacing 10 and cells of 92, fitting is 510 / 102 = 5, which ends on a cell. The new cell is
    // 510 / 5.6 - 10, about 81, and about 45 of the sixth cell stays in view.
    float fitting = (width + spacing) / (m_originalCellWidth + spacing), whole = std::floor(fitting);
    bool endsOnCell = fitting - whole < TOO_NEAR || fitting - whole > 1 - TOO_NEAR;
    settings.cell.x = endsOnCell ? (width + spacing) / (whole + SHOWN_AT_EDGE) - spacing : m_originalCellWidth;
    grid->Set(settings);
    auto count = static_cast<float>(itemCount);
    float content = spacing * std::max(0.0f, count - 1) + settings.cell.x * count;
    auto& rect = m_itemContainer->Rect();
    // A row that fits gets 0. Eight cells of 81 with seven gaps of 10 make 718, so a width of 500
    // leaves 218.
    rect.SetSizeDelta({std::max(0.0f, content - width), rect.SizeDelta().y});
}

// Falls back from the prize's own cell to the right edge of the last cell, or to the pool itself
// when the row is empty. The half width is scaled because positions are in world units.
Vec2 TowerOfFortunePrizePool::GetFlightTargetPosition(const PrizeItem& item) {
    if (auto view = FindItemView(item)) return view->Owner()->Position();
    if (m_itemContainer->ChildCount() == 0) return Owner()->Position();
    auto last = m_itemContainer->Child(m_itemContainer->ChildCount() - 1);
    return last->Position() + Vec2{last->Rect().Size().x / 2 * last->WorldScale().x, 0};
}

// Compares type and id but not the count. The first match wins.
Ref<SeasonPassItemReward> TowerOfFortunePrizePool::FindItemView(const PrizeItem& item) {
    for (auto& child : m_itemContainer->Children())
        if (auto view = child->Find<SeasonPassItemReward>();
            view && view->Item && view->Item->Is(item.ItemType(), item.itemID))
            return view;
    return nullptr;
}

void TowerOfFortunePrizePool::PlayAdditionBounce(const PrizeItem& item) {
    auto view = FindItemView(item);
    if (!view) return;
    auto cell = view->Owner();
    // A bounce still running may hold the cell at an in-between scale, and the next one would
    // start from there.
    Tween::KillAll(cell);
    cell->SetLocalScale(1);
    PunchScale(cell, Vec2{1, 1} * m_additionBouncePunchScale, m_additionBouncePunchDuration, /*swings=*/4,
               /*elasticity=*/0.5f);
}

COMPONENT(TowerOfFortunePrizePool);

// --- requests and messages

static constexpr const char* TEXTS = "EVENTS/TOWER_OF_FORTUNE/";

Task<bool> TowerOfFortuneHelper::WaitForAnswer(Task<EventRequestResponse> answer) {
    m_popupService->GetOpenedPopup<ui::SpinnerPopup>(/*showIfNotOpen=*/true)->SetMessage("");
    co_await Settled(answer);
    m_popupService->CloseIfVisible<ui::SpinnerPopup>(/*immediate=*/true);
    // The spinner closes before the result is read, so no error popup opens behind it. False can
    // also come without a popup, when the status was invalid.
    auto result = answer.Result();
    if (result != EventRequestResponse::NoError && result != EventRequestResponse::InvalidEventStatus) ShowErrorPopup();
    co_return result == EventRequestResponse::NoError;
}

Task<bool> TowerOfFortuneHelper::EndRunAsync(std::string eventId, RunEndType type, CancelToken ct) {
    // Indexed by the value of RunEndType, so the order must match the enum: CashOut is 1 and gives
    // cash_out.
    static constexpr const char* NAMES[] = {"give_up", "cash_out", "complete"};
    // Sent before the request, because the report reads floor and prizes from the event, which the
    // answer may change.
    m_analytics->SendEventActionAnalytics(eventId, "run_end", {.sub1 = NAMES[static_cast<int>(type)]});
    // The captures live in the lambda and not in the coroutine it starts, so it needs a name that
    // lasts until the await below is over.
    auto end = [=, manager = Ref<TowerOfFortuneEventManager>(m_manager)](Async) -> Task<EventRequestResponse> {
        // A completed run is sent as a cash-out too; the report above is what tells the two apart.
        bool cashOut = type != RunEndType::GiveUp;
        auto result = co_await manager->EndRunAsync(eventId, cashOut, ct);
        // An earlier choice was still on its way. The player has seen its result before deciding to leave.
        if (result == EventRequestResponse::InvalidEventStatus && manager->HasActiveRun(eventId))
            result = co_await manager->EndRunAsync(eventId, cashOut, ct);
        co_return result;
    };
    co_return co_await WaitForAnswer(Run(end));
}

bool TowerOfFortuneHelper::IsOnline() { return m_osprinServices->InternetReachability() != Reachability::None; }

Ref<ui::Popup> TowerOfFortuneHelper::ShowMessagePopup(const std::string& titleKey, const std::string& messageKey) {
    return m_popupService->Show<ui::MessagePopup>({{"title", TEXTS + titleKey}, {"message", TEXTS + messageKey}});
}

Ref<ui::Popup> TowerOfFortuneHelper::ShowErrorPopup() { return ShowMessagePopup("ErrorTitle", "ErrorDescription"); }

void TowerOfFortuneHelper::ShowNoTicketsPopup() {
    ShowMessagePopup("IntroPopupNoTicketsToastTitle", "IntroPopupNoTicketsToastText");
}

Ref<ui::Popup> TowerOfFortuneHelper::ShowNoConnectionPopup() {
    return ShowMessagePopup("IntroPopupNoConnectionToastTitle", "IntroPopupNoConnectionToastText");
}

Ref<ui::Popup> TowerOfFortuneHelper::ShowRewardsPopup() {
    // The end of the event brings an empty bundle from the same source.
    auto bundles = m_inventory->GetBundles(records::InventoryItemBundleSourceType::TowerEvent);
    // Pays one bundle per call; others with items wait for the next.
    auto waiting = std::ranges::find_if(bundles, [](auto& bundle) { return !bundle->Items.empty(); });
    if (waiting == bundles.end()) return nullptr;
    auto bundle = *waiting;
    std::vector<PrizeItem> merged;
    AddItems(merged, m_inventory->GetConvertedItems(bundle->Items));
    auto items = m_rewardManager->CreateRewardItemList(merged);
    auto popup = m_popupService->Show<popups::DirectRewardsPopup>();
    popup->Setup(popups::DefaultDirectRewardsPopupModel(New<records::Reward>(items, bundle->Id)));
    return popup;
}

static void InstallTowerHelper(Container& c) { c.Single<TowerOfFortuneHelper>(); }

INSTALLER("App", InstallTowerHelper);

}  // namespace game::events::tower
