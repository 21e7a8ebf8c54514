// What other players see of a player, and which typed texts are fit for them to see.
#pragma once
#include "backend/core/Feature.h"

namespace game::backend {

struct Looks {  // The name and the avatar are members of Player.
    int avatarFrameType = 0;
    std::optional<std::string> emblem;

    void Describe(Fields& f) { f("avatarFrameType", avatarFrameType)("emblem", emblem); }

    static Looks Of(const Player& player) { return player.Read<Looks>("looks"); }
};

constexpr int MOST_PROFILE_BYTES = 4000;  // Honest ones stay far below. Others are not shown a longer one.

// Has "playerTag", "name", "avatar", "playerLevel", "sagaLevel", "avatarFrameType", "badge" and perhaps "medals".
Json PublicProfile(const Player& player);

// Adds a member such as "crown" to what others see of the player. It is sent in leaderboards,
// top lists and teams, and it is in the player's own profile. Null takes it away.
void Distinguish(Player& player, const std::string& name, Json value);
void AddDistinctions(const Player& player, Json& profile);

Json KnownMedals(const Json& counts);  // Others see the medals, so no other name may get in.
Json MedalsOf(const Player& player);   // Returns the counts by name, or null if the player has none.
bool IsAvatar(int number);
// What the player reaches by winning the last level. Nobody honest is further on.
int HighestSagaLevel(Call& call);
void AwardMedal(Player& player, int place);  // Only the first three places of an event win one.
void AddMadeUpMedals(Json& profile);         // They follow from the level, so a made-up player always has the same.

// A fit text is valid UTF-8 of at most so many characters, without control characters and blocked words.
bool IsFitText(Call& call, std::string_view text, int mostCharacters);
// A name also has at least two characters that can be seen, no spaces at its ends, and no brackets that could be read
// as markup.
bool IsFitName(Call& call, std::string_view name);

}  // namespace game::backend
