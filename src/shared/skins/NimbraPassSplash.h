// The picture of the event pass, shown while the game loads. The bundle that holds it is remembered with the device,
// for nobody is logged in yet.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"
#include "shared/skins/DeviceRecord.h"

namespace game::skins {

struct NimbraPassSplashData : DeviceRecord<NimbraPassSplashData> {
    static constexpr auto Key = "NimbraPassSplashData";
    std::string BundleName, BundlePath;    // A bundle that ships with the game has no path.
    int64_t EventStart = 0, EventEnd = 0;  // In milliseconds since 1970, UTC. Both are included.
    bool HasSplash = false;
    void Describe(Fields& f);

    static void SetActiveSplash(const std::string& bundleName, const std::string& bundlePath, int64_t eventStart,
                                int64_t eventEnd, bool hasSplash);

    static void SetActiveSplash(const std::string& bundleName, int64_t eventStart, int64_t eventEnd, bool hasSplash) {
        SetActiveSplash(bundleName, "", eventStart, eventEnd, hasSplash);
    }

    bool ShouldShowCustomSplash(int64_t nowMs) const;
};

class NimbraPassSplashLoader {
public:
    struct Splash {
        Ref<Sprite> picture;                 // It may be null.
        Ref<bundles::ContentBundle> opened;  // It is open only for the picture. Its assets must be destroyed after use.
    };

    static Ref<Sprite> TryGetSplash(const Ref<bundles::ContentBundle>& bundle);
    // From the bundle when it is loaded, else from its file, or from the game's own content if it has no path.
    static Splash TryLoadSplashFromLocalCache(const std::string& bundleName, const std::string& bundlePath);
};

class NimbraPassSplash : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override { f("m_image", m_image); }

    void OnStart() override;
    void OnDisabled() override;

private:
    Inject<data::IDateTimeProvider> m_clock;
    Ref<Image> m_image;
    NimbraPassSplashLoader::Splash m_loadedSplash;
};

}  // namespace game::skins
