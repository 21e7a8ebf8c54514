// The panels that serve all kinds of events. Their templates are in content/ui/loss.
#include "engine/render/Sprite.h"
#include "engine/ui/Image.h"
#include "foundation/records/Display.h"
#include "foundation/records/Tokens.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/parameters/StoredFields.h"
#include "shared/ui/tokens/EventCollectableInfoBase.h"

namespace game::hud {
namespace {

using contracts::ILossAversionPanel;
using ui::LocalizedRichText;

void ShowWarning(LocalizedRichText& label, const records::LocalizationKey& customText,
                 const records::LocalizationKey& tokenName) {
    if (!customText.Empty()) label.SetKey(customText.Value);
    // The pieces of a collection have plain names instead of keys.
    auto name = ui::Localizer::Localize(tokenName.Value);
    label.SetArgument("tokenName", name.empty() ? tokenName.Value : name);
}

class EventFirstAttemptLossAversionInfo : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_lossAversionText, m_eventTitleText, m_evenTokenImage); }

    void Setup(const Flow& flow) override {
        auto entries = m_lossAversionChecker->GetFirstAttemptLossAversion(flow.playerStats);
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
        auto entries = m_lossAversionChecker->GetRewardLossAversion(flow.playerStats);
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

class LossAversionEventCollectableInfo : public ui::EventCollectableInfoBase {};

class MultiTokenLossAversion : public Component, public ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_eventRewardContainer); }

    void Setup(const Flow& flow) override {
        m_eventRewardContainer->Init(m_eventTokenInfoProvider->GetTokenLossAversionData(flow.playerStats),
                                     /*firstTry=*/false, static_cast<int>(flow.difficulty),
                                     /*levelComplete=*/nullptr);
    }

private:
    Ref<LossAversionEventCollectableInfo> m_eventRewardContainer;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
};

COMPONENT(EventFirstAttemptLossAversionInfo);
COMPONENT(EventRewardLossAversionInfo);
COMPONENT(LossAversionEventCollectableInfo);
COMPONENT(MultiTokenLossAversion);

}  // namespace
}  // namespace game::hud
