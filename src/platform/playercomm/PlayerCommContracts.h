// The contracts through which the landing screen, the repository of messages and their popups meet the message logic.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Routine.h"
#include "platform/osprin/PlayerComm.h"

namespace game::playercomm {

class IPlayerCommModel;
class MessageData;
using Message = osprin::PlayerComm::Message;

struct PlayerCommReward {
    std::string type;  // The name of a product.
    int64_t amount = 0;
};

using Rewards = std::vector<PlayerCommReward>;

class IPlayerCommMessageRepository {
public:
    virtual ~IPlayerCommMessageRepository() = default;
    // Returns the unread messages of all feeds, each with the name of its feed.
    virtual std::vector<std::pair<Ref<Message>, std::string>> FeedMessagesNames() = 0;
    virtual std::vector<Ref<Message>> DirectMessages() = 0;
    virtual Ref<osprin::PlayerComm> PlayerComm() = 0;
    virtual void MarkMessageAsRead(const Ref<Message>& message, Action<> onSuccess, Action<> onFail) = 0;
    virtual void ReportViewEvent(const Ref<Message>& message, Action<> onSuccess, Action<> onFail) = 0;
};

class IPlayerCommPopupBase {
public:
    virtual ~IPlayerCommPopupBase() = default;
    virtual bool IsOpen() const = 0;
};

class IPlayerCommPopup : public virtual IPlayerCommPopupBase {
public:
    virtual void SetupComm(const Ref<MessageData>& data, const Ref<IPlayerCommModel>& model, Action<> onComplete) = 0;
    virtual void Close() = 0;
};

class IPlayerCommErrorPopup : public virtual IPlayerCommPopupBase {
public:
    virtual void Setup(Action<> onSupport) = 0;
};

class IPlayerCommRewardPopup : public virtual IPlayerCommPopupBase {
public:
    virtual void Setup(const Rewards& rewards) = 0;
    virtual void Loading() = 0;
    virtual void Close() = 0;
};

class IPlayerCommModel {
public:
    virtual ~IPlayerCommModel() = default;
    virtual Ref<Component> Behaviour() = 0;  // Downloads end with it.
    virtual Ref<Entity> SceneObject() = 0;
    virtual Ref<osprin::Session> Session() = 0;
    virtual Ref<Sprite> GetRewardIcon(const std::string& type) = 0;
    virtual void UpdatePlayerState(Action<> flushComplete) = 0;
    virtual void ClaimReward() = 0;
    virtual Ref<IPlayerCommRewardPopup> CreateRewardPopup() = 0;
    virtual void AnimateReward(const Rewards& rewards, Action<> action) = 0;
    virtual Routine AnimateRewardSequence(Rewards rewards) = 0;
    virtual void StartSupport() = 0;
    virtual void SetUI(bool isEnabled) = 0;
    virtual Ref<IPlayerCommPopup> CreateMessagePopup(bool forced) = 0;  // Returns null if its bundle lacks the popup.
    virtual Ref<IPlayerCommErrorPopup> CreateErrorPopup() = 0;
    virtual void SetBadge(bool visible, bool notificationVisible) = 0;
    virtual bool HasAssets() = 0;
    virtual bool HasOsprinAndConnection() = 0;
};

}  // namespace game::playercomm
