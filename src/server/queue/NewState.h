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

Task<bool> SendQueue(Ref<ClientOperationManager> queue);  // It gives up after some seconds, and then returns false.

}  // namespace game::server
