// RuntimeTooltipManipulator: shows an object's tooltip in a shared label while the pointer is over the object.
#pragma once
#include "engine/Forward.h"
#include "engine/ui/Pointer.h"

namespace game::audio {

// Disabling the component unregisters its pointer callbacks.
class RuntimeTooltipManipulator : public Component, public IPointerEnter, public IPointerExit {
public:
    static Ref<Entity> GetElementWithManipulator(const Ref<Entity>& original, const Ref<Entity>& parent,
                                                 const Ref<RichText>& tooltipLabel);
    void OnPointerEnter(Pointer&) override;
    void OnPointerExit(Pointer&) override;

    std::string Tooltip;

private:
    Ref<RichText> m_tooltipLabel;  // Its pivot is its upper left corner.
};

}  // namespace game::audio
