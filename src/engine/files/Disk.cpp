#include "engine/files/Disk.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

#include "engine/files/FileWriter.h"

namespace game {
static Disk s_real;
Disk* Disk::s_current = &s_real;

void Disk::Use(Disk* disk) {
    FileWriter::Finish();
    s_current = disk ? disk : &s_real;
}

int Disk::Create(const std::string& path, int rights) {
    for (;;) {
        int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, rights);
        if (file < 0) return file;
        ::flock(file, LOCK_EX);
        // Whoever held it may have renamed it meanwhile: then this is no longer the file of that name.
        struct stat held{}, named{};
        if (::fstat(file, &held) == 0 && ::stat(path.c_str(), &named) == 0 && held.st_ino == named.st_ino) {
            // One that a crash left behind may have been open to more readers.
            if (::fchmod(file, held.st_mode & static_cast<mode_t>(rights)) == 0) return file;
            ::close(file);
            return -1;
        }
        ::close(file);
    }
}

int Disk::Open(const std::string& path) { return ::open(path.c_str(), O_RDONLY | O_CLOEXEC); }

ssize_t Disk::Write(int file, const char* bytes, std::size_t count, std::size_t at) {
    return ::pwrite(file, bytes, count, static_cast<off_t>(at));
}

int Disk::SetLength(int file, std::size_t length) { return ::ftruncate(file, static_cast<off_t>(length)); }

int Disk::Flush(int file) { return ::fsync(file); }

int Disk::Close(int file) { return ::close(file); }

int Disk::Rename(const std::string& from, const std::string& to) { return std::rename(from.c_str(), to.c_str()); }

int Disk::Remove(const std::string& path) { return ::unlink(path.c_str()); }

int Disk::MakeFolder(const std::string& path) { return ::mkdir(path.c_str(), 0777); }

}  // namespace game
