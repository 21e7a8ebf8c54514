#include "meta/shell/screen/HomeSlot.h"

#include "framework/data/StoredFields.h"

namespace game::shell {

void HomeSlot::Describe(Fields& f) { STORED(m_folder, m_whenEmpty); }

std::vector<std::string> HomeSlot::Folders() const {
    return {"ui/home/slots/" + m_folder, "events/*/home/" + m_folder};
}

void HomeSlot::OnAwake() {
    ContentSlot::OnAwake();
    if (IsEmpty() && m_whenEmpty) Instantiate(m_whenEmpty, Owner());
}

COMPONENT_ORDERED(HomeSlot, -1);

}  // namespace game::shell
