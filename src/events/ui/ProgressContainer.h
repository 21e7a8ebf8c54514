// The bar towards an event's next reward, with a counter and a bonus icon. Its template is ui/events/ProgressContainer.
#pragma once
#include "engine/scene/Entity.h"
#include "shared/Forward.h"

namespace game::events {

class IProgressContainer {
public:
    virtual ~IProgressContainer() = default;
    virtual float FillAmount() const = 0;
    virtual void SetFillAmount(float amount) = 0;
    virtual float FillHeight() const = 0;
    virtual void SetupProgressContainer(int movesLeftMax, const Ref<Sprite>& token) = 0;
    virtual void ShowTooltip() = 0;
    virtual void SetProgressBar(float fill, int collected, int max, int tier) = 0;  // A tier below 0 keeps its label.
    virtual void SetCounter(int value) = 0;
    // Fills the bar up to the score. The bar runs from the price that was given last to the next one.
    virtual Routine ProgressBarFill(int given, int score, int price) = 0;
};

class ProgressContainer : public Component, public IProgressContainer {
public:
    void Describe(Fields& f) override;

    float FillAmount() const override;
    void SetFillAmount(float amount) override;
    float FillHeight() const override;
    void SetupProgressContainer(int movesLeftMax, const Ref<Sprite>& token) override;
    void ShowTooltip() override;
    void SetProgressBar(float fill, int collected, int max, int tier) override;
    void SetCounter(int value) override;
    Routine ProgressBarFill(int given, int score, int price) override;

    void SetProgressToken(const Ref<Sprite>& token);
    void SetBonusContent(int amount);
    void SetCompletionIcon(const Ref<Sprite>& sprite);

    const Ref<Image>& CompletionIcon() const { return m_completionIcon; }

private:
    Routine FadeTooltipIn();
    void ToggleTooltip();

    Ref<RichText> m_progressCounter, m_tierIndicator;
    Ref<Image> m_progressFill, m_currencyImg, m_completionIcon;
    Ref<Button> m_bonusIcon, m_bonusTooltip;
    Ref<ui::LocalizedRichText> m_text;
    Ref<Entity> m_completionParticles;
};

}  // namespace game::events
