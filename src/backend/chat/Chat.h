// Posts a team's events to its chat. Connected members receive them once the call is committed.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

// These three stay in the team's history. A member who has left is disconnected.
void AnnounceJoined(Call& call, const std::string& team, const std::string& tag);
void AnnounceLeft(Call& call, const std::string& team, const std::string& tag);
void AnnouncePromoted(Call& call, const std::string& team, const std::string& tag);

// These two are not kept in the history, because the team's record holds the open requests.
void AnnounceLivesRequest(Call& call, const std::string& team, const std::string& tag, const Json& requestId);
void AnnounceGift(Call& call, const std::string& team, const std::string& sender, const Json& requestId);

void DeleteChat(Call& call, const std::string& team);

}  // namespace game::backend
