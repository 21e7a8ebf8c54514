// FetchNewState asks the server for what others have changed: an item that was credited, or a new member of the team.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/core/Ref.h"

namespace game::server {

class ClientOperationManager;

// The action runs whatever the result is.
void FetchNewState(const Ref<ClientOperationManager>& queue, Action<> onDone = {});

}  // namespace game::server
