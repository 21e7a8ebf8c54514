// The rows of the chat that show a text, a change in the team or a maintenance notice.
#pragma once
#include "foundation/records/ChatMessages.h"
#include "foundation/records/Teams.h"
#include "meta/teams/chat/ChatWidgets.h"
#include "shared/Forward.h"
#include "shared/ui/controls/PlayerWidgets.h"

namespace game::teams {

class ChatMessageRow : public Component,
                       public IPlayerNick,
                       public IPlayerAvatar,
                       public ui::IPlayerLevel,
                       public contracts::IPlayerMedals,
                       public IPlayerChatMessage,
                       public IPlayerChatTime,
                       public ui::IDynamicUpdate {
public:
    void Describe(Fields& f) override;

    // The member may be null. With both actions, a tap on the row opens the member's menu.
    void Setup(const Ref<records::Member>& member, const Ref<records::ChatMessage>& message, Action<> reportAction = {},
               Action<> blockAction = {});
    void SetMessageContent(const std::string& text);
    void RefreshEmblem(const std::string& badgeId);
    void SetEmblemVisible(bool visible);

    std::string Nick() override { return m_message ? m_message->Nick : ""; }

    Ref<records::BadgeData> Avatar() override;

    std::optional<records::NimbraPeakPlayerData> NimbraPeakPlayerData() override;

    int Level() override { return m_member ? m_member->playerLevel : 0; }

    const records::PlayerMedalContainer& PlayerMedalContainer() override { return m_medals; }

    int64_t Id() override { return m_message ? m_message->Id : 0; }

    std::string Message() override { return m_text; }

    int64_t Timestamp() override { return m_message ? m_message->Timestamp : 0; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

private:
    void ShowGoldenName(const records::Member& member);
    void FitBubble();
    void OpenMenu();

    Ref<ui::CompositeStateSwitcher> m_goldenNameStateSwitcher;
    Ref<Entity> m_emblemContainer, m_bubble, m_medalsContainer;
    Ref<Image> m_emblemImage;
    Ref<RichText> m_nickLabel, m_textLabel;
    float m_mostTextWidth = 700, m_mostTextHeight = 1000;  // In design pixels. A longer text shrinks.

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IEventQuery> m_eventQuery;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<contracts::INimbraAlbumEmblemSpriteMapping> m_emblemSpriteMapping{Optional};
    Inject<contracts::INimbraAlbumDataProvider> m_nimbraAlbumDataProvider{Optional};

    Ref<records::Member> m_member;
    Ref<records::ChatMessage> m_message;
    std::string m_text;
    records::PlayerMedalContainer m_medals;
    Action<> m_reportAction, m_blockAction;
    Actions<> m_onContentUpdate;
};

class ChatMemberStatus : public Component, public IPlayerChatTime, public ui::IDynamicUpdate {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<records::ChatStatusMessage>& status);
    void ShowPlayerSafety();

    int64_t Timestamp() override { return m_status ? m_status->Timestamp : 0; }

    Actions<>& OnContentUpdate() override { return m_onContentUpdate; }

private:
    Ref<ui::LocalizedRichText> m_message;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Ref<records::ChatStatusMessage> m_status;
    Actions<> m_onContentUpdate;
};

class ChatMaintenanceMessage : public Component {
public:
    void Setup(int64_t endTime);
};

}  // namespace game::teams
