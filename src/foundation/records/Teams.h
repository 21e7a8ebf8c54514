// The player's team as the game server sends it. Times are milliseconds since 1970, UTC.
#pragma once
#include "foundation/records/ITeam.h"
#include "foundation/records/Players.h"

namespace game::records {

struct LifeDonateMessage;
struct LifeRequestMessage;

ENUM(Role, leader, member)
ENUM(TeamType, open, request)  // To join a team of type "request", one must be accepted.
ENUM(TeamJoinRequestStatus, pending, accepted, rejected, cancelled)

struct Member : ITeamMember {
    std::string playerTag, name;
    int playerLevel = 0;
    int64_t joined = 0;
    int sagaLevel = 0;  // The highest one reached.
    int avatar = 0;
    int livesSent = 0;  // They went to team mates this week.
    records::Role role = records::Role::leader;
    int nimbraPeakScore = 0;
    int64_t spExpiry = 0;  // The end of the season pass.
    int avatarFrameType = 0, rankId = 0;
    std::string badge;
    std::map<std::string, int> medals;  // The keys are names.
    std::optional<NimbraPeakPlayerData> nimbraPeakData;
    void Describe(Fields& f);

    std::string PlayerTag() const override { return playerTag; }

    std::string Name() const override { return name; }

    void SetName(const std::string& newName) override { name = newName; }

    int Avatar() const override { return avatar; }

    void SetAvatar(int newAvatar) override { avatar = newAvatar; }

    Player Convert2Player(std::optional<int> scoreOverride = {}) const override;  // The default is the saga level.

    int RankId() const { return rankId; }

    int AvatarFrameType() const { return avatarFrameType; }

    bool IsPlayerInNimbraPeak() const { return nimbraPeakScore > 0; }

    bool HasGoldenName(int64_t trustedUtcTimeSeconds) const { return trustedUtcTimeSeconds < spExpiry / 1000; }

    // For std::stable_sort: the highest peak score first, then the highest level, then the most lives sent.
    static bool TeamMemberComparer(const Ref<Member>& a, const Ref<Member>& b);
};

struct PlayerTeamRequest {
    int64_t updated = 0;
    TeamJoinRequestStatus status = TeamJoinRequestStatus::pending;

    void Describe(Fields& f) { f("updated", updated)("status", status); }
};

struct TeamJoinRequest {
    std::string playerTag, name;
    int64_t created = 0;
    TeamJoinRequestStatus status = TeamJoinRequestStatus::pending;

    void Describe(Fields& f) { f("playerTag", playerTag)("name", name)("created", created)("status", status); }
};

struct LifeRequest {  // A member asks the others for lives.
    std::string nick;
    int avatar = 0;
    std::string badge, requestId, playerTag;
    int64_t created = 0;
    std::vector<std::string> senderTags;  // These members have given one.
    LifeRequest() = default;

    explicit LifeRequest(const LifeRequestMessage& message) { Set(message); }

    void Describe(Fields& f);
    void Set(const LifeRequestMessage& message);
    void AddDonate(const LifeDonateMessage& donation);  // Each member can give one life.
    bool HasHelped(const std::string& tag) const;
};

struct Team : ITeam {
    std::string teamId, tag, name;
    TeamType type = TeamType::open;
    int emblem = 0;
    std::string description, country;
    int requiredPlayerLevel = 0;
    int playerIndex = -1;  // The local player's place among the members. -1 means not in the team.
    std::vector<Ref<Member>> members;
    int64_t lastLivesRequestTime = 0;  // When the local player last asked.
    std::string chatToken;
    std::vector<Ref<TeamJoinRequest>> teamRequests;  // Only the leader receives them.
    std::vector<Ref<LifeRequest>> livesRequests;
    Ref<PlayerTeamRequest> playerTeamRequest;  // The local player's own request.
    void Describe(Fields& f);

    std::vector<Ref<ITeamMember>> Members() const override { return {members.begin(), members.end()}; }

    int PlayerIndex() const override { return playerIndex; }

    std::string TeamId() const override { return teamId; }

    Ref<ITeamMember> GetLocalPlayer() const override { return LocalPlayer(); }

    void Validate();  // Makes texts that others typed fit to be shown.
    Ref<Member> FindLeader() const;
    Ref<Member> LocalPlayer() const;
    bool LocalPlayerIsLeader() const;
    Ref<Member> FindMember(const std::string& playerTag) const;
    int GetWeeklyHelpsSum() const;
    std::optional<NimbraPeakPlayerData> GetMemberNimbraPeakData(const std::string& playerTag) const;
};

struct ReportMessageRequest {
    ENUM_MEMBER(ReportType, Unknown, Message, Nick)
    ENUM_MEMBER(Topic, Unknown, Harassment, Inappropriate, Spam)
    ReportType type = ReportType::Unknown;
    Topic topic = Topic::Unknown;
    std::string chatToken;
    int64_t messageId = 0;

    void Describe(Fields& f) { f("type", type)("topic", topic)("chatToken", chatToken)("messageId", messageId); }
};

}  // namespace game::records
