#include "server/state/PlayerStateResponse.h"

#include "engine/core/Game.h"
#include "engine/net/UrlText.h"
#include "server/state/ProfileRequests.h"

namespace {

struct Borrowed {  // Refers to a member inside the document, without copying it.
    const game::Json* json = nullptr;
};

}  // namespace

template <> struct game::FieldTypeOf<Borrowed> {
    static constexpr FieldType value = {[](Fields&, const Json& j, void* p) { static_cast<Borrowed*>(p)->json = &j; },
                                        [](Fields&, Json& j, const void*) { j.MakeArray(); },
                                        &detail::Assign<Borrowed>};
};

namespace game::server {
namespace {

struct RegisteredMember {
    const char* wireName;
    PlayerStateResponse::Registration::Read read;
    const char* file;
};

std::multimap<int, RegisteredMember>& MembersByPosition() {
    static std::multimap<int, RegisteredMember> members;
    return members;
}

}  // namespace

PlayerStateResponse::Registration::Registration(int position, const char* wireName, Read read,
                                                std::source_location place) {
    for (auto& [other, member] : MembersByPosition())
        if (std::string_view(member.wireName) == wireName)
            throw game::Error(std::string("The player's state has two members named ") + wireName + ": one in " +
                              member.file + ", and one in " + place.file_name());
    MembersByPosition().emplace(position, RegisteredMember{wireName, read, place.file_name()});
}

void PlayerStateResponse::Describe(Fields& f) {
    f("lastOperationId", Operation)("hasLostOperations", HasLostOperations)("profile", PlayerProfile)("inventory",
                                                                                                      Inventory);
    f("maxLivesOverride", OverrideMaxLives)("userData", UserData)("timedItems", TimedItems)("serverTime", serverTime);
    f("team", Team)("teamRequests", TeamRequests)("livesRequests", LivesRequests);
    f("joinTeamBanExpiryTime", JoinTeamBanExpiryTime)("error", Error)("backup", Backup);
    for (auto& [position, member] : MembersByPosition()) member.read(f, member.wireName, *this);
}

void PlayerStateResponse::ReadEventList(Fields& f, const char* wireName, ReadEvent read) {
    Borrowed list;
    f(wireName, list);
    if (!list.json) return;
    for (auto& record : list.json->Items()) {
        try {
            if (auto event = read(f, record)) m_events.push_back(std::move(event));
        } catch (const game::Error& problem) {
            LogError(std::string("An event in ") + wireName + " is skipped (id " + record["id"].Write() +
                     "): " + problem.what());
        }
    }
}

bool PlayerStateResponse::IsPlayerBanned() const {
    return Error && Error->code == static_cast<int>(OperationError::ErrorCode::PlayerBanned);
}

void PlayerProfileResponse::Describe(Fields& f) {
    f("Id", Id)("tag", Tag)("nickname", Nickname)("avatar", Emblem)("experience", Experience);
    f("socialBanExpiryTime", SocialBanExpiryTime)("unlockedAvatars", UnlockedAvatars)("UnlockedOrbs", UnlockedOrbs);
    f("PlayerMedals", PlayerMedals)("nimbraPeakData", PlayerNimbraPeakData)("expertModeData", PlayerExpertModeData);
}

void InventoryResponse::Describe(Fields& f) { f("items", Items)("timedItems", TimedItems)("itemBundles", Bundles); }

void OverrideMaxLivesResponse::Describe(Fields& f) {
    f("maxLives", Amount)("expiryTime", Expiry)("origin", Origin)("id", Id);
}

std::string OverrideMaxLivesResponse::ToString() const {
    return "amount: " + std::to_string(Amount) + ", Origin: " + EnumOf(Origin).Name(static_cast<int64_t>(Origin)) +
           ", Expiry: " + std::to_string(Expiry) + ", Id: " + Id;
}

void PlayerPublicProfileResponse::Describe(Fields& f) {
    f("playerTag", Tag)("name", Nickname)("avatar", Avatar)("playerLevel", PlayerLevel);
    f("sagaLevel", SagaLevelNumber)("medals", PlayerMedals);
}

void ProfileUpdateRequest::Data::Describe(Fields& f) {
    f("nickname", nickname)("avatar", avatar)("avatarFrameType", avatarFrameType)("emblem", emblem);
}

ProfileUpdateRequest::ProfileUpdateRequest(const std::string& name, int avatar, int avatarFrameType,
                                           const std::string& emblemId) {
    Type = HttpRequestType::POST;
    Url = "player/profile";
    PostData = ToJson(Data{name, avatar, avatarFrameType, emblemId.empty() ? std::nullopt : std::optional(emblemId)});
}

static std::string IdQuery(const std::string& idType, const std::string& id) {
    return "idType=" + idType + "&id=" + EscapeUrl(id);
}

PlayerPublicProfileRequest::PlayerPublicProfileRequest(const std::string& osprinId, const std::string& facebookId,
                                                       const std::string& appleSignInId,
                                                       const std::string& googleUserId,
                                                       const std::string& corvaneAccountId) {
    Url = "player/profile/public?";
    if (!appleSignInId.empty())
        Url += IdQuery("SIGNINWITHAPPLE_ID", appleSignInId);
    else if (!facebookId.empty())
        Url += IdQuery("FACEBOOK_ID", facebookId);
    else if (!googleUserId.empty() || !corvaneAccountId.empty())
        Url += IdQuery("id", osprinId);
    Url += "&osprinId=" + EscapeUrl(osprinId);
}

PlayerPublicProfileRequest::PlayerPublicProfileRequest(const std::string& playerTag) {
    Url = "player/profile/public?" + IdQuery("GS_PLAYER_TAG", playerTag);
}

DeletePlayerDataRequest::DeletePlayerDataRequest() {
    Type = HttpRequestType::DELETE;
    Url = "player/state";
}

}  // namespace game::server
