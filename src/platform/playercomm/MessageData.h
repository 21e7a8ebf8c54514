// MessageData is one message of the platform, read into what a popup shows.
#pragma once
#include "platform/playercomm/PlayerCommContracts.h"

namespace game::playercomm {

class PlayerCommControllerLogic;

class MessageData : public Object {
public:
    MessageData(const Ref<Message>& source, std::string feed, const Ref<PlayerCommControllerLogic>& logic);
    void Dispose();

    // Returns the text of the custom element of that name in the language, else in English, else "".
    static std::string GetText(const Message& message, const std::string& key, const std::string& language);
    std::string GetLocalizedTitle(const std::string& language) const;
    std::string GetLocalizedBody(const std::string& language) const;

    bool HasRewards() const { return rewards.has_value(); }

    bool HasLink() const { return !url.empty(); }

    bool HasSurvey() const { return static_cast<bool>(Survey()); }

    Ref<osprin::PlayerComm::SurveyContentElement> Survey() const;
    Ref<PlayerCommControllerLogic> Logic() const;
    bool IsValid() const;  // A message with rewards needs at least one that can still be claimed.

    // Downloads the image. After a failure the message simply has none.
    Routine GetTextureSequence();

    Ref<Message> message;
    std::string feedType;  // The name of its feed, or "DirectMessage".
    std::string titleText, bodyText;
    bool isForced = false;      // It opens by itself on the landing screen.
    std::string contentConfig;  // The name of a popup configuration.
    std::string assetCdnUri, url, backUpUrl, urlButtonLabel;
    std::optional<Rewards> rewards;  // The first three that are not claimed yet.
    Ref<Sprite> assetImage;
    RoutineHandle imageLoadingRoutine;

private:
    void ReadRewards();

    Weak<PlayerCommControllerLogic> m_logic;
};

}  // namespace game::playercomm
