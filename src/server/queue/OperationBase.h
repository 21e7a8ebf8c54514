// An operation is one change of the player's state: it takes effect on the device, and is sent to the game server.
// Its class is registered in its source, with the list that stores it while it waits:
//   OPERATION(InventoryDepositOperation, "m_inventoryDepositOperations");
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Fields.h"
#include "foundation/records/enums/ServerEnums.h"
#include "shared/Forward.h"

namespace game::contracts {
class IEventLevelResults;
}  // namespace game::contracts

namespace game::events {
class IOperationHandler;
}

namespace game::server {

class UserData;

class IPlayerDataProvider {  // Gives an operation the services that it may change.
public:
    virtual ~IPlayerDataProvider() = default;
    virtual Ref<inventory::InventoryBase> Inventory() = 0;
    virtual Ref<parameters::GameParametersBase> GameParameters() = 0;
    virtual Ref<contracts::INimbraPeakManager> NimbraPeak() = 0;
    virtual Ref<contracts::IEventQuery> EventManager() = 0;
    virtual Ref<contracts::IEventLevelResults> EventLevelResults() = 0;
    virtual Ref<contracts::IEventTokenRewardHandler> TokenRewardHandler() = 0;
    virtual Ref<contracts::IWinStreakEventManager> WinStreakManager() = 0;
    virtual Ref<bases::RewardManagerBase> RewardManager() = 0;
    virtual Ref<server::UserData> UserData() = 0;
    virtual Ref<events::IOperationHandler> EventOperationHandler() = 0;

    // Returns a service of a higher layer, such as the shop's configuration, to an operation of that layer.
    template <class T> Ref<T> Service() { return Services()->template Resolve<T>(); }

protected:
    virtual Ref<Container> Services() = 0;
};

struct ConfigurationIdData {
    std::string gameConfigId, rewardConfigId, shopConfigId;

    void Describe(Fields& f) {
        f("gameConfigId", gameConfigId)("rewardConfigId", rewardConfigId)("shopConfigId", shopConfigId);
    }
};

class OperationBase {
public:
    using Result = records::ClientOperationResult;

    int opID = 0;        // The queue numbers the operation when it takes it.
    std::string action;  // This is its type on the wire.
    std::optional<ConfigurationIdData> configs;
    std::string configSignature;
    int64_t timestamp = 0;  // Milliseconds since 1970 by the server's clock.
    // Only an operation that comes from another device, in a copied save, names it. It is empty if that had no id.
    std::optional<std::string> device;

    virtual ~OperationBase() = default;
    virtual void Describe(Fields& f);  // An override calls this first.
    virtual std::string ToString() const;

    virtual std::string EventId() const { return ""; }  // It is empty unless the operation belongs to a live event.

    // Makes the change on this device. The queue keeps the operation only if it succeeds.
    virtual Result Apply(IPlayerDataProvider& data) = 0;
    virtual bool IsEqualTo(const OperationBase& other) const;
    Result ReApply(IPlayerDataProvider& data);

    // True while the operation is applied again on top of a newer state from the server.
    bool IsReApply() const { return m_isReApply; }

protected:
    explicit OperationBase(std::string type);

private:
    bool m_isReApply = false;
};

// A registered class of operations. Its default constructor must set the type.
struct OperationClass {
    static constexpr const char* NOT_STORED = "";  // Operations with this list are dropped when the game ends.

    const char* storedList;
    Ref<OperationBase> (*make)();
    bool (*covers)(const OperationBase&);  // True for an operation of this class or a derived one.

    template <class T> static bool Register(const char* storedList) {
        return Add({storedList, []() -> Ref<OperationBase> { return New<T>(); },
                    [](const OperationBase& op) { return dynamic_cast<const T*>(&op) != nullptr; }});
    }

    static const std::vector<OperationClass>& All();

private:
    static bool Add(OperationClass type);
};

}  // namespace game::server

#define OPERATION(Class, storedList) \
    [[maybe_unused]] static const bool s_operation##Class = ::game::server::OperationClass::Register<Class>(storedList)
