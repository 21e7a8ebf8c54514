#include "events/kinds/promotion/Promotion.h"

#include "engine/net/UrlText.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::promotion {

PromotionalEvent::PromotionalEvent() {
    eventType = records::EventType::Promotion;
    configuration = "Promotion";
}

void PromotionalEvent::Describe(Fields& f) {
    SinglePlayerTierEvent::Describe(f);
    f("promotionType", promotionType)("levelsToPass", levelsToPass)("claimUrl", claimUrl)("termsUrl", termsUrl);
    f("code", code)("rewardIsSharable", rewardIsSharable);
    f("codeLeaseExpiration", codeLeaseExpiration)("redeemExpiration", redeemExpiration);
}

void PromotionalEvent::Setup(const Ref<IEventManager>& manager) {
    SinglePlayerTierEvent::Setup(manager);
    SetupEndTime();
}

void PromotionalEvent::SetupEndTime() {
    if (score < levelsToPass && codeLeaseExpiration > 0)
        end = codeLeaseExpiration;
    else if (IsCompleted() && redeemExpiration > 0)
        end = redeemExpiration;
}

std::string PromotionalEvent::PromotionalLinkUrl() const {
    constexpr std::string_view PLACE = "%s";
    auto url = claimUrl, escaped = EscapeUrl(code);
    for (auto at = url.find(PLACE); at != std::string::npos; at = url.find(PLACE, at + escaped.size()))
        url.replace(at, PLACE.size(), escaped);
    return url;
}

std::optional<PromotionalEvent::Item> PromotionalEvent::GetAvatarReward(Func<bool, const Item&> isAvatar) const {
    for (auto& tier : Rewards())
        for (auto& item : tier.items)
            if (isAvatar(item)) return item;
    return {};
}

contracts::Parameters PromotionalEvent::GetProgressAnalyticsParameters(int lastRewardClaimed) const {
    return {{"score_count", std::to_string(score)},
            {"double_rewards", scoreDoubler ? "1" : "0"},
            {"reward_level", std::to_string(lastRewardClaimed + 1)},
            {"reward_level_amount", std::to_string(levelsToPass)}};
}

static std::string SeenKey(const PromotionalEvent& evt) {
    return evt.PlayerPrefsName() + "_" + evt.Id() + "_completed";
}

bool PromotionalEventManager::GetCompletedSeen(const PromotionalEvent& evt) {
    return m_userPrefs->GetBool(SeenKey(evt));
}

void PromotionalEventManager::SetCompletedSeen(const PromotionalEvent& evt) {
    m_userPrefs->SetBool(SeenKey(evt), true);
}

bool PromotionalEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    auto& promotion = Typed(evt);
    bool isWhole = promotion.levelsToPass > 0 && promotion.Rewards().size() == 1 &&
                   promotion.Rewards().front().price == promotion.levelsToPass;
    if (!isWhole) LogWarning("The promotion " + evt.Id() + " has no levels to pass, or no prize, and is skipped.");
    return isWhole;
}

namespace {

class PromotionRules : public EventRules {
public:
    PromotionRules() : EventRules(records::EventType::Promotion) {}

    void AfterScore(const Ref<Event>& ev) override {
        ev.As<PromotionalEvent>()->SetupEndTime();
        m_eventManager->SendEventProgressAnalytics(ev);
    }

    bool ShowsLostReward() override { return false; }

    std::optional<std::string> LossArgument(const Event& ev) override {
        return std::to_string(dynamic_cast<const PromotionalEvent&>(ev).LevelsLeftToComplete());
    }

private:
    Inject<EventManager> m_eventManager;
};

void InstallPromotion(Container& c) {
    c.Single<PromotionalEventManager, EventKindManager>();
    c.Single<PromotionRules, EventRules>();
}

EVENT_CLASS(PromotionalEvent);
EVENT_LIST(17, "promotions", PromotionalEvent);
INSTALLER("App", InstallPromotion, 1018);

}  // namespace
}  // namespace game::events::promotion
