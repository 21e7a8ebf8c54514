/*
 * Lays out the widgets of a cheat tab by copying templates into ContentRoot, and offers a grid
 * with a search field and popups for entering values. OnAwake and RefreshWidgets call
 * CreateWidgets, which adds widgets through the Add methods; these use AddCopy and SetPosition,
 * which move a shared cursor of column and row. AdjustScrollView comes last, as it takes the
 * height of the content from that cursor. With a grid, FilterWidgets hides the buttons and toggles
 * whose label does not match the search.
 */
#include "devtools/cheats/menu/BaseCheatTab.h"

#include <fmt/format.h>

#include "devtools/cheats/menu/CheatPopups.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Toggle.h"
#include "framework/data/StringUtils.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/prefs/UserPreferences.h"
#include "shared/ui/popups/InputValuePopup.h"

namespace game::devtools {

constexpr int COLUMNS = 2;
constexpr Vec2 GRID_SPACING{15, 10};
constexpr int ABOVE_THE_MENU = 10;  // A sorting order.

// Turns typed text into a number within the limits, and into the text that the field should show.
// Text that does not parse is reduced to digits, a leading minus and, if decimals are accepted,
// the first point: "1.2.3" becomes "1.23". If nothing usable is left, the number is 0 before
// clamping.
SanitizedNumber SanitizedNumber::Of(std::string typed, float minValue, float maxValue, bool acceptDecimals) {
    using data::StringUtils;
    if (!acceptDecimals) std::erase(typed, '.');
    auto number = StringUtils::ParseNumber<float>(typed);
    if (!number || !std::isfinite(*number)) {
        std::string clean;
        bool hasPoint = false;
        for (char c : typed) {
            // The exchange returns whether a point came before this one and notes the new one, so
            // a second point is dropped.
            bool isFirstPoint = c == '.' && acceptDecimals && !std::exchange(hasPoint, hasPoint || c == '.');
            if ((c >= '0' && c <= '9') || isFirstPoint || (c == '-' && clean.empty())) clean += c;
        }
        typed = clean;
        number = StringUtils::ParseNumber<float>(typed).value_or(0);
    }
    float value = std::clamp(*number, minValue, maxValue);
    // The text is replaced only if clamping changed the number. So "007" stays as typed, and an
    // emptied field stays empty if 0 is within the limits; with a minimum of 1 it shows 1.
    return {value, value == *number ? typed : fmt::format("{}", value)};
}

void BaseCheatTab::Describe(Fields& f) {
    f("WidgetTemplates", WidgetTemplates)("ContentRoot", ContentRoot).Former("WidgetRoot", ContentRoot);
    f("UnitWidth", UnitWidth)("UnitHeight", UnitHeight);
}

void BaseCheatTab::OnAwake() {
    m_cheatBasePopup = Scenes::Find<CheatBasePopup>();
    CreateWidgets();
    // Counts the line that is still being filled. Three buttons of width 1 leave the cursor at row
    // 1, column 1, and need a height of two rows. After a full line this adds a spare row.
    ++m_currentRow;
    AdjustScrollView();
}

// --- Places

void BaseCheatTab::SetPosition(const Ref<Entity>& object, float blockWidth, float blockHeight) {
    // A widget that does not fit into the rest of the line starts a new one: after one button of
    // width 1, a label of width 2 goes to the next row.
    if (blockWidth > COLUMNS - m_currentColumn) ChangeLine();
    auto& rect = object->Rect();
    rect.SetAnchors({0.5f, 1}, {0.5f, 1});
    rect.SetPivot({0.5f, 1});
    rect.SetSizeDelta({UnitWidth * blockWidth, UnitHeight * blockHeight});
    // Positions count from the top centre, and the 1 taken off is half of COLUMNS. Two widgets of
    // width 1 get their centres at -0.5 and 0.5 units, and one of width 2 gets 0.
    rect.SetAnchoredPosition({UnitWidth * (blockWidth / 2 + m_currentColumn - 1), -m_currentRow * UnitHeight});
    m_currentColumn += blockWidth;
    if (m_currentColumn < COLUMNS) return;
    m_currentColumn = 0;
    // The line grows by the height of the widget that fills it. Heights of the widgets before it
    // in the same line do not count.
    m_currentRow += blockHeight;
}

// Moves on even from an empty line, so a call right after a full line leaves a blank row. The
// margin is in rows, and may be a fraction.
void BaseCheatTab::ChangeLine(float additionalMargin) {
    m_currentColumn = 0;
    m_currentRow += 1 + additionalMargin;
}

// Returns null if the template or one of the two roots is missing. The cursor then stays where it
// is, so no gap appears.
Ref<Entity> BaseCheatTab::AddCopy(const std::string& templateName, float width, float height) {
    auto original = WidgetTemplates && ContentRoot ? WidgetTemplates->FindChild(templateName) : nullptr;
    if (!original) return nullptr;
    auto copy = Instantiate(original, ContentRoot);
    copy->SetActive(true);
    SetPosition(copy, width, height);
    return copy;
}

Ref<Entity> BaseCheatTab::AddSpacer(float width, float height) {
    auto spacer = Entity::Make("Spacer", ContentRoot);
    SetPosition(spacer, width, height);
    return spacer;
}

void BaseCheatTab::AdjustScrollView() {
    auto& rect = ContentRoot->Rect();
    rect.SetSizeDelta({rect.SizeDelta().x, UnitHeight * m_currentRow});
}

void BaseCheatTab::RefreshWidgets() {
    ContentRoot->ClearChildren();
    // The search field was one of the children just cleared. Forgetting it lets
    // SetupButtonGridAndSearchBar add a new one, while the grid, which sits on ContentRoot itself,
    // is found again.
    m_searchInput = nullptr;
    m_currentRow = 0;
    CreateWidgets();
    ++m_currentRow;
    AdjustScrollView();
}

// --- Widgets

Ref<Button> BaseCheatTab::AddButton(const std::string& buttonName, Action<> onButtonClicked) {
    auto copy = AddCopy(ButtonName, 1, 1);
    if (!copy) return nullptr;
    copy->SetName(buttonName);  // Scripts of the driver tap it by its name.
    SetLabel(copy, buttonName);
    auto button = copy->FindInChildren<Button>(Include::Inactive);
    if (onButtonClicked) button->OnClick().Add(std::move(onButtonClicked));
    return button;
}

Ref<Toggle> BaseCheatTab::AddToggle(const std::string& toggleName, bool initialState, Action<bool> onValueChanged) {
    auto copy = AddCopy(ToggleName, 1, 1);
    if (!copy) return nullptr;
    copy->SetName(toggleName);
    SetLabel(copy, toggleName);
    auto toggle = copy->FindInChildren<Toggle>(Include::Inactive);
    // Set silently and before the callback is added, so that the initial state is not reported as
    // a change.
    toggle->SetSilently(initialState);
    if (onValueChanged) toggle->OnChanged().Add(std::move(onValueChanged));
    return toggle;
}

Ref<Entity> BaseCheatTab::AddLabeledNumberInputField(const std::string& label, float defaultValue, float minValue,
                                                     float maxValue, Action<float> onValueChanged, bool acceptDecimals,
                                                     float blockWidth, float blockHeight) {
    auto copy = AddCopy(LabeledInputField, blockWidth, blockHeight);
    copy->FindInChildren<RichText>(Include::Inactive)->SetText(label);
    auto input = copy->FindInChildren<InputField>(Include::Inactive);
    input->SetSilently(fmt::format("{}", defaultValue));
    // Runs at each change of the text. With a maximum of 100, typing 250 puts the text of 100 into
    // the field and reports 100. The correction is silent, or it would call this again.
    input->OnChanged().Add([=, field = input.Ptr()](const std::string& typed) {
        auto number = SanitizedNumber::Of(typed, minValue, maxValue, acceptDecimals);
        if (number.text != typed) field->SetSilently(number.text);
        if (onValueChanged) onValueChanged(number.value);
    });
    return copy;
}

// The value passes through float, which holds each whole number exactly up to 16,777,216. Points
// are removed from the typed text, so "1.5" becomes 15.
Ref<Entity> BaseCheatTab::AddLabeledNumberInputField(const std::string& label, int defaultValue, int minValue,
                                                     float maxValue, Action<int> onValueChanged) {
    auto rounded = [=](float value) {
        if (onValueChanged) onValueChanged(static_cast<int>(std::nearbyint(value)));
    };
    return AddLabeledNumberInputField(label, static_cast<float>(defaultValue), static_cast<float>(minValue), maxValue,
                                      rounded, /*acceptDecimals=*/false);
}

// Null means that the template is missing or has no text in it. In the second case the copy still
// takes its place.
Ref<RichText> BaseCheatTab::AddLabel(const std::string& templateName, const std::string& infoText, float width,
                                     float height) {
    auto copy = AddCopy(templateName, width, height);
    auto label = copy ? copy->FindInChildren<RichText>(Include::Inactive) : nullptr;
    if (label) label->SetText(infoText);
    return label;
}

Ref<RichText> BaseCheatTab::AddWideInfoLabel(const std::string& infoText, float width, float height) {
    return AddLabel(BigInfoLabelName, infoText, width, height);
}

Ref<RichText> BaseCheatTab::AddSimpleLabel(const std::string& infoText, float width, float height) {
    return AddLabel(SimpleCenteredLabelName, infoText, width, height);
}

Ref<RichText> BaseCheatTab::AddScrollInfoLabel(const std::string& infoText, int width, int height) {
    return AddLabel(ScrollInfoLabelName, infoText, static_cast<float>(width), static_cast<float>(height));
}

// Puts a header across the full width above the grid. The grid must exist already and be limited
// by columns; otherwise the label stays an ordinary wide one.
Ref<RichText> BaseCheatTab::AddGridHeaderLabel(const std::string& infoText, int rows) {
    auto label = AddWideInfoLabel(infoText, COLUMNS, static_cast<float>(rows));
    auto grid = ContentRoot->Find<GridLayout>();
    if (!label || !grid || grid->Get().limit != GridLayout::Limit::Columns) return label;
    auto& [cell, spacing, start, columnsFirst, limit, count] = grid->Get();
    // The text may sit deep inside the copy, but the grid arranges direct children of ContentRoot,
    // so the header has to be changed at that level.
    auto top = label->Owner();
    while (top->Parent() != ContentRoot) top = top->Parent();
    // Without this the grid would put the header into a cell like a button and override the place
    // set below.
    top->FindOrAdd<LayoutElement>()->SetIgnored(true);
    auto& rect = top->Rect();
    rect.SetPivot({0.5f, 1});
    rect.SetAnchors({0.5f, 1}, {0.5f, 1});
    float columns = static_cast<float>(count), height = cell.y * static_cast<float>(rows);
    // Three columns of 200 with a spacing of 15 make a width of 630. Two rows of 80 make a height
    // of 160, and with a spacing of 10 the padding becomes 170.
    rect.SetSizeDelta({cell.x * columns + spacing.x * (columns - 1), height});
    rect.SetAnchoredPosition({0, 0});
    Area padding = grid->Padding();  // The header takes the place above the buttons.
    padding.max.y = std::nearbyint(height + spacing.y);
    grid->SetPadding(padding);
    return label;
}

void BaseCheatTab::SetLabel(const Ref<Entity>& widget, const std::string& label) {
    if (auto text = widget->FindInChildren<RichText>(Include::Inactive)) text->SetText(label);
}

void BaseCheatTab::SetLabel(const Ref<Button>& button, const std::string& label) { SetLabel(button->Owner(), label); }

// --- The searchable grid

void BaseCheatTab::SetupButtonGridAndSearchBar(int columns, std::optional<Vec2> forcedCellSize) {
    // If the grid exists, the call clears the search and shows the filtered widgets again; columns
    // and cell size are then not applied.
    if (ContentRoot->Find<GridLayout>()) {
        FilterWidgets("");
        if (m_searchInput) m_searchInput->SetSilently("");
    } else {
        auto button = WidgetTemplates->FindChild(ButtonName);
        auto grid = ContentRoot->Add<GridLayout>();
        // The forced size goes first, then that of the button template, then the units of the tab.
        grid->Set({.cell = forcedCellSize.value_or(button ? button->Rect().Size() : Vec2{UnitWidth, UnitHeight}),
                   .spacing = GRID_SPACING,
                   .limit = GridLayout::Limit::Columns,
                   .count = columns});
        grid->SetAlign(ChildAlign::Top);
        ContentRoot->FindOrAdd<FitToContent>()->SetFit(FitToContent::Fit::None, FitToContent::Fit::Preferred);
    }
    if (m_searchInput) return;
    if (auto field = AddCopy(SearchFieldName, 1, 1)) {
        m_searchInput = field->FindInChildren<InputField>(Include::Inactive);
        m_searchInput->OnChanged().Add(this, &BaseCheatTab::FilterWidgets);
    }
}

std::vector<Ref<Entity>> BaseCheatTab::GetFilterableWidgets() const {
    std::vector<Ref<Entity>> widgets;
    auto add = [&](Ref<Entity> object) {  // The grid closes the gap only if all of the widget hides.
        while (object->Parent() != ContentRoot) object = object->Parent();
        // A widget with several buttons or toggles is listed once.
        if (std::ranges::count(widgets, object) == 0) widgets.push_back(object);
    };
    // Inactive ones are included, or a widget hidden by one search could not come back in the
    // next.
    for (auto& button : ContentRoot->FindAllInChildren<Button>(Include::Inactive)) add(button->Owner());
    for (auto& toggle : ContentRoot->FindAllInChildren<Toggle>(Include::Inactive)) add(toggle->Owner());
    return widgets;
}

// Takes the first text that is not empty, even an inactive one. A widget without text gets "" and
// is shown only while the search is empty.
std::string BaseCheatTab::GetWidgetLabel(const Entity& widget) {
    for (auto& label : widget.FindAllInChildren<RichText>(Include::Inactive))
        if (!label->Text().empty()) return label->Text();
    return "";
}

// Ignores case and matches anywhere in the label, so "gold" finds "Add Gold". Widgets without a
// button or toggle, such as plain labels, are left as they are.
void BaseCheatTab::FilterWidgets(const std::string& text) {
    for (auto& widget : GetFilterableWidgets())
        widget->SetActive(text.empty() || ToLower(GetWidgetLabel(*widget)).find(ToLower(text)) != std::string::npos);
}

// --- Popups

void BaseCheatTab::OpenSetValuePopup(int inputVariable, Action<int> onValueChanged) {
    auto popup = ui::PopupHost::Show<ui::InputValuePopup>();
    popup->OverrideSorting("Debug", ABOVE_THE_MENU);
    popup->Setup(inputVariable);
    popup->OnCloseActions().push_back([=, self = Ref(this)] {  // The tab may close first.
        // Closing with the number unchanged calls nothing.
        if (int value = popup->GetIntValue(); self && value != inputVariable) onValueChanged(value);
    });
}

void BaseCheatTab::OpenSetTextPopup(const std::string& title, const std::string& value,
                                    Action<const std::string&> onClosed) {
    auto popup = ui::PopupHost::Show<ui::InputValuePopup>();
    popup->OverrideSorting("Debug", ABOVE_THE_MENU);
    popup->SetTitle(title);
    popup->Setup(value);
    // Unlike in OpenSetValuePopup, the callback also runs if the text is unchanged.
    popup->OnCloseActions().push_back([popup, onClosed] { onClosed(popup->GetValue()); });
}

void BaseCheatTab::ClosePopup() {
    if (auto popup = Scenes::Find<CheatPopup>()) popup->Close();
}

COMPONENT(BaseCheatTab);

}  // namespace game::devtools
