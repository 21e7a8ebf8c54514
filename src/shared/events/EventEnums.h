// The results of event requests, and what an event's badge shows.
#pragma once
#include "engine/core/Enum.h"

namespace game::events {

ENUM(EventRequestResponse, NoError, InvalidEventId, InvalidEventStatus, OperationError, NetworkError, ServerError,
     OtherError)
ENUM(NotificationType, None, Number, Exclamation, Offline)
ENUM(BadgeCTA, None, Timer, Open, Join, Finished, Completed, Play)

}  // namespace game::events
