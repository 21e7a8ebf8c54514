// SendQueue tells the server what the player has done, and FetchNewState asks it for what others have changed: an item
// that was credited, or a new member of the team.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/core/Ref.h"
#include "engine/core/Task.h"

namespace game::server {

class ClientOperationManager;

// The action runs whatever the result is.
void FetchNewState(const Ref<ClientOperationManager>& queue, Action<> onDone = {});

// Sends the next batch. It gives up after these seconds of real time, and then returns false. A late answer still
// counts.
Task<bool> FlushWithin(double seconds, Ref<ClientOperationManager> queue, CancelToken ct = {});

Task<bool> SendQueue(Ref<ClientOperationManager> queue);  // It also gives up after some seconds.

}  // namespace game::server
