// Fonts and emoji for texts that the fonts of the game cannot show: they come in content bundles while the game runs.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Task.h"
#include "engine/text/Font.h"

namespace game::ui {

class IContentBundles {  // It offers only what texts need.
public:
    virtual ~IContentBundles() = default;
    // Downloads the bundle when it is not there. Null when it cannot be had, or has no such asset.
    virtual Task<Ref<Object>> LoadAsset(std::string bundle, std::string asset) = 0;
};

struct FontData {             // The fonts of one language.
    Ref<Font> fontReference;  // It is null until it is loaded.
    std::string fontReferenceAssetBundleName, fontReferenceName;
    void Describe(Fields& f);

    bool NeedFontReferenceForAtlasGeneration() const {
        return !fontReferenceAssetBundleName.empty() && !fontReferenceName.empty();
    }

    bool IsFontReferenceMissing() const { return !fontReference && NeedFontReferenceForAtlasGeneration(); }
};

class EmojiSheet : public ConfigAsset {
public:
    void Describe(Fields& f) override;
    OrderedMap<std::string, std::string> sprites;  // Codes, such as "1f44d-1f3fd", and the name of their sprite.
};

}  // namespace game::ui
