// The picture files of atlas pages. All files are named by their full paths.
#pragma once
#include "engine/render/Texture.h"

namespace game {

class PageFiles {
public:
    // Returns the page of a sprite, or the pages that several sprites of an atlas share.
    static std::vector<std::string> Of(const std::string& spriteOrAtlas);

    static Ref<Texture> Open(const std::string& file);    // The texture reads its pixels when they are first needed.
    static Texture::Bytes Read(const std::string& file);  // Any thread may call it. A failure is logged.
    static void ReadAhead(const std::string& file);       // Reads them now on another thread, and keeps them till then.
    static void ReadAheadFor(const std::string& sprite);  // The same for its page, unless that is in use already.
};

}  // namespace game
