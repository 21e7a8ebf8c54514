// The requests that change the player's own profile or ask for that of another player.
#pragma once
#include "server/http/Requests.h"
#include "server/state/PlayerStateResponse.h"

namespace game::server {

struct PlayerPublicProfileResponse {
    std::string Tag, Nickname;
    int Avatar = 0, PlayerLevel = 0, SagaLevelNumber = 0;
    std::map<std::string, int> PlayerMedals;

    void Describe(Fields& f);
};

class ProfileUpdateRequest : public RequestBase<Ref<PlayerStateResponse>> {
public:
    struct Data {
        std::string nickname;
        int avatar = 0, avatarFrameType = 0;
        std::optional<std::string> emblem;

        void Describe(Fields& f);
    };

    ProfileUpdateRequest(const std::string& name, int avatar, int avatarFrameType, const std::string& emblemId);
};

class PlayerPublicProfileRequest : public RequestBase<Ref<PlayerPublicProfileResponse>> {
public:
    // The ids of the networks that are not used are empty.
    PlayerPublicProfileRequest(const std::string& osprinId, const std::string& facebookId,
                               const std::string& appleSignInId, const std::string& googleUserId,
                               const std::string& corvaneAccountId);
    explicit PlayerPublicProfileRequest(const std::string& playerTag);
};

class DeletePlayerDataRequest : public RequestBase<std::string> {
public:
    DeletePlayerDataRequest();
};

}  // namespace game::server
