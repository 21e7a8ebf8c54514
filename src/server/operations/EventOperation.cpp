#include "server/operations/EventOperation.h"

#include "shared/events/EventForwarding.h"

namespace game::server {

void EventOperation::Describe(Fields& f) {
    OperationBase::Describe(f);
    f("eventId", eventId);
    DescribePayload(f);
}

Json EventOperation::Payload() {
    Json payload;
    Fields f(Fields::Writing{payload.MakeObject()});
    DescribePayload(f);
    f.End();
    return payload;
}

OperationBase::Result EventOperation::Apply(IPlayerDataProvider& data) {
    Json payload = Payload();
    payload.Set("timestamp", timestamp);
    return data.EventOperationHandler()->ApplyOperation(eventId, action, payload) ? Result::Succeed : Result::Fail;
}

}  // namespace game::server
