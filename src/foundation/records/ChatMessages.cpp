/*
 * Turns the server's single message form into the separate types that the game works with, and
 * gives them a readable text. CompositeMessage::Describe names the fields of the wire form, and
 * Convert picks a type by Type and copies over the fields which that type needs. A ChatMessageList
 * reads each of its elements as a CompositeMessage and calls Convert again, so a list may contain
 * another list. A new kind of chat message needs a case in Convert and a constructor from
 * CompositeMessage.
 */
#include "foundation/records/ChatMessages.h"

#include <fmt/format.h>

#include "engine/core/Game.h"

namespace game::records {

void CompositeMessage::Describe(Fields& f) {
    // The namespace is needed because the string member Message hides the base class of that name.
    records::Message::Describe(f);
    f("tag", Tag)("nick", Nick)("avatar", Avatar)("badge", Emblem)("message", Message)("messages", Messages);
    f("status", ChatStatus)("livesRequestId", RequestId)("created", Created)("controlType", ControlType);
    f("endTime", EndTime)("users", Users);
}

// The result holds copies of the fields, so it does not depend on this object afterwards.
Ref<Message> CompositeMessage::Convert() const {
    switch (Type) {
        case MessageType::ChatMessage: return New<ChatMessage>(*this);
        case MessageType::ChatStatusMessage: return New<ChatStatusMessage>(*this);
        case MessageType::ChatUserList: return New<ChatUserList>(*this);
        case MessageType::ListMessages: return New<ChatMessageList>(*this);
        case MessageType::ChatControlMessage: return New<ChatControlMessage>(*this);
        case MessageType::LivesRequested: return New<LifeRequestMessage>(*this);
        case MessageType::LivesDonated: return New<LifeDonateMessage>(*this);
        case MessageType::Unknown: throw Error("Invalid message type: Unknown");
        // An answer to a request has fields of its own, which CompositeMessage does not carry, so
        // it cannot be built from here.
        case MessageType::RequestStatus: throw Error("Invalid message type to convert: RequestStatus");
    }
    // The switch has no default, so a number outside the listed types ends here instead of running
    // off the end of the function.
    throw ArgumentError("there is no message type " + ToString(Type));
}

UserDataMessage::UserDataMessage(const CompositeMessage& from)
    : Message(from), Tag(from.Tag), Nick(from.Nick), Avatar(from.Avatar), Emblem(from.Emblem) {}

// Message(from.Message) fills the string member, not the base class; the base is filled through
// UserDataMessage.
ChatMessage::ChatMessage(const CompositeMessage& from) : UserDataMessage(from), Message(from.Message) {}

ChatStatusMessage::ChatStatusMessage(const CompositeMessage& from) : UserDataMessage(from), Status(from.ChatStatus) {}

// LifeDonateMessage inherits this constructor, so a field added here is filled for gifts as well
// as for requests.
LifeRequestMessage::LifeRequestMessage(const CompositeMessage& from)
    : UserDataMessage(from), RequestId(from.RequestId), Created(from.Created) {}

ChatUserList::ChatUserList(const CompositeMessage& from) : Message(from), Users(from.Users) {}

ChatControlMessage::ChatControlMessage(const CompositeMessage& from)
    : Message(from), ControlType(from.ControlType), EndTime(from.EndTime) {}

ChatMessageList::ChatMessageList(const CompositeMessage& from) : Message(from) {
    for (auto& json : from.Messages) {
        // The try stands inside the loop so that one bad element costs only itself. An element of
        // type Unknown reads well but throws in Convert, and is left out in the same way.
        try {
            CompositeMessage message;
            ReadJson(json, message);
            Messages.push_back(message.Convert());
        } catch (...) { LogWarning("A chat message is left out. " + game::Describe(std::current_exception())); }
    }
}

static std::string TextOf(const UserDataMessage& m, const std::string& content) {
    // Two colons set the content apart from the sender: id 7, tag "ab", nick "Jo", avatar 3 and
    // content "hi" give "7:ab:Jo:3::hi".
    return fmt::format("{}:{}:{}:{}::{}", m.Id, m.Tag, m.Nick, m.Avatar, content);
}

std::string ChatMessage::Text() const { return TextOf(*this, Message); }

std::string ChatStatusMessage::Text() const { return TextOf(*this, ToString(Status)); }

std::string ChatMessageList::Text() const {
    std::string text = fmt::format("ChatMessageList ({}): ", Messages.size());
    // The texts follow each other without a separator. Kinds that do not override Text, such as
    // ChatUserList, add the name of their type.
    for (auto& message : Messages) text += message->Text();
    return text;
}

}  // namespace game::records
