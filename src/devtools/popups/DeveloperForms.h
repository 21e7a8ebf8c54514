// Forms of the developer menu. Their texts are not localised.
#pragma once
#include "foundation/records/Events.h"
#include "framework/ui/popups/CallbackPopups.h"

namespace game::devtools {

class PlayerManagerPopup : public ui::Popup {};

// Describes a test event. The opener reads the three fields in the callback of the first button.
class AddCustomDebugEventPopup : public ui::TwoButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void SetEventName(std::string name);
    void SetAssetBundleName(std::string name);
    void SetEventType(int index);  // The index counts the enumeration's names.

    records::EventType EventType = records::EventType::None;
    std::string EventName, AssetBundleName;

private:
    void OnAppeared() override;
    void ToggleDropdown();
    void Validate();

    Ref<Entity> m_eventTypeDropdown, m_dropdownList, m_options, m_optionTemplate;
    Ref<Button> m_addButton;
};

}  // namespace game::devtools
