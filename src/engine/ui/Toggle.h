// Toggle: on or off, changed by a tap. Those of one ToggleGroup take turns: one is on at a time.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/AuthoredEvent.h"
#include "engine/ui/Control.h"

namespace game {

class ToggleGroup : public Component {
public:
    void Describe(Fields& f) override { f("mayBeEmpty", m_mayBeEmpty); }

    bool MayBeEmpty() const { return m_mayBeEmpty; }  // If true, a tap on the toggle that is on switches it off.

    std::vector<Ref<Toggle>> Toggles() const;  // Returns them in the order in which they were enabled.
    Ref<Toggle> Chosen() const;

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> m_toggles;
    bool m_mayBeEmpty = false;
};

class Toggle : public Control, public IPointerClick {
public:
    // The fields are those of Control, and on, group, shownOn, shownOff, knob, travel and onChanged.
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPointerClick(Pointer& pointer) override;

    void SetGroup(const Ref<ToggleGroup>& group);

    bool IsOn() const { return m_on; }

    void SetOn(bool on);
    void SetSilently(bool on);  // Does not notify the listeners.

    AuthoredEvent<bool>& OnChanged() { return m_onChanged; }

private:
    void Change(bool on, bool tell);
    void Show(bool instant);
    bool m_on = false;
    Ref<ToggleGroup> m_group;
    Ref<Entity> m_shownOn, m_shownOff;
    Ref<Entity> m_knob;  // It slides by m_travel when the toggle goes on.
    float m_travel = 0;
    std::optional<float> m_knobOff;  // The knob's x position while off.
    AuthoredEvent<bool> m_onChanged;
};

}  // namespace game
