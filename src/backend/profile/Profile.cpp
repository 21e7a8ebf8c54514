#include "backend/profile/Profile.h"

#include <span>

#include "backend/core/Shipped.h"
#include "backend/events/Rivals.h"
#include "backend/moderation/Moderation.h"
#include "backend/teams/Teams.h"
#include "engine/core/Text.h"
#include "foundation/records/Rewards.h"

namespace game::backend {
namespace {

constexpr int LONGEST_NAME = 24, LAST_AVATAR = 9999, INVALID_NICKNAME = 500;
constexpr std::size_t LONGEST_EMBLEM = 128;  // In bytes.
constexpr const char* MEDAL_NAMES[] = {"gold", "silver", "bronze"};
constexpr const char* DISTINCTIONS = "distinctions";

struct Characters {
    char32_t first, last;
};

// They break a line, turn the direction of the text, or look like nothing.
constexpr Characters REFUSED[] = {
    {0, 0x1F},          {0x7F, 0x9F},       {0xAD, 0xAD},       {0x34F, 0x34F},     {0x61C, 0x61C},
    {0x115F, 0x1160},   {0x17B4, 0x17B5},   {0x180B, 0x180F},   {0x200B, 0x200B},   {0x200E, 0x200F},
    {0x2028, 0x202E},   {0x2060, 0x206F},   {0x2800, 0x2800},   {0x3164, 0x3164},   {0xFEFF, 0xFEFF},
    {0xFFA0, 0xFFA0},   {0xFFF0, 0xFFFD},   {0x1BCA0, 0x1BCA3}, {0x1D159, 0x1D159}, {0x1D173, 0x1D17A},
    {0xE0000, 0xE001F}, {0xE0080, 0xE00FF}, {0xE01F0, 0xE0FFF},
};
constexpr Characters SPACES[] = {
    {0x20, 0x20},     {0xA0, 0xA0},     {0x1680, 0x1680}, {0x2000, 0x200A},
    {0x202F, 0x202F}, {0x205F, 0x205F}, {0x3000, 0x3000},
};
// They only join or change the letters and emoji beside them, so a word stays the same with them.
constexpr Characters MARKS[] = {
    {0x300, 0x36F}, {0x200C, 0x200D}, {0xFE00, 0xFE0F}, {0xE0020, 0xE007F}, {0xE0100, 0xE01EF}};

bool Have(std::span<const Characters> list, char32_t c) {
    return std::ranges::any_of(list, [=](auto& each) { return each.first <= c && c <= each.last; });
}

struct Length {
    int all = 0, seen = 0;
};

// Returns nothing for broken UTF-8, and for characters that are refused.
std::optional<Length> LengthOf(std::string_view text) {
    Length length;
    for (std::size_t at = 0; at < text.size(); ++length.all) {
        char32_t c = NextCodePoint(text, at);
        if (Have(REFUSED, c)) return {};
        if (!Have(SPACES, c) && !Have(MARKS, c)) ++length.seen;
    }
    return length;
}

bool HasBlockedWord(Call& call, std::string_view text) {
    std::string words = " ";
    for (std::size_t at = 0; at < text.size();)
        if (auto start = at; !Have(MARKS, NextCodePoint(text, at))) words += text.substr(start, at - start);
    words = ToLower(words) + " ";
    std::ranges::replace_if(words, [](char c) { return c < 'a' || c > 'z'; }, ' ');
    return std::ranges::any_of(call.shipped.File("backend/BlockedWords")["words"].Items(), [&](auto& word) {
        return words.find(" " + std::string(word.AsText()) + " ") != std::string::npos;
    });
}

struct ProfileUpdate : Looks {
    std::string nickname;
    int avatar = 1;

    void Describe(Fields& f) {
        Looks::Describe(f);
        f("nickname", nickname)("avatar", avatar);
    }
};

Answer Update(Call& call) {
    auto update = call.BodyAs<ProfileUpdate>();
    if (!IsAvatar(update.avatar) || update.emblem.value_or("").size() > LONGEST_EMBLEM)
        throw Refusal(400, "There is no such avatar or emblem.");
    auto& me = call.Me();
    if (Standing::Of(me).ban) return PlayerState(call);  // That state holds the ban as its error.
    if (Standing::Of(me).IsKeptOut(call.now)) throw Refusal(403, "The player is suspended.");
    if (update.nickname != me.nickname && !IsFitName(call, update.nickname)) {
        Json state = PlayerState(call);
        auto& error = state.Set("error", {});
        error.Set("code", INVALID_NICKNAME);
        error.Set("message", "The name cannot be used.");
        return state;
    }
    me.nickname = update.nickname;
    me.avatar = update.avatar;
    me.Write<Looks>("looks", update);
    return PlayerState(call);
}

// A player who is not found has an empty tag.
Answer GetPublicProfile(Call& call) {
    bool byTag = call.Query("idType") == "GS_PLAYER_TAG";
    auto* player = byTag ? call.FindPlayerByTag(call.Query("id")) : call.FindPlayer(call.Query("osprinId"));
    Json profile = player ? PublicProfile(*player) : byTag ? MadeUpProfile(call, call.Query("id")) : Json();
    if (!profile && byTag) profile = RivalProfile(People(call), call.Query("id"));
    if (!profile) profile.Set("playerTag", "");
    return profile;
}

void GrantFirstAvatars(Call& call, Player& player) {
    for (auto& reward : call.Config<records::RewardConfigData>("RewardConfig").BadgeRewards)
        if (reward.UnlockRequirement <= 1) player.Give({"Avatar", std::to_string(reward.BadgeID), 1}, call.now);
}

Json CopyAvatars(Call& call, const std::string&) { return WriteJson(call.Me().unlockedAvatars); }

void RestoreAvatars(Call& call, const std::string&, const Json& copy) {
    std::vector<int> avatars;
    ReadJson(copy, avatars);
    for (int avatar : avatars)
        if (IsAvatar(avatar)) call.Me().Give({"Avatar", std::to_string(avatar), 1}, call.now);
}

}  // namespace

bool IsFitText(Call& call, std::string_view text, int mostCharacters) {
    auto length = LengthOf(text);
    return length && length->all <= mostCharacters && !HasBlockedWord(call, text);
}

bool IsFitName(Call& call, std::string_view name) {
    return IsFitText(call, name, LONGEST_NAME) && LengthOf(name)->seen >= 2 && Trim(name) == name &&
           name.find_first_of("<>{}") == name.npos;
}

Json PublicProfile(const Player& player) {
    auto looks = Looks::Of(player);
    Json profile;
    profile.Set("playerTag", player.tag);
    profile.Set("name", player.nickname);
    profile.Set("avatar", player.avatar);
    profile.Set("playerLevel", player.PlayerLevel());
    profile.Set("sagaLevel", player.SagaLevel());
    profile.Set("avatarFrameType", looks.avatarFrameType);
    profile.Set("badge", WriteJson(looks.emblem));
    if (Json medals = MedalsOf(player)) profile.Set("medals", std::move(medals));
    AddDistinctions(player, profile);
    return profile;
}

void Distinguish(Player& player, const std::string& name, Json value) {
    player.features[DISTINCTIONS].Set(name, std::move(value));
}

void AddDistinctions(const Player& player, Json& profile) {
    if (auto stored = player.features.find(DISTINCTIONS); stored != player.features.end())
        for (auto& [name, value] : stored->second.Members())
            if (value) profile.Set(name, value);
}

Json KnownMedals(const Json& counts) {
    Json medals;
    for (auto* name : MEDAL_NAMES)
        if (int count = CountIn(counts, name); count > 0) medals.Set(name, count);
    return medals;
}

Json MedalsOf(const Player& player) {
    auto stored = player.features.find("medals");
    return stored == player.features.end() ? Json() : KnownMedals(stored->second);
}

bool IsAvatar(int number) { return number >= 0 && number <= LAST_AVATAR; }

int HighestSagaLevel(Call& call) {
    return static_cast<int>(call.shipped.File("LevelPack/LevelList")["levelList"].Size()) + 1;
}

void AwardMedal(Player& player, int place) {
    if (place < 1 || place > std::ssize(MEDAL_NAMES)) return;
    auto& medals = player.features["medals"];
    medals.Set(MEDAL_NAMES[place - 1], CountIn(medals, MEDAL_NAMES[place - 1]) + 1);
}

void AddMadeUpMedals(Json& profile) {
    constexpr int LEVELS_PER_MEDAL = 40;
    int level = CountIn(profile, "sagaLevel"), kinds = static_cast<int>(std::ssize(MEDAL_NAMES));
    Json medals;
    // Each digit of the level in base 3 is one count, so that neighbours in a list differ.
    for (int kind = 0, digits = level; kind < kinds; ++kind, digits /= 3)
        if (int count = std::min(digits % 3, level / LEVELS_PER_MEDAL); count > 0) medals.Set(MEDAL_NAMES[kind], count);
    if (medals) profile.Set("medals", std::move(medals));
}

BACKEND_PATH(Post, "player/profile", Update);
BACKEND_PATH(Get, "player/profile/public", GetPublicProfile);
BACKEND_NEW_PLAYER(200, GrantFirstAvatars);
BACKEND_REGISTER(Kept, "avatars", &CopyAvatars, &RestoreAvatars);

}  // namespace game::backend
