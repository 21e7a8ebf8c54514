#include "framework/ui/layout/FitIntoParent.h"

#include "engine/scene/Entity.h"
#include "framework/data/StoredFields.h"

namespace game::ui {

void FitIntoParent::Describe(Fields& f) { STORED(m_leastScale); }

void FitIntoParent::OnFrame() {
    Vec2 room = OwnerPtr()->Parent()->Rect().Size();
    if (std::exchange(m_room, room) == room) return;
    Vec2 size = OwnerPtr()->Rect().Size();
    float scale = std::min({1.0f, room.x / size.x, room.y / size.y});
    OwnerPtr()->SetLocalScale(scale < m_leastScale ? 0 : scale);
}

COMPONENT(FitIntoParent);

}  // namespace game::ui
