/*
 * Team records hold what the server sends, and the methods here answer questions about it mostly
 * by walking the member list. First is the search shared by FindLeader and FindMember, while
 * LocalPlayer goes by index instead. A life request is filled from a chat message by Set, and
 * AddDonate then adds the donations. Lookups give null or nullopt when nobody fits, so callers
 * must check before use.
 */
#include "foundation/records/Teams.h"

#include "engine/core/Game.h"
#include "foundation/records/ChatMessages.h"
#include "framework/data/StringUtils.h"

namespace game::records {

void Member::Describe(Fields& f) {
    f("playerTag", playerTag)("name", name)("playerLevel", playerLevel)("joined", joined)("sagaLevel", sagaLevel);
    f("avatar", avatar)("livesSent", livesSent)("role", role)("nimbraPeakScore", nimbraPeakScore)("spExpiry", spExpiry);
    f("avatarFrameType", avatarFrameType)("rankId", rankId)("badge", badge)("medals", medals);
    f("nimbraPeakData", nimbraPeakData);
}

// An override of 0 is used as the score; only an absent one falls back to sagaLevel.
Player Member::Convert2Player(std::optional<int> scoreOverride) const {
    return {.name = name,
            .score = scoreOverride.value_or(sagaLevel),
            .avatar = avatar,
            .tag = playerTag,
            .playerLevel = playerLevel,
            .spExpiry = spExpiry,
            .medals = medals,
            .nimbraPeakData = nimbraPeakData,
            .avatarFrameType = avatarFrameType,
            .rankId = rankId,
            .badge = badge};
}

// Tuples compare from left to right, so a later value matters only on a tie: (5, 10, 0) comes
// before (0, 900, 40). Equal members give false both ways, as a sort requires.
bool Member::TeamMemberComparer(const Ref<Member>& a, const Ref<Member>& b) {
    auto rank = [](const Member& m) { return std::tie(m.nimbraPeakScore, m.sagaLevel, m.livesSent); };
    return rank(*a) > rank(*b);
}

void LifeRequest::Describe(Fields& f) {
    f("nick", nick)("avatar", avatar)("badge", badge)("requestId", requestId)("playerTag", playerTag);
    f("created", created)("senderTags", senderTags);
}

void LifeRequest::Set(const LifeRequestMessage& message) {
    nick = message.Nick;
    avatar = message.Avatar;
    badge = message.Emblem;
    requestId = message.RequestId;
    playerTag = message.Tag;
    created = message.Created;
    // The list starts empty again, so donations must be added after Set, or they are lost.
    senderTags.clear();
}

// A second donation with the same tag changes nothing.
void LifeRequest::AddDonate(const LifeDonateMessage& donation) {
    if (!HasHelped(donation.Tag)) senderTags.push_back(donation.Tag);
}

bool LifeRequest::HasHelped(const std::string& tag) const {
    return std::find(senderTags.begin(), senderTags.end(), tag) != senderTags.end();
}

void Team::Describe(Fields& f) {
    f("teamId", teamId)("tag", tag)("name", name)("type", type)("emblem", emblem)("description", description);
    f("country", country)("requiredPlayerLevel", requiredPlayerLevel)("playerIndex", playerIndex)("members", members);
    f("lastLivesRequestTime", lastLivesRequestTime)("chatToken", chatToken)("teamRequests", teamRequests);
    f("livesRequests", livesRequests)("playerTeamRequest", playerTeamRequest);
}

void Team::Validate() {
    name = data::StringUtils::ValidateString(name);
    description = data::StringUtils::ValidateString(description);
}

// Gives the first match in list order. Entries are dereferenced unchecked, so the list must hold
// no null.
template <class F> static Ref<Member> First(const std::vector<Ref<Member>>& members, F&& is) {
    auto at = std::find_if(members.begin(), members.end(), [&](auto& member) { return is(*member); });
    return at == members.end() ? nullptr : *at;
}

Ref<Member> Team::FindLeader() const {
    return First(members, [](auto& member) { return member.role == Role::leader; });
}

Ref<Member> Team::FindMember(const std::string& playerTag) const {
    return First(members, [&](auto& member) { return member.playerTag == playerTag; });
}

Ref<Member> Team::LocalPlayer() const {
    auto index = static_cast<std::size_t>(playerIndex);  // A negative index becomes larger than any.
    return index < members.size() ? members[index] : nullptr;
}

bool Team::LocalPlayerIsLeader() const {
    // This is null when the player is not in the team, which counts as not leading it.
    auto player = LocalPlayer();
    return player && player->role == Role::leader;
}

int Team::GetWeeklyHelpsSum() const {
    int sum = 0;
    for (auto& member : members) sum += member->livesSent;
    return sum;
}

// nullopt can mean either an unknown tag or a member without peak data.
std::optional<NimbraPeakPlayerData> Team::GetMemberNimbraPeakData(const std::string& playerTag) const {
    auto member = FindMember(playerTag);
    return member ? member->nimbraPeakData : std::nullopt;
}

}  // namespace game::records
