#include "framework/ui/controls/SafeAreaAdjust.h"

#include "engine/core/Game.h"

namespace game::ui {

void SafeAreaAdjust::Adjust() {
    auto& rect = OwnerPtr()->Rect();
    if (rect.OffsetMin() != Vec2() || rect.OffsetMax() != Vec2()) rect.SetOffsets({}, {});
}

COMPONENT(SafeAreaAdjust);

}  // namespace game::ui
