#include "shared/bases/ErrorHandlerBase.h"

#include "engine/core/Game.h"

namespace game::bases {

void ErrorHandlerBase::Init() {
    Signals::Connect<DiskError>(this, &ErrorHandlerBase::OnDiskError);
    Signals::Connect<NetworkError>(this, &ErrorHandlerBase::OnNetworkError);
}

void ErrorHandlerBase::OnDestroyed() {
    Signals::Disconnect<DiskError>(this, &ErrorHandlerBase::OnDiskError);
    Signals::Disconnect<NetworkError>(this, &ErrorHandlerBase::OnNetworkError);
    SceneBehaviour::OnDestroyed();
}

}  // namespace game::bases
