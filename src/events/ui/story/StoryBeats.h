// The stories of the passes, also of former ones: IStoryBeatPictures loads their pictures, and
// IStoryBeatRevealPopupFactory opens them in a popup. A ShowStoryBeatRevealSignal does the same.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Task.h"
#include "foundation/records/Presentation.h"

namespace game::events {

class StoryBeatRevealPopup;

class IStoryBeatRevealPopupFactory {
public:
    virtual ~IStoryBeatRevealPopupFactory() = default;
    // Returns null if the story's bundle is not loaded.
    virtual Task<Ref<StoryBeatRevealPopup>> Create(records::RevealPopupData data, CancelToken ct = {}) = 0;
};

class IStoryBeatReports {  // The pass binds this, to report what players do with its story.
public:
    virtual ~IStoryBeatReports() = default;
    virtual void OnUserInteraction(const std::string& action, int beatIndex, int storiesCount) = 0;
};

class IStoryBeatPictures {  // Gives the pictures of loaded story bundles by their number in the story.
public:
    virtual ~IStoryBeatPictures() = default;
    virtual bool IsStoryBeatConfigLoaded(const std::string& bundleName) = 0;
    virtual int Count(const std::string& bundleName) = 0;  // Returns 0 if the bundle is not loaded.
    // These two return null, after logging it, if there is no such picture.
    virtual Task<Ref<Sprite>> GetStoryBeatSpriteAsync(int index, std::string bundleName, CancelToken ct = {}) = 0;
    virtual Task<Ref<Sprite>> GetStoryBeatPreviewSpriteAsync(int index, std::string bundleName,
                                                             CancelToken ct = {}) = 0;
};

}  // namespace game::events
