// Disk gathers the system calls behind a durable write, so that a test can replace them and fail at each one.
#pragma once
#include <sys/types.h>

#include <cstddef>
#include <string>

namespace game {

// Like the system calls, these return a negative value and set errno on failure.
class Disk {
public:
    virtual ~Disk() = default;
    // Opens a file for writing and locks it until it is closed, because two processes may save at once. What it holds
    // stays until it is written over.
    virtual int Create(const std::string& path, int rights);
    virtual int Open(const std::string& path);  // Opens a file or a folder in order to flush it.
    virtual ssize_t Write(int file, const char* bytes, std::size_t count, std::size_t at);
    virtual int SetLength(int file, std::size_t length);
    virtual int Flush(int file);
    virtual int Close(int file);
    virtual int Rename(const std::string& from, const std::string& to);
    virtual int Remove(const std::string& path);
    virtual int MakeFolder(const std::string& path);

    static Disk& Current() { return *s_current; }

    static void Use(Disk* disk);  // Null restores the real disk.

private:
    static Disk* s_current;
};

}  // namespace game
