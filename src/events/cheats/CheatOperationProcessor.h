// Most operations are done by the kind's manager. Where only the server can answer, a kind has a processor that plays
// the server for an event that a developer made on this device. Bind it in the kind's folder "cheats":
//   c.Single<FlockRushCheatOperationProcessor, ICheatOperationProcessor>();
#pragma once
#include "shared/events/Event.h"

namespace game::events {

class ICheatOperationProcessor {
public:
    virtual ~ICheatOperationProcessor() = default;
    virtual bool CanProcess(const Event& evt) = 0;
    // The manager's ApplyOperation has already run. Returns a changed copy of the event, which replaces it. See CopyOf.
    virtual Ref<Event> ProcessOperation(const Ref<Event>& evt, const std::string& operationId, const Json& payload) = 0;
};

Ref<Event> CopyOf(const Ref<Event>& evt);

template <class T> Ref<T> CopyOf(const Ref<Event>& evt) { return CopyOf(evt).template As<T>(); }

}  // namespace game::events
