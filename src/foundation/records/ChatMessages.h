// Messages of the team chat. The server sends all kinds in one form, CompositeMessage; the game works with the others.
//   auto message = FromJson<CompositeMessage>(text).Convert();   if (auto chat = message.As<ChatMessage>()) ...
// An answer to a request is read as a RequestStatus instead. Times are milliseconds since 1970, UTC.
#pragma once
#include "engine/core/Fields.h"

namespace game::records {

struct CompositeMessage;

struct Message {
    ENUM_MEMBER(MessageType, Unknown, ChatMessage, ChatStatusMessage, ChatUserList, ListMessages, ChatControlMessage,
                RequestStatus, LivesRequested, LivesDonated)
    int64_t Id = 0;
    MessageType Type = MessageType::Unknown;
    int64_t Timestamp = 0;
    bool Read = false;  // The player has read it on this device.
    virtual ~Message() = default;

    void Describe(Fields& f) { f("id", Id)("type", Type)("time", Timestamp); }

    virtual std::string Text() const { return ToString(Type); }  // This text is for people.
};

ENUM(Status, Unknown, Timeout, Ok, GeneralError, UnknownType, Filtered)

struct RequestStatus : Message {
    int64_t RequestId = 0;
    records::Status Status = records::Status::Unknown;

    void Describe(Fields& f) {
        Message::Describe(f);
        f("requestId", RequestId)("status", Status);
    }
};

struct UserDataMessage : Message {
    explicit UserDataMessage(const CompositeMessage& from);
    std::string Tag, Nick;  // They name the sender.
    int Avatar = 0;
    std::string Emblem;
    int GoldMedals = 0, SilverMedals = 0, BronzeMedals = 0;  // The server does not send them.
};

struct ChatMessage : UserDataMessage {
    explicit ChatMessage(const CompositeMessage& from);
    std::string Text() const override;
    std::string Message;
};

struct ChatStatusMessage : UserDataMessage {
    ENUM_MEMBER(ChatStatus, Join, Leave, JoinTeam, LeaveTeam, Promote, Banned)
    explicit ChatStatusMessage(const CompositeMessage& from);
    std::string Text() const override;
    ChatStatus Status;
};

struct LifeRequestMessage : UserDataMessage {
    explicit LifeRequestMessage(const CompositeMessage& from);
    std::string RequestId;
    int64_t Created;
};

struct LifeDonateMessage : LifeRequestMessage {  // The sender gave a life for that request.
    using LifeRequestMessage::LifeRequestMessage;
};

struct ChatMessageList : Message {
    explicit ChatMessageList(const CompositeMessage& from);  // Logs and leaves out what cannot be read.
    std::string Text() const override;
    std::vector<Ref<Message>> Messages;
};

struct ChatUserList : Message {
    struct User {
        std::string Tag;
        int Avatar = 0;

        void Describe(Fields& f) { f("Tag", Tag)("Avatar", Avatar); }
    };

    explicit ChatUserList(const CompositeMessage& from);
    std::vector<User> Users;
};

struct ChatControlMessage : Message {
    ENUM_MEMBER(ChatControlType, Unknown, Maintenance)
    explicit ChatControlMessage(const CompositeMessage& from);
    ChatControlType ControlType;
    int64_t EndTime;
};

struct CompositeMessage : Message {
    std::string Tag, Nick;
    int Avatar = 0;
    std::string Emblem, Message;
    std::vector<Json> Messages;  // Each is a CompositeMessage and is read by itself.
    ChatStatusMessage::ChatStatus ChatStatus = ChatStatusMessage::ChatStatus::Join;
    std::string RequestId;  // The id of a request for lives.
    int64_t Created = 0;
    ChatControlMessage::ChatControlType ControlType = ChatControlMessage::ChatControlType::Unknown;
    int64_t EndTime = 0;
    std::vector<ChatUserList::User> Users;
    void Describe(Fields& f);
    Ref<records::Message> Convert() const;  // Throws for a type that is not the chat's.
};

}  // namespace game::records
