/*
 * Runs the form that describes a custom event: a type from a dropdown, a name and an optional
 * asset bundle. Each change is written to the form's public fields and followed by Validate, which
 * decides whether the add button can be used. The code that opened the form reads those fields.
 */
#include "devtools/popups/DeveloperForms.h"

#include "engine/scene/Entity.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"

namespace game::devtools {

void AddCustomDebugEventPopup::Describe(Fields& f) {
    TwoButtonCallbackPopup::Describe(f);
    STORED(m_eventTypeDropdown, m_dropdownList, m_options, m_optionTemplate, m_addButton);
    f.Operation("SetEventName", this, &AddCustomDebugEventPopup::SetEventName);
    f.Operation("SetAssetBundleName", this, &AddCustomDebugEventPopup::SetAssetBundleName);
    f.Operation("ToggleDropdown", this, &AddCustomDebugEventPopup::ToggleDropdown);
}

void AddCustomDebugEventPopup::OnAwake() {
    TwoButtonCallbackPopup::OnAwake();
    m_options->ClearChildren();
    int index = 0;
    for (auto& name : EnumOf(EventType).names) {
        auto option = Instantiate(m_optionTemplate, m_options);
        option->SetName(name);
        option->FindInChildren<RichText>(Include::Inactive)->SetText(name);
        // Each handler gets its own copy of the position, counted in the order of the enum's
        // names.
        option->Find<Button>()->OnClick().Add([this, chosen = index++] { SetEventType(chosen); });
    }
}

// Checks once at the start, so the button is right before anything has been entered.
void AddCustomDebugEventPopup::OnAppeared() {
    TwoButtonCallbackPopup::OnAppeared();
    Validate();
}

void AddCustomDebugEventPopup::ToggleDropdown() { m_dropdownList->SetActive(!m_dropdownList->IsActive()); }

void AddCustomDebugEventPopup::SetEventName(std::string name) {
    EventName = std::move(name);
    Validate();
}

void AddCustomDebugEventPopup::SetAssetBundleName(std::string name) {
    AssetBundleName = std::move(name);
    Validate();
}

void AddCustomDebugEventPopup::SetEventType(int index) {
    // The index is a position in the enum's list and not its numeric value, so it is looked up;
    // at() throws if it is out of range.
    EventType = static_cast<records::EventType>(EnumOf(EventType).values.at(static_cast<std::size_t>(index)));
    m_eventTypeDropdown->FindInChildren<RichText>()->SetText(ToString(EventType));
    m_dropdownList->SetActive(false);
    Validate();
}

void AddCustomDebugEventPopup::Validate() {
    // The bundle may be empty, but otherwise must begin with lower-case "event": "event_a" passes
    // and "Event_a" does not.
    m_addButton->SetInteractable(!EventName.empty() && EventType != records::EventType::None &&
                                 (AssetBundleName.empty() || AssetBundleName.starts_with("event")));
}

COMPONENT(PlayerManagerPopup);
COMPONENT(AddCustomDebugEventPopup);

}  // namespace game::devtools
