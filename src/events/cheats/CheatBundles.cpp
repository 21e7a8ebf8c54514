// Hands the prizes of a developer's events to the server, whose next answer would take them away otherwise.
#include <set>

#include "events/framework/CheatEvents.h"
#include "events/framework/EventClass.h"
#include "foundation/records/EventRewardSourceData.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/BuildConfig.h"

namespace game::events {
namespace {

// Unlike the other cheats it is stored with the queue, since a claim of the prize that follows it is stored too.
class CheatBundleOperation : public server::OperationBase {
public:
    std::vector<records::InventoryItemStacked> Items;
    std::vector<records::InventoryItemBundle> Bundles;

    CheatBundleOperation() : OperationBase("Cheat") {}

    void Describe(Fields& f) override {
        OperationBase::Describe(f);
        f("Items", Items)("Bundles", Bundles);
    }

    Result Apply(server::IPlayerDataProvider&) override { return Result::Succeed; }
};

OPERATION(CheatBundleOperation, "m_cheatBundleOperations");

class CheatBundles : public Object, public IInitialize, public ILateTickable {
public:
    void Initialize() override {
        Signals::Connect<contracts::InventoryRewardClaimEvent>(this, &CheatBundles::OnClaimed);
    }

    void LateTick() override {
        for (auto& evt : m_cheatEvents->GetCheatEvents()) m_events.insert(evt->Id());
        if (m_events.empty() || !m_inventory->IsInit()) return;
        for (auto& bundle : m_inventory->InventoryItems()->Bundles())
            if (IsOfCheatEvent(*bundle) && m_sent.insert(bundle->Id).second) {
                auto operation = New<CheatBundleOperation>();
                operation->Bundles = {*bundle};
                m_queue->ApplyOperation(operation);
            }
    }

private:
    bool IsOfCheatEvent(const records::InventoryItemBundle& bundle) {
        return std::ranges::any_of(m_events, [&](auto& id) { return records::BelongsToEvent(bundle, id); });
    }

    // A bundle that was made and claimed in one frame is unknown to the server, so it gets the items instead.
    void OnClaimed(const contracts::InventoryRewardClaimEvent& claim) {
        if (!claim.Bundle || !IsOfCheatEvent(*claim.Bundle) || m_sent.erase(claim.Bundle->Id) > 0) return;
        auto operation = New<CheatBundleOperation>();
        operation->Items = claim.Bundle->Items;
        m_queue->ApplyOperation(operation);
    }

    std::set<std::string> m_events;  // With those that are over, as their last prize may still be on the screen.
    std::set<std::string> m_sent;    // The ids of bundles that the server has, or will have with the next flush.
    Inject<ICheatEvents> m_cheatEvents;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<server::ClientOperationManager> m_queue;
};

void InstallCheatBundles(Container& c) {
    if (parameters::BuildConfig::Cheats) c.Single<CheatBundles>();
}

INSTALLER("App", InstallCheatBundles);

}  // namespace
}  // namespace game::events
