// The base of operations by which the player changes a live event. The change itself is made by the manager of the
// event's kind, in its ApplyOperation. Each answer of the server replaces the event's record, and the queue then
// applies again what the server has not seen yet. So the change must never be made by a screen alone.
//   class TowerCardOperation : public server::EventOperation {
//   public:
//       int cardIndex;
//       explicit TowerCardOperation(std::string eventId = "", int cardIndex = 0)
//           : EventOperation("TowerCard", std::move(eventId)), cardIndex(cardIndex) {}
//   protected:
//       void DescribePayload(Fields& f) override { f("cardIndex", cardIndex); }
//   };
//   OPERATION(TowerCardOperation, "m_towerOfFortuneOperations");
// EventKindManager::SendOperation and SendChoice also need its id:
//   EVENT_OPERATION("TowerCard", TowerCardOperation, payload.Int("cardIndex"));
#pragma once
#include "server/queue/OperationBase.h"

namespace game::server {

class EventOperation : public OperationBase {
public:
    std::string eventId;

    void Describe(Fields& f) final;

    std::string EventId() const final { return eventId; }

    // Fails if no manager holds the event, or if its manager refuses the change.
    Result Apply(IPlayerDataProvider& data) override;

protected:
    EventOperation(std::string type, std::string eventId)
        : OperationBase(std::move(type)), eventId(std::move(eventId)) {}

    // Lists what the operation carries besides the event's id. It goes to the server, and to the manager as the
    // payload.
    virtual void DescribePayload(Fields&) {}

    virtual Json Payload();  // An override gives the manager other values than the server.
};

}  // namespace game::server
