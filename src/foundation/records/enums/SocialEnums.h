// Enumerations for avatars, messages and social sign-in.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(AvatarFrameType, Default, Leagues)
ENUM(MessageType, None = -1, Generic, Welcome, WelcomeBack, ServerError, FacebookLike, DoublerGift, Custom = 100)
ENUM(SocialConnectPlacement, LoginFromMeta, LoginFromLevel)
ENUM(SocialConnectState, Disconnect, Connect, AccountKept, AccountChanged, DataLoaded, DataLoadingExit)

}  // namespace game::records
