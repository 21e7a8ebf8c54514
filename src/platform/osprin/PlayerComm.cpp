#include "platform/osprin/PlayerComm.h"

#include "engine/core/Game.h"
#include "platform/osprin/Script.h"
#include "platform/osprin/Session.h"

namespace game::osprin {
namespace {

using Comm = PlayerComm;

constexpr int MAX_FETCH_COUNT = 50;

Properties PropertiesOf(const Json& json) {
    Properties properties;
    for (auto& [name, value] : json["properties"].Members()) properties[name] = value.AsText();
    return properties;
}

template <class Kind> Ref<Kind> ElementWith(std::string Kind::* member, const Json& text) {
    auto element = New<Kind>();
    (*element).*member = text.AsText();
    return element;
}

Ref<Comm::ContentElement> ElementOfKind(const Json& json) {
    using enum Comm::ContentElementType;
    auto type = Custom;
    TryParseEnum(json["type"].AsText(), type);
    switch (type) {
        case Link: return New<Comm::LinkContentElement>();
        case Text: return ElementWith(&Comm::TextContentElement::Value, json["value"]);
        case Asset: return ElementWith(&Comm::AssetContentElement::CdnUrl, json["cdnUrl"]);
        case Survey: return ElementWith(&Comm::SurveyContentElement::Url, json["url"]);
        case Reward: {
            auto reward = ElementWith(&Comm::RewardContentElement::ProductName, json["productName"]);
            reward->ProductQuantity = json["productQuantity"].AsInt(1);
            return reward;
        }
        default: return New<Comm::CustomContentElement>();
    }
}

void ReadMarks(const Ref<Comm::Message>& message, const Json& json) {
    if (auto inFeed = message.As<Comm::FeedMessage>()) inFeed->IsFeedIndexRead = json["read"].AsBool();
    if (auto direct = message.As<Comm::DirectMessage>()) direct->MarkedAsRead = json["read"].AsBool();
    for (auto& reward : message->GetRewardContentElements()) {
        reward->IsClaimed = json["claimed"].AsBool();
        reward->IsClaimable = !reward->IsClaimed && json["claimable"].AsBool(/*otherwise=*/true);
    }
}

template <class Kind> std::vector<Ref<Kind>> ReadMessages(const Json& list) {
    std::vector<Ref<Kind>> messages;
    for (auto& json : list.Items()) {
        auto& message = messages.emplace_back(New<Kind>());
        message->Id = json["id"].AsText();
        message->Name = json["name"].AsText();
        message->Properties = PropertiesOf(json);
        for (auto& part : json["elements"].Items()) {
            auto& element = message->ContentElements.emplace_back(ElementOfKind(part));
            element->Name = part["name"].AsText();
            element->Properties = PropertiesOf(part);
        }
        ReadMarks(message, json);
    }
    return messages;
}

bool IsKnownKind(const Ref<Comm::Message>& message) {
    return message.As<Comm::FeedMessage>() || message.As<Comm::DirectMessage>();
}

Json EventReport(const char* event, const std::string& elementName = "") {
    Json report;
    report.Set("event", event);
    report.Set("element", elementName);
    return report;
}

}  // namespace

void PlayerComm::CheckUsable() const {
    ThrowIfDisposed();
    if (!m_session->GetCurrentPlayer()) throw Error("The session has no valid player id.");
}

void PlayerComm::Request(const std::string& action, Json request, Action<const Json&> onAnswer, ErrorCallback onError) {
    CheckUsable();
    Require(onError, "onError");
    auto path = "messages/" + action;
    if (!m_session->IsAlive()) return OsprinSDK::Later([=] { onError(ErrorCode::ErrorOther, SESSION_DISPOSED); });
    if (auto code = Script::Current().Begin<ErrorCode>(path); code != ErrorCode::None)
        return OsprinSDK::Later([=] { onError(code, "The test chose this failure."); });
    Run([=, sending = m_session->Post(path, std::move(request))](Async) -> Task<> {
        if (auto reply = co_await sending)
            onAnswer(reply.body);
        else
            onError(reply.IsNetworkFailure() ? ErrorCode::ErrorNetwork : ErrorCode::ErrorOther, reply.problem);
    }).Forget();
}

void PlayerComm::ActOn(const Ref<Message>& message, const std::string& action, Json request, SuccessCallback onSuccess,
                       ErrorCallback onError) {
    CheckUsable();
    Require(onSuccess, "onSuccess");
    Require(onError, "onError");
    if (!IsKnownKind(message))
        return OsprinSDK::Later([=] { onError(ErrorCode::ErrorInvalidParameters, "Invalid message object"); });
    request.Set("id", message->Id);
    auto takeMarks = [=](const Json& marks) {
        ReadMarks(message, marks);
        onSuccess();
    };
    Request(action, std::move(request), takeMarks, onError);
}

void PlayerComm::FetchAvailableFeeds(FetchAvailableFeedsSuccessCallback onSuccess, ErrorCallback onError) {
    Require(onSuccess, "onSuccess");
    auto takeFeeds = [=](const Json& answer) {
        std::vector<FeedInfo> feeds;
        for (auto& feed : answer["feeds"].Items())
            feeds.push_back({std::string(feed["name"].AsText()), PropertiesOf(feed)});
        onSuccess(feeds);
    };
    Request("feeds", {}, takeFeeds, onError);
}

void PlayerComm::Sync(SuccessCallback onSuccess, ErrorCallback onError) {
    Require(onSuccess, "onSuccess");
    Json request;
    request.Set("feeds", WriteJson(FeedNames));
    request.Set("limit", MAX_FETCH_COUNT);
    auto takeMessages = [=, self = Ref<PlayerComm>(this)](const Json& answer) {
        self->m_feeds.clear();
        for (auto& [name, messages] : answer["feeds"].Members())
            self->m_feeds[name] = ReadMessages<FeedMessage>(messages);
        self->m_directMessages = ReadMessages<DirectMessage>(answer["direct"]);
        onSuccess();
    };
    Request("sync", request, takeMessages, onError);
}

void PlayerComm::Sync(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError) {
    ActOn(message, "get", {}, onSuccess, onError);
}

std::vector<Ref<Comm::FeedMessage>> PlayerComm::GetFeedMessages(const std::string& feedName) const {
    ThrowIfDisposed();
    auto feed = m_feeds.find(feedName);
    return feed == m_feeds.end() ? std::vector<Ref<FeedMessage>>() : feed->second;
}

std::vector<Ref<Comm::DirectMessage>> PlayerComm::GetDirectMessages() const {
    ThrowIfDisposed();
    return m_directMessages;
}

void PlayerComm::MarkMessageAsRead(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError) {
    ActOn(message, "read", {}, onSuccess, onError);
}

void PlayerComm::ClaimMessageReward(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError) {
    ActOn(message, "claim", {}, onSuccess, onError);
}

void PlayerComm::ReportViewEvent(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError) {
    ActOn(message, "report", EventReport("view"), onSuccess, onError);
}

void PlayerComm::ReportClickEvent(const Ref<Message>& message, const std::string& elementName,
                                  SuccessCallback onSuccess, ErrorCallback onError) {
    ActOn(message, "report", EventReport("click", elementName), onSuccess, onError);
}

void PlayerComm::ReportSurveyOpenedEvent(const Ref<Message>& message, const std::string& elementName,
                                         SuccessCallback onSuccess, ErrorCallback onError) {
    if (!IsKnownKind(message)) throw ArgumentError("message");
    if (std::ranges::none_of(message->GetSurveyContentElements(), [&](auto& it) { return it->Name == elementName; }))
        throw ArgumentError("elementName");
    if (!onSuccess) onSuccess = [] {};
    if (!onError) onError = [](ErrorCode, const std::string&) {};
    ActOn(message, "report", EventReport("surveyOpened", elementName), onSuccess, onError);
}

}  // namespace game::osprin
