// The general kinds of tooltip, and a component that opens one from a button. The templates are in content/ui/tooltips.
#pragma once
#include "framework/data/Values.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/widgets/ToolTip.h"
#include "shared/Forward.h"

namespace game::ui {

// A small menu. Each of its buttons closes it.
class ButtonToolTip : public ToolTip {
public:
    ENUM_MEMBER(ButtonType, Green, Red)

    void Describe(Fields& f) override;
    void OnStart() override;

    void AddGreenButton(const std::string& key, Action<> callback) { AddButton(ButtonType::Green, key, callback); }

    void AddRedButton(const std::string& key, Action<> callback) { AddButton(ButtonType::Red, key, callback); }

    void AddButton(ButtonType buttonType, const std::string& localizationKey, Action<> callback);

private:
    Ref<Entity> m_buttonContainer, m_greenButtonTemplate, m_redButtonTemplate;
};

// Shows a text for two seconds and then closes itself.
class FloatingTooltip : public ToolTip {
public:
    void Describe(Fields& f) override;
    float XAlignmentWidth() const override;
    void ShowTooltip(const std::string& localizationKey);

private:
    Task<> ShowAndHideAsync(CancelToken ct);

    Ref<ClipPlayer> m_animation;
    Ref<LocalizedRichText> m_text;
};

class EventNameTooltip : public ToolTip {
public:
    float XAlignmentWidth() const override;
    void SetLocalizationKey(const std::string& key);
};

class EventInfoTooltip : public ToolTip {
public:
    float XAlignmentWidth() const override;
    void SetLocalizationKey(const std::string& key);
    void SetLocalizationArguments(const data::Values& arguments);
};

struct TooltipData {
    LocalizationKey Text;
};

// Opens an EventNameTooltip at an anchor:  "onClick": [ "TooltipControl.ShowTooltip" ]
class TooltipControl : public Component {
public:
    static constexpr float EdgeSafetyValue = 10;

    void Describe(Fields& f) override;

    void SetData(const TooltipData& tooltipData) { m_tooltipData = tooltipData; }

    void ShowTooltip();

private:
    Ref<Entity> m_infoTooltipTransform;
    Vec2 m_offset;  // The unit is a design pixel.
    bool m_forceOnScreen = false;
    TooltipData m_tooltipData;
};

}  // namespace game::ui
