// The popup of a promotion: a cell for each level to pass, and then the code, to copy, to redeem or to send to a
// friend.
#include "audio/Core.h"
#include "engine/app/Machine.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "events/hub/EventManager.h"
#include "events/kinds/promotion/Promotion.h"
#include "events/ui/ImageReveal.h"
#include "events/ui/SinglePlayerTierEventPopup.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "meta/landing/LandingScreenManager.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IShareSheet.h"
#include "shared/parameters/StoredFields.h"

namespace game::events::promotion {
namespace {

using records::EventStatus;

void OpenLink(const std::string& url) {  // The address comes from outside.
    if (url.starts_with("https://")) return Machine::OpenUrl(url);
    LogWarning("A promotion has a link that is not safe: " + url);
}

class PromotionEventInfoPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_infoDescription);
        f.Operation("OnPromoTermsButtonClick", this, &PromotionEventInfoPopup::OnPromoTermsButtonClick);
    }

    void Setup(int levelNumber, const std::string& termsUrl) {
        m_promoTermsUrl = termsUrl;
        m_infoDescription->SetArgument("LevelNumber", levelNumber);
    }

private:
    void OnPromoTermsButtonClick() { OpenLink(m_promoTermsUrl); }

    Ref<ui::LocalizedRichText> m_infoDescription;
    std::string m_promoTermsUrl;
};

class PromotionEventPopup : public SinglePlayerTierEventPopup {
public:
    void Describe(Fields& f) override {
        SinglePlayerTierEventPopup::Describe(f);
        STORED(m_ongoingContainer, m_completionParticles, m_infoDescription, m_promoCodeText, m_cellTemplate,
               m_tierContainer, m_playButton, m_shareButton, m_redeemButtonText, m_copyTooltip);
        f.Operation("OnPlayButtonClicked", this, &PromotionEventPopup::OnPlayButtonClicked);
        f.Operation("OnRedeemButtonClicked", this, &PromotionEventPopup::OnRedeemButtonClicked);
        f.Operation("OnSendGiftButtonClicked", this, &PromotionEventPopup::OnSendGiftButtonClicked);
        f.Operation("OnCopyCodeClicked", this, &PromotionEventPopup::OnCopyCodeClicked);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        auto promotion = ev.As<PromotionalEvent>();
        if (!promotion) return CloseImmediate();
        for (int level = 1; level <= promotion->levelsToPass; ++level) {
            auto cell = m_tiers.emplace_back(Instantiate(m_cellTemplate, m_tierContainer));
            cell->Owner()->FindInChildren<RichText>(Include::Inactive)->SetText(std::to_string(level));
        }
        m_shareButton->SetActive(promotion->rewardIsSharable);
        m_redeemButtonText->SetKey(promotion->rewardIsSharable ? "EVENTS/PROMOTION/ForMyself"
                                                               : "EVENTS/PROMOTION/Redeem");
        m_promoCodeText->SetText(promotion->code);
        m_infoDescription->SetArgument("LevelNumber", promotion->levelsToPass);
        SinglePlayerTierEventPopup::Setup(ev, std::move(onCloseCallback));
        bool isKnown = m_promotionalEventManager->StatusMatches(ev->Id(), EventStatus::InfoSeen) ||
                       m_promotionalEventManager->StatusMatches(ev->Id(), EventStatus::Ended);
        if (!isKnown) OnInfoButtonClicked();
    }

    void OnInfoButtonClicked() override {
        auto promotion = Promotion();
        auto info = promotion ? ShowCustomInfoPopup().As<PromotionEventInfoPopup>() : nullptr;
        if (info) info->Setup(promotion->levelsToPass, promotion->termsUrl);
    }

    void SetCompletedState() override {
        m_ongoingContainer->SetActive(false);
        m_completedContainer->SetActive(true);
        auto promotion = Promotion();
        if (!promotion) return;
        m_promotionalEventManager->SetCompletedSeen(*promotion);
        SetLastShownScore(promotion->score);
    }

protected:
    std::string ProgressKey() const override { return "SinglePlayerPromoEventProgressShown"; }

    bool EndsWhenCompleted() const override { return false; }  // The code can be redeemed until the event's end.

    void SetTierProgress(int) override { SinglePlayerTierEventPopup::SetTierProgress(LastShownScore() - 1); }

    Routine AnimateProgressBar(int, SinglePlayerEventReward nextReward) override {
        int passed = std::min(TierEvent()->score, nextReward.price);
        for (int cell = LastShownScore(); cell < passed && cell < std::ssize(m_tiers); ++cell) {
            co_await Seconds(0.2f);
            co_await m_tiers[cell]->RevealSequence("ui/ui_event_tier_reveal_small");
        }
    }

    Routine Advance(int) override {
        m_playButton->SetActive(false);
        co_await Seconds(0.1f);
    }

    Routine AdvanceToCompletionReward() override {
        auto promotion = Promotion();
        if (!promotion || m_promotionalEventManager->GetCompletedSeen(*promotion)) co_return;
        co_await Seconds(0.5f);
        m_completionParticles->SetActive(true);
        audio::Core::PostEvent("ui/ui_eventend_celebration_applauseAndFireworks");
        co_await Seconds(1.5f);
    }

private:
    Ref<PromotionalEvent> Promotion() { return TierEvent().As<PromotionalEvent>(); }

    void OnPlayButtonClicked() {
        Close();
        m_landingScreenManagement->AutoOpenPlayPopup(/*fromLandingScreen=*/false, m_eventReference->configuration);
    }

    void OnRedeemButtonClicked() {
        if (auto promotion = Promotion()) OpenLink(promotion->PromotionalLinkUrl());
    }

    void OnSendGiftButtonClicked() {
        auto promotion = Promotion();
        if (!promotion) return;
        m_shareSheet->Share({.title = ui::Localizer::Localize("EVENTS/PROMOTION/Title"),
                             .text = ui::Localizer::Localize("EVENTS/PROMOTION/ShareText"),
                             .url = promotion->PromotionalLinkUrl()});
    }

    void OnCopyCodeClicked() {
        auto promotion = Promotion();
        if (!promotion) return;
        Machine::SetClipboard(promotion->code);
        if (!m_copyTooltip->IsActiveSelf()) StartRoutine(ShowCopyTooltip());
    }

    Routine ShowCopyTooltip() {
        m_copyTooltip->SetActive(true);
        co_await Seconds(2);
        m_copyTooltip->SetActive(false);
    }

    Ref<Entity> m_ongoingContainer, m_completionParticles, m_tierContainer, m_playButton, m_shareButton, m_copyTooltip;
    Ref<ui::LocalizedRichText> m_infoDescription, m_redeemButtonText;
    Ref<RichText> m_promoCodeText;
    Ref<ImageReveal> m_cellTemplate;
    Inject<landing::LandingScreenManager> m_landingScreenManagement;
    Inject<PromotionalEventManager> m_promotionalEventManager;
    Inject<contracts::IShareSheet> m_shareSheet;
};

COMPONENT(PromotionEventInfoPopup);
COMPONENT(PromotionEventPopup);

}  // namespace
}  // namespace game::events::promotion
