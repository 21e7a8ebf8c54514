// The panels that serve all kinds of events. Their templates are in content/ui/loss.
#include "core/hud/lossaversion/EventsShown.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "foundation/records/Display.h"
#include "foundation/records/Tokens.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/Popup.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IPopupService.h"
#include "shared/ui/tokens/EventCollectableInfoBase.h"
#include "shared/ui/tokens/EventTokenIcon.h"

namespace game::hud {
namespace {

using contracts::ILossAversionPanel;
using ui::LocalizedRichText;

void ShowWarning(LocalizedRichText& label, const ui::LocalizationKey& customText,
                 const ui::LocalizationKey& tokenName) {
    if (!customText.Empty()) label.SetKey(customText.Value);
    // The pieces of a collection have plain names instead of keys.
    auto& name = tokenName.Value;
    label.SetArgument("tokenName", ui::Localizer::HasLocalization(name) ? ui::Localizer::Localize(name) : name);
}

class EventCollectableLossAversionInfo : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override {
        STORED(m_newEventTokenIcon, m_wagerEventTokenIcon, m_newEventNameText, m_lossAversionText);
        f.Operation("ShowEventInfo", this, &EventCollectableLossAversionInfo::ShowEventInfo);
    }

    void Setup(const Flow& flow) override {
        auto entries = m_lossAversionChecker->GetProgressLossAversion(flow.playerStats, *flow.eventsShown);
        if (!flow.preferredEvent.empty())
            std::erase_if(entries, [&](auto& entry) { return entry.eventConfig != flow.preferredEvent; });
        if (entries.empty()) return;
        m_selected = entries.front();
        flow.eventsShown->push_back(m_selected.eventConfig);
        bool isWager = m_selected.eventConfig.find("Wager") != std::string::npos ||
                       m_selected.eventConfig.find("NimbraCastle") != std::string::npos;
        m_wagerEventTokenIcon->Owner()->SetActive(isWager);
        m_newEventTokenIcon->Owner()->SetActive(!isWager);
        m_newEventNameText->Owner()->SetActive(!isWager);
        isWager ? ShowWager() : ShowTokens();
        if (m_selected.customProgressText.empty()) return;
        m_lossAversionText->SetKey("");
        m_lossAversionText->RichText::SetText(m_selected.customProgressText);
    }

    std::string ShownEventConfiguration() const override { return m_selected.eventConfig; }

private:
    void ShowWager() {
        m_wagerEventTokenIcon->Find<Button>()->SetInteractable(bool(m_selected.eventInfoPopup));
        m_wagerEventTokenIcon->SetupLossAversion(m_selected.tokenSprite, m_selected.amount, /*isDoublerActive=*/false,
                                                 /*firstTryDoubler=*/false, /*firstTryDoublerBackground=*/false,
                                                 m_selected.tokenWidth, /*tokenMultiplier=*/1);
    }

    // The icon counts up to the multiplied amount by itself, so it must start from the plain one.
    void ShowTokens() {
        bool isDoublerActive = m_selected.IsDoubleEvent() && m_passDoublerService->IsDoublerEnabled();
        int amount = m_selected.customProgressText.empty() ? m_selected.amount : 0;
        if (m_selected.doubler && !isDoublerActive) amount /= std::max(m_selected.multiplier, 1);
        m_newEventTokenIcon->SetupLossAversion(m_selected.tokenSprite, amount, isDoublerActive, m_selected.doubler,
                                               m_selected.doubler, m_selected.tokenWidth, m_selected.multiplier);
        m_newEventNameText->SetKey(m_selected.eventNameKey.Value);
    }

    void ShowEventInfo() { m_popupService->ShowFromBundle<ui::Popup>(m_selected.eventInfoPopup); }

    Ref<ui::EventTokenIcon> m_newEventTokenIcon, m_wagerEventTokenIcon;
    Ref<LocalizedRichText> m_newEventNameText, m_lossAversionText;
    records::EventProgressLossAversion m_selected;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
    Inject<contracts::IPopupService> m_popupService;
};

class EventFirstAttemptLossAversionInfo : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_lossAversionText, m_eventTitleText, m_evenTokenImage); }

    void Setup(const Flow& flow) override {
        auto entries =
            WithoutShown(m_lossAversionChecker->GetFirstAttemptLossAversion(flow.playerStats), *flow.eventsShown);
        if (entries.empty()) return Owner()->SetActive(false);
        auto& entry = entries.front();
        m_evenTokenImage->SetSprite(entry.tokenSprite);
        m_eventTitleText->SetKey(entry.eventNameKey.Value);
        ShowWarning(*m_lossAversionText, entry.customText, entry.tokenNameKey);
        flow.eventsShown->push_back(entry.eventConfig);
    }

private:
    Ref<LocalizedRichText> m_lossAversionText, m_eventTitleText;
    Ref<Image> m_evenTokenImage;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
};

class EventRewardLossAversionInfo : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override {
        STORED(m_progressCounter, m_progressFill, m_lossAversionText, m_currencyImg, m_doublerIcon);
    }

    void Setup(const Flow& flow) override {
        auto entries = WithoutShown(m_lossAversionChecker->GetRewardLossAversion(flow.playerStats), *flow.eventsShown);
        if (entries.empty()) return Owner()->SetActive(false);
        auto& entry = entries.front();
        m_shownConfiguration = entry.eventConfig;
        m_currencyImg->SetSprite(entry.tokenSprite);
        int reached = std::min(entry.nextRewardScore, entry.currentScore + entry.scoreForLevel);
        auto span = std::to_string(std::max(reached - entry.currentRewardScore, 0));
        m_progressFill->SetFillAmount(1);
        m_progressCounter->SetText(span + "/" + span);
        ShowWarning(*m_lossAversionText, entry.customText, entry.tokenNameKey);
        flow.eventsShown->push_back(entry.eventConfig);
        if (m_doublerIcon) m_doublerIcon->SetActive(m_passDoublerService->IsDoublerEnabled() && entry.IsDoubleEvent());
    }

    std::string ShownEventConfiguration() const override { return m_shownConfiguration; }

private:
    Ref<RichText> m_progressCounter;
    Ref<Image> m_progressFill, m_currencyImg;
    Ref<LocalizedRichText> m_lossAversionText;
    Ref<Entity> m_doublerIcon;
    std::string m_shownConfiguration;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IPassDoublerService> m_passDoublerService;
};

class LossAversionEventCollectableInfo : public ui::EventCollectableInfoBase {
protected:
    void CreateTokens(const Tokens& collectables, int levelDifficulty, const LevelComplete& levelComplete) override {
        constexpr std::size_t MAX_TOKENS = 4;
        Tokens shown;
        for (auto& token : collectables)
            if (token->Sprite && shown.size() < MAX_TOKENS) shown.push_back(token);
        EventCollectableInfoBase::CreateTokens(shown, levelDifficulty, levelComplete);
    }

    Control CreateToken(const records::TokenInfo& token, int levelDifficulty, const LevelComplete&) override {
        auto control = AddControl(token);
        control->Setup(token, /*levelComplete=*/nullptr, levelDifficulty, /*multiTokenLossAversion=*/true);
        return control;
    }

    std::string GetLevelTokenType(const records::TokenInfo& token) const override {
        return token.RawEventName == "WinStreakRefreshed" ? "WinStreakRefreshed" : "PreLevel";
    }
};

class MultiTokenLossAversion : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_eventRewardContainer); }

    void Setup(const Flow& flow) override {
        auto tokens =
            WithoutShown(m_eventTokenInfoProvider->GetTokenLossAversionData(flow.playerStats), *flow.eventsShown);
        m_eventRewardContainer->Init(tokens, /*firstTry=*/false, static_cast<int>(flow.difficulty),
                                     /*levelComplete=*/nullptr);
    }

private:
    Ref<LossAversionEventCollectableInfo> m_eventRewardContainer;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
};

COMPONENT(EventCollectableLossAversionInfo);
COMPONENT(EventFirstAttemptLossAversionInfo);
COMPONENT(EventRewardLossAversionInfo);
COMPONENT(LossAversionEventCollectableInfo);
COMPONENT(MultiTokenLossAversion);

}  // namespace
}  // namespace game::hud
