#include "meta/shell/screen/HomeSlot.h"

#include "engine/core/Statics.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "shared/parameters/StoredFields.h"

namespace game::shell {

// Listing a folder reads the disk, so each is listed once.
static std::map<std::string, std::vector<std::string>> s_templatesByFolder;

STATIC_RESET(ForgetHomeSlots) { s_templatesByFolder.clear(); }

void HomeSlot::Describe(Fields& f) { STORED(m_folder, m_whenEmpty); }

const std::vector<std::string>& HomeSlot::Templates() const {
    auto [entry, isNew] = s_templatesByFolder.try_emplace(m_folder);
    if (isNew) entry->second = Content::List(".json", "ui/home/slots/" + m_folder);
    return entry->second;
}

void HomeSlot::Preload() {
    for (auto& path : Templates()) Assets::Get<Entity>(path);
}

void HomeSlot::OnAwake() {
    for (auto& path : Templates()) Instantiate(Assets::Get<Entity>(path), Owner());
    if (IsEmpty() && m_whenEmpty) Instantiate(m_whenEmpty, Owner());
}

// The pieces must exist before the screen's other components look for them.
COMPONENT_ORDERED(HomeSlot, -1);

}  // namespace game::shell
