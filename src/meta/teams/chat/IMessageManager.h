// The client of the team chat, as its screens see it. Times are milliseconds since 1970.
#pragma once
#include <set>

#include "engine/core/Task.h"
#include "foundation/records/ChatMessages.h"

namespace game::teams {

class MembersOnline {
public:
    int Count() const { return static_cast<int>(m_onlineUsers.size()); }

    const std::set<std::string>& MemberTags() const { return m_onlineUsers; }

    void Reset() { m_onlineUsers.clear(); }

    void OnNewMessage(const Ref<records::Message>& message);

private:
    std::set<std::string> m_onlineUsers;
};

class IMessageManager {
public:
    virtual ~IMessageManager() = default;

    virtual bool IsConnectionOpen() = 0;
    virtual bool HasUnreadMessages() = 0;
    virtual bool MoreHistoryAvailable() = 0;
    virtual bool IsChatBanned() = 0;
    virtual void SetChatBanned(bool banned) = 0;  // A ban that is set here lasts an hour.
    virtual const teams::MembersOnline& MembersOnline() = 0;
    virtual const std::vector<Ref<records::Message>>& Messages() = 0;  // They are ordered by id.
    virtual int64_t GetChatBanExpiryTime() = 0;                        // Returns 0 if there is none.
    virtual int64_t GetMaintenanceEndTime() = 0;                       // Returns 0 if there is none.
    virtual int64_t FindEarliestChatMessageId() = 0;                   // Returns the largest value if there is none.
    virtual void UpdateLastChatMessageReadTimestamp() = 0;

    // It ends when the request is sent. The page arrives later, as a new message.
    virtual Task<> RequestMessages(int64_t fromId, int64_t toId) = 0;
    virtual Task<bool> CheckConnectionAsync() = 0;  // Connects if necessary, and returns whether the chat is open.
    virtual Task<records::Status> SendChatMessage(std::string message) = 0;
    virtual Task<records::Status> ReportChatMessage(Ref<records::ChatMessage> chatMessage) = 0;
};

}  // namespace game::teams
