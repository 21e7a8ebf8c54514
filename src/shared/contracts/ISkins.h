// Looks that are put over popups, levels and events.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/Forward.h"

namespace game::contracts {

class ICoreLevelSkin {
public:
    virtual ~ICoreLevelSkin() = default;
};

class IEventSkin {
public:
    virtual ~IEventSkin() = default;
    virtual Ref<ICoreLevelSkin> LevelSkin() = 0;  // If it is null, levels keep their own skin.
};

class IEventSpawnDefinitions {
public:
    virtual ~IEventSpawnDefinitions() = default;
};

class IPopupContent {  // Applies the content of a bundle to a popup.
public:
    virtual ~IPopupContent() = default;
    virtual void Apply(const Ref<Component>& target, const Ref<parameters::GameParametersBase>& gameParameters) = 0;
};

class ILevelDifficultySkinHandlerBase {  // Its indices are the values of DifficultyLabelType.
public:
    virtual ~ILevelDifficultySkinHandlerBase() = default;
    virtual void ApplyDifficultySkin(const Ref<ui::IPopup>& popup, int difficultyIndex) = 0;
    virtual void ApplySkinToHierarchy(const Ref<Entity>& parent, records::DifficultySkinTarget target,
                                      int difficultyIndex) = 0;
    virtual int FilterTutorialLabelIfNotEnabled(int difficultyIndex) = 0;
    virtual void ApplyTutorialDifficultySkin(const Ref<ui::IPopup>& popup) = 0;
};

class IJourneyManagerForCore {  // The journey map, whose worlds give levels their look.
public:
    virtual ~IJourneyManagerForCore() = default;
    virtual bool IsOnboardingDone() = 0;
    virtual Ref<ICoreLevelSkin> GetCoreSkin() = 0;
    virtual std::string GetCurrentWorldId() = 0;  // Returns "" while there is no journey.
};

}  // namespace game::contracts
