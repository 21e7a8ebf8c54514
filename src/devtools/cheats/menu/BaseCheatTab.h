// BaseCheatTab is one page of the developers' menu. It fills itself from a few templates, on a grid of two columns:
//   void SpeedTab::CreateWidgets() { AddButton("Stop", [this] { Stop(); });  AddToggle("Fast", false, ...); }
#pragma once
#include "engine/scene/Entity.h"
#include "engine/ui/Button.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::devtools {

class CheatBasePopup;

class BaseCheatTab : public runtime::SceneBehaviour {
public:
    // The templates below WidgetTemplates.
    static constexpr const char *ButtonName = "Button", *SearchFieldName = "SearchField",
                                *LabeledInputField = "LabeledInputField", *BigInfoLabelName = "WideInfoLabel",
                                *SimpleCenteredLabelName = "SimpleCenteredLabel",
                                *ScrollInfoLabelName = "ScrollInfoLabel", *ToggleName = "Toggle";

    void Describe(Fields& f) override;
    void OnAwake() override;

    virtual void CreateWidgets() {}

    // These make a widget at the next free place. Sizes are in units of the grid. Without a template they return null.
    Ref<Button> AddButton(const std::string& buttonName, Action<> onButtonClicked);
    Ref<Toggle> AddToggle(const std::string& toggleName, bool initialState, Action<bool> onValueChanged);
    Ref<Entity> AddLabeledNumberInputField(const std::string& label, float defaultValue, float minValue, float maxValue,
                                           Action<float> onValueChanged, bool acceptDecimals = true,
                                           float blockWidth = 1, float blockHeight = 1);
    Ref<Entity> AddLabeledNumberInputField(const std::string& label, int defaultValue, int minValue, float maxValue,
                                           Action<int> onValueChanged);
    Ref<RichText> AddLabel(const std::string& templateName, const std::string& infoText, float width, float height);
    Ref<RichText> AddWideInfoLabel(const std::string& infoText, float width = 2, float height = 1);
    Ref<RichText> AddSimpleLabel(const std::string& infoText, float width = 2, float height = 1);
    Ref<RichText> AddScrollInfoLabel(const std::string& infoText, int width = 2, int height = 4);
    Ref<RichText> AddGridHeaderLabel(const std::string& infoText, int rows);

    template <class T> Ref<T> AddItemToContentPanel(int width, int height, const std::string& path) {
        auto item = AddCopy(path, static_cast<float>(width), static_cast<float>(height));
        return item ? item->template Find<T>() : nullptr;
    }

    Ref<Entity> AddSpacer(float width, float height);

    void AddHorizontalSpacing(float width) { m_currentColumn += width; }

    void ChangeLine(float additionalMargin = 0);
    static void SetLabel(const Ref<Entity>& widget, const std::string& label);
    static void SetLabel(const Ref<Button>& button, const std::string& label);

    void RefreshWidgets();
    void AdjustScrollView();
    // Lays the content out as a grid, with a field that filters the buttons and toggles by their labels.
    void SetupButtonGridAndSearchBar(int columns, std::optional<Vec2> forcedCellSize = {});
    std::vector<Ref<Entity>> GetFilterableWidgets() const;
    static std::string GetWidgetLabel(const Entity& widget);
    void FilterWidgets(const std::string& text);

    void OpenSetValuePopup(int inputVariable, Action<int> onValueChanged);
    static void OpenSetTextPopup(const std::string& title, const std::string& value,
                                 Action<const std::string&> onClosed);
    void ClosePopup();

    Ref<Entity> WidgetTemplates, ContentRoot;

protected:
    float UnitWidth = 350, UnitHeight = 100;
    Ref<CheatBasePopup> m_cheatBasePopup;
    Inject<prefs::UserPreferences> m_userPrefs;

private:
    Ref<Entity> AddCopy(const std::string& templateName, float width, float height);
    void SetPosition(const Ref<Entity>& object, float blockWidth, float blockHeight);

    float m_currentRow = 0, m_currentColumn = 0;  // In units. The column counts from 0.
    Ref<InputField> m_searchInput;
};

// Returns the number that is meant by what was typed into a field, and the text that the field then shows.
struct SanitizedNumber {
    float value = 0;
    std::string text;

    static SanitizedNumber Of(std::string typed, float minValue, float maxValue, bool acceptDecimals);
};

}  // namespace game::devtools
