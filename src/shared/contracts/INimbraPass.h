// What the orb room and the album ask of the Nimbra pass. Inject all of them as optional: the pass may be absent.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Task.h"
#include "shared/Forward.h"

namespace game::skins {
class StoryBeatConfiguration;
}

namespace game::contracts {

class INimbraPassDataProvider {  // Tells which pass is current.
public:
    virtual ~INimbraPassDataProvider() = default;
    // Finds a pass that has ended and still has rewards, the running one, or one that the player cannot join yet.
    virtual Ref<events::Event> CurrentEvent() = 0;
    virtual std::string StoryBeatsBundleName() = 0;     // The bundle of its story. It is empty without a story.
    virtual std::string LastStoryBeatBundleName() = 0;  // The home screen still shows a picture of this story.
};

class IStoryBeatAssetBundleHandler {  // Loads the bundles that hold the pictures of a pass's story.
public:
    using Configuration = Ref<skins::StoryBeatConfiguration>;
    virtual ~IStoryBeatAssetBundleHandler() = default;
    virtual Configuration GetConfiguration(const std::string& bundleName) = 0;  // Returns null until it is loaded.
    virtual bool IsConfigurationLoaded(const std::string& bundleName) = 0;
    virtual bool IsBundleAvailableLocally(const std::string& bundleName) = 0;
    // These two return null after a failure, which they log.
    virtual Task<Configuration> PrepareBundleAsync(std::string bundleName, CancelToken ct = {}) = 0;
    virtual Task<Ref<Sprite>> LoadSubSpriteAsync(std::string bundleName, std::string assetName,
                                                 std::string subSpriteName, CancelToken ct = {}) = 0;
    virtual void UnloadBundles(const std::vector<std::string>& bundleNames) = 0;
    virtual Actions<const std::string&, const Configuration&>& OnStoryBeatConfigurationReady() = 0;
};

class INimbraPassEndCoordinator {  // Shows the end of a pass, once, and pays what is left.
public:
    virtual ~INimbraPassEndCoordinator() = default;
    virtual bool IsRunning() = 0;
    // Finds the first pass that has ended and whose rewards are not claimed.
    virtual bool TryGetPendingEnd(Ref<events::Event>& event) = 0;
    // Returns false at once if there is nothing to end, or if an end is already shown.
    virtual Task<bool> RunEndSequenceAsync(Ref<events::Event> event, CancelToken ct = {}) = 0;
};

class INimbraPassOrbRevealDeferral {  // Holds back the pass's orb while the album says farewell.
public:
    virtual ~INimbraPassOrbRevealDeferral() = default;
    virtual bool HasPending() = 0;
    virtual bool TryDefer(const Ref<events::Event>& event) = 0;  // Returns false if the orb can be shown now.
    virtual Task<> RunPendingAsync(CancelToken ct = {}) = 0;     // Shows the orb that was held back, and claims it.
};

}  // namespace game::contracts
