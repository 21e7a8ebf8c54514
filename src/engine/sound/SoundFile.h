// Opens sound files, for the game, which reads them, and for the tool that writes them.
#pragma once
#include <sndfile.h>

#include <memory>

#include "engine/core/Log.h"

namespace game {

struct SoundFileCloser {
    void operator()(SNDFILE* file) const { sf_close(file); }
};

using SoundFile = std::unique_ptr<SNDFILE, SoundFileCloser>;

inline SoundFile OpenSoundFile(const std::string& path, int mode, SF_INFO& info) {
    SoundFile file(sf_open(path.c_str(), mode, &info));
    if (!file) throw Error(path + ": " + sf_strerror(nullptr));
    if (info.channels > 2) throw Error(path + " has more than two channels");
    return file;
}

}  // namespace game
