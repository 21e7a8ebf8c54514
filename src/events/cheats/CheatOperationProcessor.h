// Some kinds of event do what the player asks only on the server. For an event that a developer made on this device,
// such a kind's processor plays the server. Bind it in the kind's folder "cheats":
//   c.Single<PiggyBankCheatOperationProcessor, ICheatOperationProcessor>();
#pragma once
#include "shared/events/Event.h"

namespace game::events {

class ICheatOperationProcessor {
public:
    virtual ~ICheatOperationProcessor() = default;
    virtual bool CanProcess(const Event& evt) = 0;
    // Both return a changed copy of the event, which then replaces it. See CopyOf.
    virtual Ref<Event> ProcessScore(const Ref<Event>& evt, int score) = 0;
    // The manager's ApplyOperation has already run. The text is the server's answer, which nobody reads yet.
    virtual std::pair<Ref<Event>, std::string> ProcessOperation(const Ref<Event>& evt, const std::string& operationId,
                                                                const Json& payload) = 0;
};

Ref<Event> CopyOf(const Ref<Event>& evt);

template <class T> Ref<T> CopyOf(const Ref<Event>& evt) { return CopyOf(evt).template As<T>(); }

}  // namespace game::events
