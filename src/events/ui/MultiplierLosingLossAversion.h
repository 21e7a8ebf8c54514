// Bases for a kind's panel in the loss-aversion flow. They compare the tokens of a win with those of a loss.
#pragma once
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"

namespace game::skins {
class LossAversionAssetDataBase;
}

namespace game::events {

class MultiplierBar;

struct WinLoseTokensLossAversionModel {
    int AmountToWin = 0, AmountAfterLose = 0;
    Ref<events::Event> Event;
    std::string EventNameKey;
    std::string EventLoseDescription;  // This text is already localized.
};

class WinLoseTokensLossAversionBaseInfo : public ui::ModelControlBase<WinLoseTokensLossAversionModel> {
public:
    void Describe(Fields& f) override;

protected:
    void OnModelUpdate(const Ref<WinLoseTokensLossAversionModel>& model) override;
    void ShowLossOf(int tokens, const Ref<Event>& ev, const std::string& descriptionKey);  // All of them are lost.

    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;

private:
    Ref<skins::LossAversionAssetDataBase> m_assetDataManager;
    Ref<RichText> m_bonusTokens, m_standardTokens, m_eventLoseDescription;
    Ref<ui::LocalizedRichText> m_eventNameText;
};

// It also drains the multiplier that a loss would reset. Its template is ui/loss/MultiplierPanel.
class MultiplierLosingLossAversion : public WinLoseTokensLossAversionBaseInfo {
public:
    void Describe(Fields& f) override;
    void Show(const Ref<Event>& ev, int amountToWin, const std::string& descriptionKey, int winStreak,
              const std::vector<int>& multipliers);

private:
    Ref<MultiplierBar> m_multiplierBar;
    Ref<Image> m_eventIcon;
};

}  // namespace game::events
