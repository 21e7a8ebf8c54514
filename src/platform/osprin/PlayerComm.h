// PlayerComm fetches the messages that the platform has for the player, and reports what the player did with them.
#pragma once
#include "engine/core/Enum.h"
#include "platform/osprin/OsprinSDK.h"

namespace game::osprin {

class PlayerComm : public OsprinService {
public:
    ENUM_MEMBER(ErrorCode, None, ErrorNetwork, ErrorInvalidParameters, ErrorOther)
    ENUM_MEMBER(MessageStatusUpdateMode, ReadUpToFeedIndex, ReadSingleMessage)
    ENUM_MEMBER(ContentElementType, Link, Text, Reward, Asset, Survey, Custom)

    struct ContentElement : Object {
        std::string Name;
        osprin::Properties Properties;
    };

    struct LinkContentElement : ContentElement {};

    struct CustomContentElement : ContentElement {};

    struct TextContentElement : ContentElement {
        std::string Value;
    };

    struct AssetContentElement : ContentElement {
        std::string CdnUrl;
    };

    struct SurveyContentElement : ContentElement {
        std::string Url;
    };

    struct RewardContentElement : ContentElement {
        std::string ProductName;
        int64_t ProductQuantity = 1;
        bool IsClaimed = false;
        bool IsClaimable = true;  // The reward of a survey is not, until the survey was answered.
    };

    struct Message : Object {
        std::string Name, Id;
        std::vector<Ref<ContentElement>> ContentElements;
        osprin::Properties Properties;

        template <class Kind> std::vector<Ref<Kind>> Elements() const {
            std::vector<Ref<Kind>> found;
            for (auto& element : ContentElements)
                if (auto ofKind = element.As<Kind>()) found.push_back(ofKind);
            return found;
        }

        auto GetTextContentElements() const { return Elements<TextContentElement>(); }

        auto GetAssetContentElements() const { return Elements<AssetContentElement>(); }

        auto GetCustomContentElements() const { return Elements<CustomContentElement>(); }

        auto GetLinkContentElements() const { return Elements<LinkContentElement>(); }

        auto GetRewardContentElements() const { return Elements<RewardContentElement>(); }

        auto GetSurveyContentElements() const { return Elements<SurveyContentElement>(); }
    };

    struct FeedMessage : Message {
        bool IsFeedIndexRead = false;
    };

    struct DirectMessage : Message {
        bool MarkedAsRead = false;
    };

    struct FeedInfo {
        std::string Name;
        osprin::Properties Properties;
    };

    using FetchAvailableFeedsSuccessCallback = Action<const std::vector<FeedInfo>&>;
    using SuccessCallback = Action<>;
    using ErrorCallback = Action<ErrorCode, const std::string&>;

    using OsprinService::OsprinService;

    void FetchAvailableFeeds(FetchAvailableFeedsSuccessCallback onSuccess, ErrorCallback onError);
    void Sync(SuccessCallback onSuccess, ErrorCallback onError);
    void Sync(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError);  // Updates it in place.
    std::vector<Ref<FeedMessage>> GetFeedMessages(const std::string& feedName) const;
    std::vector<Ref<DirectMessage>> GetDirectMessages() const;

    void MarkMessageAsRead(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError);
    void ClaimMessageReward(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError);
    void ReportViewEvent(const Ref<Message>& message, SuccessCallback onSuccess, ErrorCallback onError);
    void ReportClickEvent(const Ref<Message>& message, const std::string& elementName, SuccessCallback onSuccess,
                          ErrorCallback onError);
    void ReportSurveyOpenedEvent(const Ref<Message>& message, const std::string& elementName, SuccessCallback onSuccess,
                                 ErrorCallback onError);

    std::vector<std::string> FeedNames;  // The feeds that Sync covers.

private:
    void CheckUsable() const;
    void Request(const std::string& action, Json request, Action<const Json&> onAnswer, ErrorCallback onError);
    void ActOn(const Ref<Message>& message, const std::string& action, Json request, SuccessCallback onSuccess,
               ErrorCallback onError);

    std::map<std::string, std::vector<Ref<FeedMessage>>> m_feeds;
    std::vector<Ref<DirectMessage>> m_directMessages;
};

}  // namespace game::osprin
