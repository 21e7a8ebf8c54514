// The system calls behind a durable write, in one place: a test that stands in for them cuts the power at each.
#pragma once
#include <sys/types.h>

#include <cstddef>
#include <string>

namespace game {

// Every call answers as the system's own does: below 0 for a failure, with errno set.
class Disk {
public:
    virtual ~Disk() = default;
    // Empty, writable, and held by this caller alone until it is closed: two copies of the game may save at once.
    virtual int Create(const std::string& path, int rights);
    virtual int Open(const std::string& path);  // a file or a folder, to flush it
    virtual ssize_t Write(int file, const char* bytes, std::size_t count);
    virtual int Flush(int file);
    virtual int Close(int file);
    virtual int Rename(const std::string& from, const std::string& to);
    virtual int Remove(const std::string& path);
    virtual int MakeFolder(const std::string& path);

    static Disk& Current() { return *s_current; }

    static void Use(Disk* disk);  // null: the real one

private:
    static Disk* s_current;
};

}  // namespace game
