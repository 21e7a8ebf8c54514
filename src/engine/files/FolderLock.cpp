#include "engine/files/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cstring>

#include "engine/files/Files.h"

namespace game {

FolderLock::FolderLock(const std::string& folder) {
    if (auto made = Files::MakeFolder(folder); !made) throw Error(made.message);
    m_file = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (m_file < 0) throw Error("cannot open " + folder + ": " + std::strerror(errno));
    // Other failures mean a file system without locks, on which the game should still run.
    if (::flock(m_file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        ::close(m_file);
        throw Error("This program is already running, and uses " + folder + ".");
    }
}

FolderLock::~FolderLock() { ::close(m_file); }

}  // namespace game
