/*
 * Fills two popups of the pass and a small component that shows token amounts. Both popups first
 * let the pass content, if there is any, apply itself to them, and then set up their own part: a
 * countdown in one, a story picture in the other. The third class takes its numbers from the game
 * parameters when it starts and needs no call from the popups.
 */
#include "events/kinds/nimbrapass/NimbraPassScreens.h"

#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassNarrativeTier.h"
#include "framework/data/StoredFields.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/skins/NimbraPassContent.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::nimbrapass {

// --- the invitation

void NimbraPassJoinPopup::Describe(Fields& f) {
    EventInfoPopup::Describe(f);
    STORED(m_timerAsync);
}

void NimbraPassJoinPopup::Setup(const Ref<Event>& ev) {
    // An event of another kind closes the popup before anything is filled in or subscribed.
    if (!ev.As<NimbraPassEvent>()) return CloseImmediate();
    if (auto content = m_dataProvider->Content()) content->Apply(this, m_gameParameters);
    m_timerSubscription =
        m_timerAsync->UpdateTimerSubscription(m_eventManager->GetTimeLeft(ev), /*showFinished=*/false);
}

void NimbraPassJoinPopup::OnDestroyed() {
    EventInfoPopup::OnDestroyed();
    // Setup may have closed the popup before it subscribed, so there may be nothing to dispose of.
    if (m_timerSubscription) m_timerSubscription->Dispose();
}

// --- how the pass works

void NimbraPassInfogram::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_narrativeTier);
}

void NimbraPassInfogram::Setup(const Ref<NimbraPassEvent>& evt) {
    if (auto content = m_dataProvider->Content()) content->Apply(this, m_gameParameters);
    // A negative tier means that there is no story beat to show.
    if (int tier = evt->GetFirstStoryBeatTier(); tier >= 0) m_narrativeTier->Setup(tier, evt);
}

namespace {

class PassLevelRewardTexts : public Component {  // The tokens that a won level of each difficulty brings.
public:
    void Describe(Fields& f) override { STORED(m_normalTokensText, m_hardTokensText, m_extremeTokensText); }

    void OnStart() override {
        auto& rewards = m_gameParameters->Data()->passLevelRewards;
        if (!rewards) return;
        Show(m_normalTokensText, rewards->normal);
        Show(m_hardTokensText, rewards->hard);
        Show(m_extremeTokensText, rewards->extreme);
    }

private:
    static void Show(const Ref<RichText>& text, int tokens) {
        // A layout may leave out some of the three texts.
        if (text) text->SetText(std::to_string(tokens));
    }

    Ref<RichText> m_normalTokensText, m_hardTokensText, m_extremeTokensText;
    Inject<parameters::GameParametersBase> m_gameParameters;
};

COMPONENT(PassLevelRewardTexts);

}  // namespace

COMPONENT(NimbraPassJoinPopup);
COMPONENT(NimbraPassInfogram);

}  // namespace game::events::nimbrapass
