// SeasonalCoreSkinManagerBase: the look that all levels have for a season.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"

namespace game::skins {

class SeasonalCoreSkinManagerBase : public Object, public runtime::IInitializableWithInit {
public:
    virtual Ref<CoreLevelSkin> ActiveCoreLevelSkin() = 0;  // It may be null.
};

}  // namespace game::skins
