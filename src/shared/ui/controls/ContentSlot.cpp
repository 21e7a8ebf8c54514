#include "shared/ui/controls/ContentSlot.h"

#include "engine/scene/Assets.h"
#include "framework/data/ContentListing.h"

namespace game::ui {

void ContentSlot::Describe(Fields& f) { f("m_folders", m_folders); }

std::vector<std::string> ContentSlot::Templates() const {
    std::vector<std::string> all;
    for (auto& folder : Folders())
        for (auto& path : data::ContentListing::In(folder)) all.push_back(path);
    return all;
}

void ContentSlot::Preload() {
    for (auto& path : Templates()) Assets::Get<Entity>(path);
}

void ContentSlot::OnAwake() {
    for (auto& path : Templates()) Instantiate(Assets::Get<Entity>(path), Owner());
}

// The pieces must exist before the screen's other components look for them.
COMPONENT_ORDERED(ContentSlot, -1);

}  // namespace game::ui
