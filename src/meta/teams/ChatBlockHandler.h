// The players whom the player has blocked in the current team, and those who were reported today.
// The server keeps the first list with the user data. The second stays on this device.
#pragma once
#include "foundation/records/Teams.h"
#include "shared/Forward.h"

namespace game::teams {

class TeamManager;

class ChatBlockHandler : public Object {
public:
    ChatBlockHandler(Ref<TeamManager> manager, Ref<bases::UserDataBase> userData, Ref<contracts::IUserPrefs> userPrefs);
    void Dispose();

    bool IsBlocked(const std::string& playerTag) const;

    bool IsBlocked(const records::Member& member) const { return IsBlocked(member.playerTag); }

    void BlockMember(const records::Member& member);
    void UnBlockMember(const records::Member& member);
    bool IsReportAllowed(const std::string& tag);
    void SetReported(const std::string& tag);

private:
    struct BlockedUsers {
        std::string TeamId;
        std::vector<std::string> Users;

        void Describe(Fields& f) { f("TeamId", TeamId)("Users", Users); }
    };

    void OnUserData();
    void OnServerAnswer();
    void ReadBlockList();
    void ResetBlockList();
    void Save();

    Ref<TeamManager> m_manager;
    Ref<bases::UserDataBase> m_userData;
    Ref<contracts::IUserPrefs> m_userPrefs;
    BlockedUsers m_blockedUsers;
    bool m_isRead = false;
};

}  // namespace game::teams
