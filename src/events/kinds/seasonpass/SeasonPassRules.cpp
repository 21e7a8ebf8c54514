// Where the hub treats the season pass differently from other events.
#include <fmt/format.h>

#include "events/hub/EventEndStrategy.h"
#include "events/hub/EventManager.h"
#include "events/kinds/seasonpass/SeasonPassDataProvider.h"
#include "events/kinds/seasonpass/SeasonPassInfo.h"
#include "events/tokens/PassRules.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/OsprinBilling.h"
#include "shared/bases/UserDataBase.h"

namespace game::events::seasonpass {
namespace {

// The end of the challenge also ends the pass, which then shows nothing of its own.
class SeasonPassEventEndStrategy : public DefaultEventEndStrategy {
public:
    using DefaultEventEndStrategy::DefaultEventEndStrategy;

    Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override {
        return m_dataProvider->UnderClosingProcess ? nullptr : DefaultEventEndStrategy::OnEventEnd(analytics, onClose);
    }

private:
    Inject<SeasonPassDataProvider> m_dataProvider;
};

class SeasonPassRules : public PassRules {
public:
    SeasonPassRules() : PassRules(records::EventType::SeasonPass) {}

    bool IsOngoing(const Ref<Event>&) override { return true; }  // A new pass shows its track at once.

    // A pass that was bought when its end had been played has no other popup to pay it.
    bool IsOrphanBundle(const Event& ev, const std::string&) override { return ev.RewardsClaimed(); }

    bool KeepsSpecialSkin(const Event&) override { return m_dataProvider->IsMetaBackgroundLockedState(); }

    Ref<Event> TokenTarget(const Ref<Event>& ev) override {
        auto challenge = Challenge(*ev);
        return challenge && challenge->requiredEventPassed ? challenge : ev;
    }

    // After the last tier, the challenge shows the tokens.
    std::optional<bool> ShowsTokens(const Event& ev, TokenList) override {
        return ev.MaxScoreReached() ? std::optional(false) : std::nullopt;
    }

    std::optional<bool> WantsPopup(const Ref<Event>& ev) override {
        auto& pass = Pass(*ev);
        int next = SeasonPassInfo::GetSeasonPassInfo(*m_userData, ev->Id()).Tier + 1;
        return pass.HasTier(next) && pass.score >= pass.Rewards()[next].price;
    }

    void ForgetIntroduction(const Event& ev) override {
        SeasonPassInfo::SetInfoTutorial(*m_userData, ev.Id(), /*isShown=*/false);
    }

    void AfterScore(const Ref<Event>& ev) override {
        if (TokenTarget(ev) == ev) m_eventManager->SendEventProgressAnalytics(ev);
    }

    // The last tier opens the challenge, which begins with the score of the pass.
    void AfterRewards(const Ref<Event>& ev) override {
        auto challenge = ev->MaxScoreReached() ? Challenge(*ev) : nullptr;
        if (!challenge || challenge->requiredEventPassed) return;
        challenge->requiredEventPassed = true;
        challenge->score = ev->score;
    }

    Ref<EventEndStrategyBase> MakeEndStrategy(const Ref<Event>& ev) override {
        return m_container->Create<SeasonPassEventEndStrategy>(ev->Id());
    }

    std::optional<Parameters> EndParameters(const Event& ev) override {
        auto& pass = Pass(ev);
        auto report = assets::EventFrameworkExtensions::RetrieveSeasonPassData(pass.seasonPassPurchased,
                                                                               pass.seasonPassProduct, m_billing);
        float done = static_cast<float>(pass.score) / static_cast<float>(std::max(pass.GetMaxScore(), 1));
        report.Set("event_complete_status", fmt::format("{:.3f}", std::min(done, 1.0f)));
        return report;
    }

private:
    static const SeasonPassEvent& Pass(const Event& ev) { return dynamic_cast<const SeasonPassEvent&>(ev); }

    Ref<Event> Challenge(const Event& ev) { return m_eventManager->GetEventById(ev.ChallengeModeId()); }

    Inject<Container> m_container;
    Inject<EventManager> m_eventManager;
    Inject<SeasonPassDataProvider> m_dataProvider;
    Inject<bases::UserDataBase> m_userData;
    Inject<bases::OsprinBilling> m_billing;
};

void InstallSeasonPass(Container& c) {
    c.Single<SeasonPassEventManager, EventKindManager>();
    c.Single<SeasonPassDataProvider>();
    c.Single<SeasonPassRules, EventRules>();
}

INSTALLER("App", InstallSeasonPass, 1011);

}  // namespace
}  // namespace game::events::seasonpass
