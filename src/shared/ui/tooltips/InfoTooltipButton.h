// Opens an EventInfoTooltip with an authored text. The kit has it as ui/kit/InfoButton.
#pragma once
#include "engine/scene/Component.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::ui {

class InfoTooltipButton : public Component {
public:
    void Describe(Fields& f) override;
    void OnInfoButtonClicked();

private:
    std::string m_context;
    LocalizationKey m_infoTooltipLocalizationKey;
};

}  // namespace game::ui
