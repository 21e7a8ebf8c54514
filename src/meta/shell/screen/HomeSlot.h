// HomeSlot: a place on the home screen that other features fill. When its object first becomes active, it instantiates
// every template of one folder in content/ui/home/slots, in the order of their names.
//   "HomeSlot": { "m_folder": "shopPage", "m_whenEmpty": "ui/home/LockedPage" }
#pragma once
#include "engine/scene/Entity.h"

namespace game::shell {

class HomeSlot : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    bool IsEmpty() const { return Templates().empty(); }  // It is also valid before the slot is filled.

    void Preload();  // Reads the templates now, so that the first visit of a page does not have to.

private:
    const std::vector<std::string>& Templates() const;

    std::string m_folder;
    Ref<Entity> m_whenEmpty;  // This template is shown while no feature fills the slot.
};

}  // namespace game::shell
