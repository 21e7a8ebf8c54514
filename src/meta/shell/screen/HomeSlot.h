// HomeSlot: a place on the home screen that other features fill with the templates of content/ui/home/slots/FOLDER, and
// the kinds of live events with those of content/events/KIND/home/FOLDER.
//   "HomeSlot": { "m_folder": "shopPage", "m_whenEmpty": "ui/home/LockedPage" }
#pragma once
#include "shared/ui/controls/ContentSlot.h"

namespace game::shell {

class HomeSlot : public ui::ContentSlot {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    bool IsEmpty() const { return Templates().empty(); }  // It is also valid before the slot is filled.

private:
    std::vector<std::string> Folders() const override;

    std::string m_folder;
    Ref<Entity> m_whenEmpty;  // This template is shown while no feature fills the slot.
};

}  // namespace game::shell
